/*
 * Checks the query that narrows a report by days and groups, and the rounding of shares.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { reportQuery, shareOf } from './reports'

afterEach(() => void vi.unstubAllEnvs())

test('a period holds its first and its last day, as the user counts them', () => {
  // Local midnight is 03:00 UTC in this zone, so the last day ends on the next UTC date.
  vi.stubEnv('TZ', 'America/Sao_Paulo')
  const groups = { selectedGroupIds: [3, 7], unselectedGroupIds: [9] }
  expect(reportQuery('created_at', { start: '2026-03-05', end: '2026-03-06', groups })).toEqual({
    'filter[created_at][ge]': '2026-03-05T03:00:00.000Z',
    'filter[created_at][le]': '2026-03-07T02:59:59.999Z',
    'filter[groups.id][in]': '3,7',
    'filter[groups.id][nin]': '9',
  })
})

test('what nobody has chosen narrows nothing', () => {
  // Groups taken out mean nothing unless one above them was selected.
  const groups = { selectedGroupIds: [], unselectedGroupIds: [9] }
  expect(reportQuery('created_at', { start: '', end: null, groups })).toEqual({})
})

test.each([
  [3, 8, 37.5],
  [1, 3, 33.33],
  [0, 8, 0],
  [3, 0, 0],
  [undefined, undefined, 0],
])('%s of %s is %s %%', (part, total, share) => expect(shareOf(part, total)).toBe(share))
