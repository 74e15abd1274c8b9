import type { Plugin } from 'vite'
import {
  DEFAULT_PRODUCT,
  neutralRamps,
  productPalettes,
  shades,
  type Ramp,
} from '../src/services/palettes.ts'

const { [DEFAULT_PRODUCT]: defaultPalette, ...otherPalettes } = productPalettes
const { Grey, Red, Green, Yellow } = neutralRamps
const defaultRamps = { ...defaultPalette, Grey, Red, Green, Yellow }

const properties = (ramps: Record<string, Ramp>) =>
  Object.entries(ramps).flatMap(([name, ramp]) =>
    Object.entries(ramp).map(([shade, color]) => `--${name.toLowerCase()}-${shade.toUpperCase()}: ${color};`),
  )

const utilities = Object.keys(defaultRamps).flatMap((name) =>
  shades.flatMap((shade) => {
    const color = `${name.toLowerCase()}-${shade}`
    return [
      `.bg-${color} { background-color: var(--${color}) !important; }`,
      `.text-${color} { color: var(--${color}) !important; }`,
    ]
  }),
)

// Products without a palette have the properties of the root: those of the default one.
const stylesheet = [
  ':root {',
  ...properties(defaultRamps),
  '}',
  ...Object.entries(otherPalettes).flatMap(([product, palette]) => [
    `.-current-product-${product} {`,
    ...properties(palette),
    '}',
  ]),
  '@layer priority {',
  ...utilities,
  '}',
].join('\n')

/** `virtual:palette.css`: the palettes as properties (`--primary-500`) and classes (`bg-primary-500`, `text-grey-700`). */
export const paletteStyles = (): Plugin => ({
  name: 'palette-styles',
  resolveId: { filter: { id: /^virtual:palette\.css$/ }, handler: (id) => `\0${id}` },
  load: { filter: { id: /^\0virtual:palette\.css$/ }, handler: () => stylesheet },
})
