import { expect, test } from 'vitest'
import type { CycleRole } from './cycles'
import { byDate, cyclePath, cycleStateText, hideWidget, offeredWidgets } from './dashboard'

test.each([
  [{ cycle: true, channel: true }, true, 'welcome cycles channels'],
  [{ cycle: true, channel: true }, false, 'welcome channels'],
  [{ cycle: false, channel: true }, true, 'welcome channels'],
  [{ cycle: true, channel: false }, true, 'welcome cycles'],
  [null, true, 'welcome'],
])('with %j and a part in cycles (%s) there are: %s', (settings, isViewer, expected) => {
  const keys = offeredWidgets(settings, isViewer).map(({ key }) => key)
  expect(keys.join(' ')).toBe(expected)
})

test('what is hidden stays so, in one order', () => {
  expect(hideWidget(['channels'], 'welcome', true)).toEqual(['welcome', 'channels'])
  expect(hideWidget(['welcome', 'channels'], 'welcome', false)).toEqual(['channels'])
})

test('cycles come by their date, and tell how far one is', () => {
  const cycle = (
    scheduledTo: string | null,
    status: 'locked' | 'initiated' | 'expired',
    percentualProgress?: number,
    userRole: CycleRole = 'mentored',
  ) => ({
    attributes: { scheduledTo, status },
    meta: { percentualProgress, userRole },
  })
  const cycles = [
    cycle(null, 'initiated', 66.666),
    cycle(null, 'locked'),
    cycle(new Date().toISOString(), 'locked', 0),
    cycle('2019-03-05T12:00:00.000-03:00', 'initiated', 100),
    cycle('2019-03-06T12:00:00.000-03:00', 'expired', 40),
    cycle('2019-03-07T12:00:00.000-03:00', 'expired', 30, 'mentor'),
  ]
  expect(cycles.sort(byDate).map(cycleStateText)).toEqual([
    '100.0% finalizado',
    'Ciclo expirado',
    '30.0% finalizado',
    'Iniciará dia Hoje',
    '66.7% finalizado',
    '0.0% finalizado',
  ])
})

test.each([
  ['mentored', false, ['7'], '/cycle/7'],
  ['mentored', true, ['7'], '/processes?cycleId=3'],
  ['mentored', true, [], '/processes/mentored'],
  ['mentor', true, [], '/processes?cycleId=3'],
] as const)(
  'a %s of a cycle (free: %s) with the processes %j is led to %s',
  (userRole, freeToJoin, ids, path) => {
    const growthProcesses = { data: ids.map((id) => ({ id })) }
    const cycle = {
      id: '3',
      attributes: { freeToJoin },
      relationships: { growthProcesses },
      meta: { userRole },
    }
    expect(cyclePath(cycle)).toBe(path)
  },
)
