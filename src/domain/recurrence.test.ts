/*
 * Checks the texts that stand for yearly dates, and the lists of them. Dates are read, written and
 * labelled without a year, while the days on offer depend on one. The list cases use letters,
 * since lists only compare their entries.
 */
import { expect, test } from 'vitest'
import { dateLabel, dayInMonth, daysOf, putDate, readDate, removeDate, writeDate } from './recurrence'

test('a month offers the days that it has in this year, and keeps the chosen one if it can', () => {
  const last = (month: string | null, year: number) => daysOf(month, year).at(-1)
  expect([last('02', 2028), last('02', 2027), last('12', 2027), last(null, 2027)]).toEqual([
    '29',
    '28',
    '31',
    undefined,
  ])
  // These ask about the current year, so they use months whose length never changes.
  expect([dayInMonth('31', '03'), dayInMonth('31', '04'), dayInMonth(null, '04')]).toEqual(['31', null, null])
})

test('29 February stays what it is in any year', () => {
  const { month, day } = readDate('--02-29')
  expect([writeDate(month, day), dateLabel('--02-29')]).toEqual(['--02-29', '29, FEV'])
})

// "No change" must return before the search for duplicates, which would otherwise drop one "a".
test.each([
  ['an addition comes last', 'a b', null, 'c', 'a b c'],
  ['the same date can come twice', 'a b', null, 'a', 'a b a'],
  ['a change keeps the place', 'a b c', 'b', 'd', 'a d c'],
  ['a change into another date of the list leaves one', 'a b c', 'c', 'a', 'a b'],
  ['no change', 'a a b', 'a', 'a', 'a a b'],
])('%s', (_, dates, former, date, expected) => {
  expect(putDate(dates.split(' '), former, date)).toEqual(expected.split(' '))
})

test('of two equal dates one is removed', () => {
  expect(removeDate(['a', 'b', 'a'], 'a')).toEqual(['b', 'a'])
})
