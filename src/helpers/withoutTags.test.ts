import { expect, test } from 'vitest'
import { withoutTags } from './withoutTags'

test.each([
  ['<b>Ótima</b> ideia<br/>', 'Ótima ideia'],
  ['<a href="https://escola.example?a=1&b=2" target=_blank>veja</a>', 'veja'],
  ['use x<y na fórmula', 'use x<y na fórmula'],
  ['se a<b e c>d, pare', 'se a<b e c>d, pare'],
  ['1 < 2 <3', '1 < 2 <3'],
])('%s', (typed, text) => expect(withoutTags(typed)).toBe(text))
