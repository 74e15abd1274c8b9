import { expect, test } from 'vitest'
import {
  addLevel,
  createScale,
  followScale,
  isComplete,
  offerNotApplicable,
  orderLevels,
  removeLevel,
} from './scales'

/** "-:0 A:1 B:2": the levels as "name:value". */
const read = (text: string) =>
  text.split(' ').flatMap((level) => {
    const [name, value] = level.split(':')
    return level ? [{ name, value: Number(value) }] : []
  })

test.each([
  ['removing one', 'A:1 B:2 C:3', removeLevel, 2, 'A:1 C:2'],
  ['removing one beside "Não aplicável"', 'N:-1 A:1 B:2 C:3', removeLevel, 2, 'N:-1 A:1 C:2'],
  ['removing the last one', 'A:1', removeLevel, 1, ''],
  ['adding one', 'A:1 C:2', addLevel, undefined, 'A:1 C:2 :3'],
  ['adding one beside "Não aplicável"', 'N:-1 A:1', addLevel, undefined, 'N:-1 A:1 :2'],
  ['adding the first one', '', addLevel, undefined, ':1'],
  ['offering "Não aplicável" twice', 'N:-1 A:1', offerNotApplicable, true, 'N:-1 A:1'],
  ['taking a renamed "Não aplicável" away', 'N:-1 A:1', offerNotApplicable, false, 'A:1'],
  ['showing them upwards', 'C:3 N:-1 A:1 B:2', orderLevels, false, 'N:-1 A:1 B:2 C:3'],
  ['showing them downwards', 'C:3 N:-1 A:1 B:2', orderLevels, true, 'N:-1 C:3 B:2 A:1'],
])('%s: %s', (_, levels, change, argument, result) => {
  expect(change(read(levels), argument as never)).toEqual(read(result))
})

test.each([
  ['Prática', 'N:-1', true],
  ['Prática', 'A:1 :2', false],
  ['Prática', '', false],
  ['  ', 'A:1', false],
])('"%s" with the levels "%s" is complete: %s', (name, levels, result) => {
  expect(isComplete({ ...createScale().attributes, name, levels: read(levels) })).toBe(result)
})

test.each([
  ['A:1 B:2', 'A:1 Z:2', 'Y:1 B:2', 'Y:1 Z:2'],
  ['A:1 B:2', 'A:1 B:2', 'A:1 B:2 C:3', 'A:1 B:2 C:3'],
  ['A:1 B:2', 'Z:1 B:2', 'A:1 Y:2 C:3', 'Z:1 Y:2 C:3'],
  ['A:1 B:2', 'A:1 B:2 C:3', 'Y:1 B:2', 'Y:1 B:2 C:3'],
  ['A:1 B:2 C:3', 'A:1 C:2', 'Y:1 B:2 C:3', 'A:1 C:2'],
])('of the levels "%s", "%s" here and "%s" elsewhere become "%s"', (...levels) => {
  const [before, edited, stored, result] = levels.map((text) => ({
    ...createScale().attributes,
    levels: read(text),
  }))
  const others = { ...stored, name: 'Outra', description: 'De outra pessoa' }
  expect(followScale({ was: before, mine: { ...edited, name: 'Minha' } }, others)).toEqual({
    ...result,
    name: 'Minha',
    description: 'De outra pessoa',
  })
})
