/*
 * Checks that bars and their sections come out as percentages from 0 to 100, and that a category
 * without anybody gets no section.
 */
import { expect, test } from 'vitest'
import { mentoringBar } from './mentoringReports'

const row = { category_one: 3, category_two: 0, category_three: 1, finished_count: 10 }

test('a bar is measured by the longest one, and its sections by the bar', () => {
  const { width, sections } = mentoringBar(row, 40)
  expect(width).toBe(25)
  expect(sections.map(({ label, count, width }) => [label, count, width])).toEqual([
    ['1 mentoria', 3, 30],
    ['+ de 3 mentorias', 1, 10],
  ])
})

// 10 of 4 would be 250 and is cut to 100; a longest bar of 0 or none gives 0.
test.each([
  [row, 4, 100],
  [row, undefined, 0],
  [{ ...row, finished_count: 0 }, 0, 0],
])('no bar is longer than its column, or of no length at all: %j of %s', (counts, longest, width) => {
  expect(mentoringBar(counts, longest).width).toBe(width)
})
