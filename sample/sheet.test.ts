import { expect, test } from 'vitest'
import { sheetOf } from './sheet'

test.each([
  ['Ana\t100\nEva', 'Ana 100 Eva'],
  ['=HYPERLINK("https://a.example")', '\'=HYPERLINK("https://a.example")'],
  [' +1', "' +1"],
  // It would swallow the cells up to the next one.
  ['"Ana', '\'"Ana'],
  // "19" behind it would be read as "91".
  ['Ana\u202e', 'Ana '],
  ['Ana-Maria', 'Ana-Maria'],
  [-1, '-1'],
  [null, ''],
])('%j is one cell, and no formula', (cell, written) => {
  expect(sheetOf([['a', cell], ['b']]).toString()).toBe(`a\t${written}\nb`)
})
