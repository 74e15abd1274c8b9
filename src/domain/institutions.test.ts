/*
 * Checks the order of institutions by name and the place of the current one, with lists keyed by
 * id as the function takes them.
 */
import { expect, test } from 'vitest'
import { orderInstitutions } from './institutions'

const names = (list: Record<string, string | null>, currentId?: number | string | null) => {
  const entries = Object.entries(list).map(([id, name]) => [id, { id, attributes: { name } }])
  return orderInstitutions(Object.fromEntries(entries), currentId).map(({ attributes }) => attributes.name)
}

// The ids are texts while `currentId` is a number, and 3 still has to find '3'. In the last case 9
// finds nothing, so the order by name stays, where a null name counts as empty and comes first.
test.each([
  ['the current one first', { 1: 'beta', 2: 'Alfa', 3: 'gama' }, 3, ['gama', 'Alfa', 'beta']],
  ['all by name without one', { 1: 'Ômega', 2: 'órion', 3: 'Zeta' }, null, ['Ômega', 'órion', 'Zeta']],
  ['one that left the list', { 1: 'b', 2: null }, 9, [null, 'b']],
])('institutions are in order: %s', (_, list, currentId, expected) => {
  expect(names(list, currentId)).toEqual(expected)
})

test('the current one is known by its id where two have one name', () => {
  const twins = { 1: { id: '1', attributes: { name: 'Polo' } }, 2: { id: '2', attributes: { name: 'Polo' } } }
  expect(orderInstitutions(twins, 2).map(({ id }) => id)).toEqual(['2', '1'])
})
