import { setCssVar } from 'quasar'
import { getColorByProduct } from '@/services/palettes'
import { getProductAsset } from '@/services/productAssets'
import { settings } from './settings'
import { shell } from './shell'

/** The strip of the phone above the page. */
export const colorStatusBar = (color: string) => shell?.onReady(() => shell!.statusBar?.setColor(color))

/** Dresses the page around the app in the colours, icon and title of a product. */
export function showProduct(product: string, former: string, title?: string) {
  const color = (ramp: 'Primary' | 'Secondary' | 'Tertiary') => getColorByProduct(product, ramp, 500)!
  setCssVar('primary', color('Primary'))
  setCssVar('secondary', color('Secondary'))
  setCssVar('tertiary', color('Tertiary'))

  document.body.classList.remove(`-current-product-${former}`)
  document.body.classList.add(`-current-product-${product}`)
  document.title = title || settings.PRODUCT_TITLE

  const icon = document.querySelector<HTMLLinkElement>('link[rel*="icon"]') ?? document.createElement('link')
  icon.rel = 'shortcut icon'
  icon.type = 'image/x-icon'
  icon.setAttribute('sizes', '16x16')
  icon.href = getProductAsset(product, 'favicon.ico')
  document.head.append(icon)

  colorStatusBar(color('Primary'))
}

/** Nothing can be typed or pressed until the work is done. */
export async function whileResting<T>(work: () => Promise<T>): Promise<T> {
  document.body.inert = true
  try {
    return await work()
  } finally {
    document.body.inert = false
  }
}
