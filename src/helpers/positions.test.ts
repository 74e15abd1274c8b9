import { expect, test } from 'vitest'
import { reorder } from './positions'

test.each([
  ['moving the last one up', [1, 2, 3], [3, 1, 2], [3, 1, 2]],
  ['one that was added meanwhile', [1, 2, 3, 4], [3, 1, 2], [3, 1, 2, 4]],
  ['one that was removed meanwhile', [1, 3], [3, 2, 1], [3, 1]],
  ['closing a gap', [1, 3], [], [1, 3]],
])('%s', (_, ids, order, result) => {
  const records = ids.map((id) => ({ id, position: id }))
  expect(reorder(records, order)).toEqual(result.map((id, index) => ({ id, position: index + 1 })))
})
