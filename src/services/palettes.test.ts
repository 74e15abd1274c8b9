import { expect, test } from 'vitest'
import {
  getColorByProduct,
  getColorsByDefaultProduct,
  getColorWithoutProduct,
  mixedRamp,
  neutralRamps,
  productPalettes,
  shades,
} from './palettes'

test.each([
  ['morvish', 'Secondary', 500, '#2B8FBA'],
  ['aurora', 'Primary', 500, '#A23B72'],
  ['aurora', 'Primary', 'A100', '#FFD9EC'],
  ['no-such-product', 'Tertiary', 500, '#F17450'],
  ['', 'Primary', 50, '#E6F2F7'],
  [undefined, 'Primary', 900, '#106094'],
  // The name of a neutral ramp is no product, and neither is what every object has.
  ['Grey', 'Primary', 500, '#2B8FBA'],
  ['constructor', 'Primary', 500, '#2B8FBA'],
  // A ramp that lacks the shade has no other colour to offer.
  ['morvish', 'Primary', 'A100', undefined],
  ['aurora', 'Primary', 'a100', undefined],
] as const)('%s wears %s %s as %s', (product, name, shade, color) => {
  expect(getColorByProduct(product, name, shade)).toBe(color)
})

test('neutral colours are the same for every product', () => {
  expect(getColorWithoutProduct('Grey', 500)).toBe('#7F7F7F')
  expect(getColorWithoutProduct('DarkBlue', 50)).toBe(getColorsByDefaultProduct('Primary', 50))
  expect(getColorWithoutProduct('Red', 'A700')).toBe('#FF7B73')
})

test('every ramp but the grey one is a mix of its 500, to within one unit', () => {
  const channels = (color: string) => color.match(/[0-9A-F]{2}/g)!.map((pair) => parseInt(pair, 16))
  const { Grey, ...mixed } = neutralRamps
  const ramps = [...Object.values(mixed), ...Object.values(productPalettes).flatMap(Object.values)]
  for (const ramp of ramps) {
    for (const shade of shades) {
      const expected = channels(mixedRamp(ramp[500], '')[shade])
      channels(ramp[shade]).forEach((value, index) => {
        expect(Math.abs(value - expected[index]!), `${ramp[500]} at ${shade}`).toBeLessThanOrEqual(1)
      })
    }
  }
  expect(shades.every((shade) => Grey[shade])).toBe(true)
})
