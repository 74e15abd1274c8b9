import { expect, test } from 'vitest'
import { currentCycles, finishedCycles, takesPart } from './cycleLists'
import type { CycleRole } from './cycles'

test.each([
  [['7'], true],
  [['12'], true],
  [['70', '1'], false],
  [[], false],
])('a team below group 12 takes part in a cycle of the groups %j: %s', (ids, isIn) => {
  const cycle = {
    attributes: { freeToJoin: true },
    relationships: { groups: { data: ids.map((id) => ({ id })) } },
  }
  expect(takesPart({ id: '7', attributes: { ancestry: '4/12' } }, cycle)).toBe(isIn)
})

test.each<
  [
    string,
    CycleRole,
    boolean,
    number,
    { available?: number; finished?: number; totalCount?: number },
    boolean,
    boolean,
  ]
>([
  ['with a process to begin', 'mentored', false, 1, { available: 1 }, true, false],
  ['whose only process is over', 'mentored', true, 1, { finished: 1 }, false, true],
  ['whose only process was interrupted', 'mentored', false, 1, { totalCount: 1 }, false, true],
  ['in which the first can begin', 'mentored', true, 0, {}, true, false],
  ['that waits for others', 'mentored', false, 0, {}, false, false],
  ['without teachers yet', 'mentor', true, 0, {}, false, false],
])('on phones, a cycle %s', (_, userRole, freeToJoin, own, counts, isCurrent, isFinished) => {
  const data = Array.from({ length: own }, (_, index) => ({ id: String(index) }))
  const cycles = [
    {
      attributes: { freeToJoin },
      relationships: { growthProcesses: { data } },
      meta: { userRole, ...counts },
    },
  ]
  expect(currentCycles(cycles)).toHaveLength(Number(isCurrent))
  expect(finishedCycles(cycles)).toHaveLength(Number(isFinished))
})
