import { settings } from './settings'
import { isShell } from './device'
import { loadScript } from './scripts'

const isWanted = Boolean(settings.CAPTCHA_SITE_KEY) && !isShell

const loaded = isWanted
  ? loadScript(
      `https://www.google.com/recaptcha/api.js?render=${encodeURIComponent(settings.CAPTCHA_SITE_KEY)}`,
    )
  : undefined

/** The captcha shows a badge in the corner of the page: on the sign-in page of the desktop, nowhere else. */
export async function showCaptchaBadge(isShown: boolean) {
  await loaded?.catch(() => {})
  document.documentElement.classList.toggle('without-captcha-badge', !isShown)
}
