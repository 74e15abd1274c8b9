/*
 * Checks how answers of the server become the labels and data of charts. Each case compares whole
 * series, so that a label and its value have to stand at the same index. Order, gaps and missing
 * entries are what the cases vary.
 */
import { expect, test } from 'vitest'
import {
  activitiesByDay,
  finishedByStage,
  overMonths,
  usersByActivity,
  viewersByExcerpt,
} from './reportCharts'

test('days and activities stand in their order, whatever that of the answer is', () => {
  const days = [
    { date: '2026-03-05', finished: 2 },
    { date: '2025-12-31', finished: 7 },
  ]
  expect(activitiesByDay(days)).toEqual({ labels: ['31/12/2025', '05/03/2026'], data: [7, 2] })

  const card = (courseModPosition: number, position: number, totalUsers: number) => {
    // Two modules can have the same name.
    return { position, meta: { courseModPosition, courseModName: 'Ler', totalUsers } }
  }
  // Modules sort as numbers, so 10 comes after 2. Only the second card of module 1 loses its
  // label: the others share the name but not the position of their module.
  const { labels, data } = usersByActivity([card(2, 1, 4), card(1, 2, 8), card(10, 1, 1), card(1, 1, 9)])
  expect(labels).toEqual(['Ler', '', 'Ler', 'Ler'])
  expect(data).toEqual([9, 8, 4, 1])
})

test('the curve of a video has a point at the end of each excerpt, also where nobody watched', () => {
  // 100 seconds make seven excerpts of 14. The last one ends at the duration, 1m 40s, rather than
  // at 7 * 14 = 98. The first count stands twice, as the curve needs a value at 0s.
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
  // Cursos starts from all who began, 10 + 2. Each later stage has the finished count of the one
  // before as its base.
  expect(finishedByStage(report)).toEqual({ labels, data: [8, 6, 3], bases: [12, 8, 6] })

  // The project comes last, though reports have it before the evaluation.
  const last = { feedback_report: part(9), final_project_report: part(5), final_evaluation_report: part(7) }
  // Without a header the first base is 0. The project takes the 7 of the evaluation, which in turn
  // takes the 9 of the feedback.
  expect(finishedByStage({ overall_section: last }).bases).toEqual([0, 7, 9])
})

test('series share their months, and have gaps where they have nothing', () => {
  const one = [
    { month: '2021-12', value: 45.7 },
    { month: '2022-02', value: 50 },
  ]
  // A measured 0 stays 0; only a missing month becomes null.
  expect(overMonths([one, [{ month: '2022-01', value: 0 }]])).toEqual({
    labels: ['Dez 2021', 'Jan 2022', 'Fev 2022'],
    data: [
      [45.7, null, 50],
      [null, 0, null],
    ],
  })
})

test('series lie over all months of a period, also those without an entry', () => {
  const points = [
    { month: '2026-01', value: 4 },
    { month: '2025-12', value: null },
    { month: '2025-10', value: 9 },
  ]
  const read = (start: string, end: string, none?: number) =>
    overMonths([points], { period: { start, end }, none })
  const labels = ['Nov 2025', 'Dez 2025', 'Jan 2026']
  // Any day stands for its whole month, and the entry of October falls outside the period.
  expect(read('2025-11-30', '2026-01-01')).toEqual({ labels, data: [[null, null, 4]] })
  // The null of December is filled just as the missing November is.
  expect(read('2025-11-30', '2026-01-01', 0)).toEqual({ labels, data: [[0, 0, 4]] })
  expect(read('2026-02-01', '2026-01-31').labels).toEqual([])
  expect(read('', '2026-01-31').labels).toEqual([])
})
