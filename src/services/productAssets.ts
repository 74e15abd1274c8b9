import { DEFAULT_PRODUCT } from './palettes'

type AssetFile =
  | 'favicon.ico'
  | 'icon-dashboard-web.png'
  | 'icon-web.png'
  | 'logo-login-web.png'
  | 'logo-mobile.png'
  | 'logo-web.png'

const addresses = import.meta.glob<string>('@/statics/products/*/*.{ico,png}', {
  eager: true,
  import: 'default',
  query: '?url&no-inline',
})

/** The address of a picture that the product has of its own. */
export function getOwnProductAsset(product: string | null | undefined, file: AssetFile): string | undefined {
  return addresses[`/src/statics/products/${product}/${file}`]
}

/** The address of a product's picture, or of the default product's where it has none. */
export function getProductAsset(product: string | null | undefined, file: AssetFile): string {
  return getOwnProductAsset(product, file) ?? getOwnProductAsset(DEFAULT_PRODUCT, file)!
}
