export const shades = [50, 100, 200, 300, 400, 500, 600, 700, 800, 900] as const

export const DEFAULT_PRODUCT = 'morvish'

/** The open community of teachers: its product, and its alias. */
export const DALQUIN = 'dalquin'

export type Shade = (typeof shades)[number]
export type ProductRamp = 'Primary' | 'Secondary' | 'Tertiary'
export type NeutralRamp = 'LightBlue' | 'DarkBlue' | 'Grey' | 'Red' | 'Green' | 'Yellow'

/** Accents are `a100` in the default product's and the blue ramps, `A100` in all others. */
type Accent = `${'a' | 'A'}${100 | 200 | 400 | 700}`
export type Ramp = Readonly<Record<Shade, string> & Partial<Record<Accent, string>>>
type Palette = Readonly<Record<ProductRamp, Ramp>>

function ramp(colors: string, accents = '', letter: 'a' | 'A' = 'A'): Ramp {
  const keys = [...shades, ...[100, 200, 400, 700].map((shade) => letter + shade)]
  const values = `${colors} ${accents}`.trim().split(' ')
  return Object.fromEntries(values.map((color, index) => [keys[index], color])) as Ramp
}

/** A ramp made of its 500: the lighter shades are mixed with white, the darker ones with the colour times itself. */
export function mixedRamp(color: string, accents: string): Ramp {
  const channels = [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16))
  const mix = (share: number, other: (channel: number) => number) =>
    channels.reduce((text, channel) => {
      const mixed = Math.round(other(channel) + (channel - other(channel)) * share)
      return text + mixed.toString(16).padStart(2, '0').toUpperCase()
    }, '#')
  const lighter = [0.12, 0.3, 0.5, 0.7, 0.85].map((share) => mix(share, () => 255))
  const darker = [0.87, 0.7, 0.54, 0.25].map((share) =>
    mix(share, (channel) => Math.floor(channel ** 2 / 255)),
  )
  return ramp([...lighter, color, ...darker].join(' '), accents)
}

const blue = ramp(
  '#E6F2F7 #BFDDEA #95C7DD #6BB1CF #4BA0C4 #2B8FBA #2687B3 #207CAB #1A72A3 #106094',
  '#C5E6FF #92D0FF #5FBAFF #46AFFF',
  'a',
)

/** A new product is a row here and a folder in `statics/products`. */
export const productPalettes: Readonly<Record<string, Palette>> = {
  [DEFAULT_PRODUCT]: {
    Primary: blue,
    Secondary: blue,
    Tertiary: ramp(
      '#FDEEEA #FBD5CB #F8BAA8 #F59E85 #F3896A #F17450 #EF6C49 #ED6140 #EB5737 #E74427',
      '#FFF6F4 #FFEDEA #FFC6BD #FFACA0',
      'a',
    ),
  },
  aurora: {
    Primary: mixedRamp('#A23B72', '#FFD9EC #FFA6D2 #FF73B8 #FF59AB'),
    Secondary: mixedRamp('#C2570C', '#FFE6D6 #FFC6A3 #FFA670 #FF9657'),
    Tertiary: mixedRamp('#1F7F7A', '#B5FFFB #82FFF9 #4FFFF6 #36FFF5'),
  },
  [DALQUIN]: {
    Primary: mixedRamp('#3408A9', '#D9CCFF #B399FF #8C66FF #794DFF'),
    Secondary: mixedRamp('#3408A9', '#D9CCFF #B399FF #8C66FF #794DFF'),
    Tertiary: mixedRamp('#C2410C', '#FFDDCF #FFB599 #FF8C62 #FF7747'),
  },
}

/** The same for every product. */
export const neutralRamps: Readonly<Record<NeutralRamp, Ramp>> = {
  LightBlue: ramp(
    '#E0F7FB #B3EBF5 #80DDEE #4DCFE7 #26C5E1 #00BBDC #00B5D8 #00ACD3 #00A4CE #0096C5',
    '#EDFAFF #BAECFF #87DEFF #6ED7FF',
    'a',
  ),
  DarkBlue: blue,
  Grey: ramp('#FAFAFA #F5F5F5 #EEEEEE #E0E0E0 #868686 #7F7F7F #757575 #616161 #424242 #212121'),
  Red: ramp(
    '#FAEAE7 #F3CAC4 #ECA79D #E48376 #DE6958 #D84E3B #D44735 #CE3D2D #C83526 #BF2519',
    '#FFF3F2 #FFC3BF #FF938C #FF7B73',
  ),
  Green: ramp(
    '#E4F3E4 #BAE0BC #8DCC8F #5FB762 #3CA741 #1A981F #17901B #138517 #0F7B12 #086A0A',
    '#9BFF9C #68FF6A #35FF37 #1BFF1E',
  ),
  Yellow: ramp(
    '#FCF2E5 #F8DEBF #F4C895 #EFB16A #EBA14A #E8902A #E58825 #E27D1F #DE7319 #D8610F',
    '#FFFFFF #FFE2D2 #FFC29F #FFB285',
  ),
}

export function getColorsByDefaultProduct<S extends keyof Ramp>(name: ProductRamp, shade: S): Ramp[S] {
  return productPalettes[DEFAULT_PRODUCT]![name][shade]
}

/** A product without a palette wears the colours of the default one. */
export function getColorByProduct<S extends keyof Ramp>(
  product: string | null | undefined,
  name: ProductRamp,
  shade: S,
): Ramp[S] {
  const ramp = productPalettes[product ?? '']?.[name]
  return ramp ? ramp[shade] : getColorsByDefaultProduct(name, shade)
}

export function getColorWithoutProduct<S extends keyof Ramp>(name: NeutralRamp, shade: S): Ramp[S] {
  return neutralRamps[name][shade]
}
