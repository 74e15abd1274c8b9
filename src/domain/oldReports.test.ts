import { expect, test } from 'vitest'
import { notesByMonth } from './oldReports'

test('notes stand in the order of their months, and a month without one of a kind counts none', () => {
  const entry = (cycle_date: string, comment_type: string, count: number) => {
    return { cycle_date, comment_type, count }
  }
  const entries = [
    entry('2026-01-01', 'negative', 4),
    entry('2025-12-01', 'positive', 1),
    entry('2025-12-01', 'positive', 3),
    entry('2025-12-01', 'private', 9),
  ]
  expect(notesByMonth(entries)).toEqual({
    months: ['12-2025', '01-2026'],
    counts: [
      [3, 0],
      [0, 0],
      [0, 4],
    ],
  })
})
