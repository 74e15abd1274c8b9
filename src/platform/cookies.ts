import { shallowRef, triggerRef } from 'vue'
import { settings } from './settings'

const DAY = 24 * 60 * 60 * 1000

// The browser tells nobody when a cookie changes; whoever reads one here is told.
const changes = shallowRef(0)

function put(name: string, value: string, expires: Date, place: string) {
  const domain = place && `; domain=${place}`
  const secure = location.protocol === 'https:' ? '; Secure' : ''
  document.cookie = `${name}=${encodeURIComponent(value)}; path=/; expires=${expires.toUTCString()}; SameSite=Lax${domain}${secure}`
}

/** One that was written while the setting was another has the same name, and could be read in its place: it goes. */
function write(name: string, value: string, expires: Date) {
  const own = settings.COOKIES_DOMAIN.replace(/^\./, '')
  const { hostname } = location
  const above = [...hostname.matchAll(/\./g)].map(({ index }) => hostname.slice(index + 1))
  for (const place of ['', hostname, ...above]) if (place !== own) put(name, '', new Date(0), place)
  put(name, value, expires, own)
  triggerRef(changes)
}

function cookie(setting: string) {
  const name = `${setting}_${settings.BUILD_TARGET}`
  /** As long as the browser keeps what this page has written. */
  let keptUntil = 0
  function get(): string | undefined {
    void changes.value
    const pair = document.cookie.split('; ').find((text) => text.startsWith(`${name}=`))
    return pair && decodeURIComponent(pair.slice(name.length + 1))
  }
  return {
    get,
    /** Kept for one day. */
    set(value: string | number) {
      const expires = Date.now() + DAY
      write(name, String(value), new Date(expires))
      // Browsers can refuse it, and count in whole seconds.
      keptUntil = get() === undefined ? 0 : expires - 1000
    },
    remove() {
      write(name, '', new Date(0))
      keptUntil = 0
    },
    /** It hasn't lapsed: another page has removed it. */
    isTakenAway: () => get() === undefined && Date.now() < keptUntil,
  }
}

export const tokenCookie = cookie(settings.COOKIE_ACCESS_TOKEN)
export const userIdCookie = cookie(settings.COOKIE_USER_ID)
export const institutionCookie = cookie(settings.COOKIE_INSTITUTION_ID)
