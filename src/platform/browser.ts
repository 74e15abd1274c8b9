import { getColorByProduct } from '@/services/palettes'
import { isAndroid, isPhone } from './device'
import { shell } from './shell'

function windowOptions(product: string): string {
  const isOnAndroid = isPhone && isAndroid
  return [
    `location=${isOnAndroid ? 'yes' : 'no'}`,
    'hideurlbar=yes',
    'usewkwebview=yes',
    'closebuttoncaption=X',
    'closebuttoncolor=#ffffff',
    'hidenavigationbuttons=yes',
    'toolbarposition=top',
    'zoom=yes',
    ...(isOnAndroid ? ['lefttoright=yes'] : []),
    `toolbarcolor=${getColorByProduct(product, 'Primary', 500)}`,
  ].join(',')
}

/** Opens a web address beside the app: in a window inside the phone app, dressed in the product's colour, or in a new tab. */
export function openBeside(url: string, product: string) {
  if (!/^https?:\/\//i.test(url)) return console.warn(`Not a web address: ${url}`)
  if (shell) shell.openBrowser(url, windowOptions(product))
  else window.open(url, '_blank', 'noopener,noreferrer')
}

/** Leaves it to the phone which app opens the address; elsewhere it is a new tab. */
export function openOutside(url: string) {
  if (shell) shell.openSystemBrowser(url, 'location=no')
  else window.open(url, '_blank', 'noopener,noreferrer')
}
