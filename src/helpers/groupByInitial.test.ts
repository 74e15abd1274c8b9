import { expect, test } from 'vitest'
import { groupByInitial } from './groupByInitial'

test.each([
  ['ÁABÇZÓ', 'A Á B Z Ç Ó'],
  ['éEêÊ', 'E É Ê'],
  ['zß9', '9 Z SS'],
  ['Ω🎓a', 'A Ω 🎓'],
])('the initials %s form the groups %s', (initials, groups) => {
  const names = [...initials].map((name) => ({ name }))
  expect([...groupByInitial(names).keys()].join(' ')).toBe(groups)
})

test('names keep their order under their initial', () => {
  const names = ['Bia', 'ana', 'Beto', '', 'Ada'].map((name) => ({ name }))
  expect(
    [...groupByInitial(names)].map(([initial, [...items]]) => [initial, ...items.map(({ name }) => name)]),
  ).toEqual([
    ['A', 'ana', 'Ada'],
    ['B', 'Bia', 'Beto'],
    ['-', ''],
  ])
})
