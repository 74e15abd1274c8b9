import { expect, test } from 'vitest'
import { finishedByStage, overMonths, viewersByExcerpt } from './reportCharts'

test('the curve of a video has a point at the end of each excerpt, also where nobody watched', () => {
  const { labels, data } = viewersByExcerpt(100, { 1: 12, 2: 9, 7: 3 })
  expect(labels).toEqual(['0s', '0m 14s', '0m 28s', '0m 42s', '0m 56s', '1m 10s', '1m 24s', '1m 40s'])
  expect(data).toEqual([12, 12, 9, 0, 0, 0, 0, 3])
  expect(viewersByExcerpt(7, { 1: 4 })).toEqual({ labels: ['0s', '0m 7s'], data: [4, 4] })
})

test('who finished a stage is counted among those who finished the one before', () => {
  const part = (finished: number) => ({ finished, not_finished: 1 })
  const report = {
    header_section: { started: 10, finished: 2 },
    overall_section: { feedback_report: part(3), course_report: part(8), evidence_report: part(6) },
  }
  const labels = ['Cursos', 'Evidência', 'Feedback']
  expect(finishedByStage(report)).toEqual({ labels, data: [8, 6, 3], bases: [12, 8, 6] })
})

test('series lie over all months of a period, also those without an entry', () => {
  const entries = [
    { date: '2026-01', sent: 4 },
    { date: '2025-12', sent: 2 },
    { date: '2025-10', sent: 9 },
  ]
  const read = (start: string, end: string) =>
    overMonths({ start, end }, entries, [(entry) => entry?.sent ?? 0, (entry) => entry?.sent ?? null])
  expect(read('2025-11-30', '2026-01-01')).toEqual({
    labels: ['Nov 2025', 'Dez 2025', 'Jan 2026'],
    series: [
      [0, 2, 4],
      [null, 2, 4],
    ],
  })
  expect(read('2026-02-01', '2026-01-31').labels).toEqual([])
  expect(read('', '2026-01-31').labels).toEqual([])
})
