/*
 * Runs the list functions on small made-up courses. One set of five feeds the tests of tabs,
 * filters, sections and order, and what comes back is cut down to ids, so a wrong order fails as
 * surely as a wrong course. The rows of waiting work and the card widths get inputs of their own.
 */
import { expect, test } from 'vitest'
import {
  begunFirst,
  columnsOf,
  courseSections,
  coursesOf,
  findCourses,
  waitingWork,
  type CourseFilter,
  type CourseTab,
} from './courseLists'
import type { ListedCourse } from './courses'

const course = (id: number, name: string, fields: Partial<ListedCourse>): ListedCourse => ({
  id,
  name,
  percentFinished: 0,
  ...fields,
})

/**
 * Course 2 has no role and so stands in the participant tab. Course 5 has no `meta`, which counts
 * as zero activities to correct, so its moderation is finished.
 */
const courses = [
  course(1, 'Ler', { percentFinished: 0.5, userRole: 'participant' }),
  course(2, 'Reler', { percentFinished: 0 }),
  course(3, 'ÉTICA', { percentFinished: 100, userRole: 'participant' }),
  course(4, 'Ler juntos', { percentFinished: 100, userRole: 'grader', meta: { activitiesToCorrect: 2 } }),
  course(5, 'Avaliar', { userRole: 'grader' }),
]
const idsOf = (found: readonly ListedCourse[]) => found.map(({ id }) => id)
const progress: CourseFilter[] = ['Iniciados', 'Aguardando início', 'Finalizados']

test.each<[CourseTab, string, CourseFilter[], number[]]>([
  ['participant', '', progress, [3, 2, 1]],
  ['participant', ' LER', progress, [2, 1]],
  ['participant', 'ética', progress, [3]],
  ['participant', '', ['Finalizados'], [3]],
  ['participant', 'ler', ['Finalizados'], []],
  ['moderator', '', ['Aguardando moderação', 'Moderações finalizadas'], [5, 4]],
  ['moderator', '', ['Aguardando moderação'], [4]],
  ['moderator', '', ['Moderações finalizadas'], [5]],
])('the tab "%s" with "%s" and %j shows %j', (tab, text, filters, ids) => {
  expect(idsOf(findCourses(coursesOf(courses, tab), text, filters))).toEqual(ids)
})

test('Each course that somebody takes stands in one section', () => {
  const sections = (drawn: number) =>
    courseSections(coursesOf(courses, 'participant'), 'participant', drawn).map(({ list }) => idsOf(list))
  expect(sections(24)).toEqual([[1], [2], [3]])
  // Sections share the room in turn: the first takes one of two, the second takes the last, and
  // the third is left empty and dropped.
  expect(sections(2)).toEqual([[1], [2]])
})

test('whoever sees all courses finds the begun ones first, and what is over last', () => {
  expect(idsOf(begunFirst(courses))).toEqual([1, 2, 5, 3, 4])
})

// Zero and undefined differ for activities: zero still gives a row, undefined gives none. Zero
// comments give no row either way.
test.each([
  [undefined, ''],
  [{ activitiesToCorrect: 0, commentsToApprove: 0 }, 'Nenhuma atividade aguardando sua avaliação'],
  [
    { activitiesToCorrect: 1, commentsToApprove: 3 },
    '1 atividade aguardando sua avaliação, 3 comentários aguardando sua aprovação',
  ],
  [{ commentsToApprove: 1 }, '1 comentário aguardando sua aprovação'],
])('with %j a moderator reads "%s"', (meta, rows) => {
  const work = waitingWork(course(1, 'Ler', { meta }))
  expect(work.map(({ amount, text }) => `${amount} ${text}`).join(', ')).toBe(rows)
})

// Each row adds up to twelfths: 5 % 4 is 1, so two cards of 6 fill one row and three of 4 the
// next.
test.each([
  [4, [3, 3, 3, 3]],
  [5, [6, 6, 4, 4, 4]],
  [6, [6, 6, 3, 3, 3, 3]],
  [7, [4, 4, 4, 3, 3, 3, 3]],
])('%i courses of a stage fill their rows', (all, widths) => {
  expect(widths.map((_, index) => columnsOf(index, all))).toEqual(widths)
})
