import { Platform } from 'quasar'
import { shell } from './shell'

/** Decided once, when the page loads. */
export const isShell = Boolean(shell)
export const isPhone = isShell || Boolean(Platform.is.mobile)
export const isIos = Boolean(Platform.is.ios)
export const isAndroid = Boolean(Platform.is.android)

/** Tall iPhones, whose lower edge belongs to the system. */
export const isIphoneX =
  navigator.userAgent.includes('iPhone') &&
  !('MSStream' in window) &&
  (screen.width / screen.height).toFixed(3) === '0.462'
