import { describe, expect, test } from 'vitest'
import type { CourseTask } from './courseModes'
import { createCourse, type Course, type CourseCard } from './courses'
import {
  areGraded,
  firstToGrade,
  gradingFigures,
  gradingWay,
  mayEndCourseStage,
  mayEndEvaluation,
  mayGrade,
  offerFor,
  waitingFor,
  waitingOn,
  type Grading,
  type GradingPlace,
} from './grading'

const viewer = { id: 1 }
const admin = { id: 1, isAdmin: true }
const mine = { id: 9, graderId: '1' }
const theirs = { id: 9, graderId: 2 }
const over = { ...mine, finishedAt: '2026-05-04' }

describe('who may grade', () => {
  const cases: [
    what: string,
    may: boolean,
    grading: Grading,
    place?: GradingPlace,
    graderRole?: 'grader' | 'mentor',
  ][] = [
    ['a moderator', true, { viewer, role: 'grader' }],
    ['a moderator who has taken them on', true, { viewer, role: 'grader', evaluation: mine }],
    ['a moderator, when another one has', false, { viewer, role: 'grader', evaluation: theirs }],
    [
      'a moderator, once it is over, what has no grade yet',
      true,
      { viewer, role: 'grader', evaluation: over },
    ],
    [
      'a moderator, once it is over, anew',
      false,
      { viewer, role: 'grader', evaluation: over },
      'phone',
      'grader',
    ],
    [
      'a moderator, once it is over, in the dialog',
      false,
      { viewer, role: 'grader', evaluation: over },
      'dialog',
    ],
    ['a moderator, what a mentor has graded', false, { viewer, role: 'grader' }, 'phone', 'mentor'],
    ['an administrator among the moderators, at the desk', false, { viewer: admin, role: 'grader' }],
    [
      'an administrator among the moderators, by activity',
      true,
      { viewer: admin, role: 'grader' },
      'activity',
    ],
    ['an administrator among the moderators, on a phone', true, { viewer: admin, role: 'grader' }, 'phone'],
    ['an administrator who is the mentor', true, { viewer: admin, role: 'mentor', step: 'mentoring' }],
    ['a mentor whose turn it is not yet', true, { viewer, role: 'mentor', step: 'studying' }],
    ['a mentor before the stage', false, { viewer, role: 'mentor', step: 'locked' }],
    ['a mentor after it, anew', false, { viewer, role: 'mentor', step: 'finished' }, 'participant', 'mentor'],
    ['a manager', false, { viewer, role: 'manager', step: 'mentoring' }],
    ['whoever comes from the reports', false, { viewer: admin, role: null }],
  ]
  test.each(cases)('%s: %s', (_, may, grading, place = 'participant', graderRole) => {
    expect(mayGrade({ ...grading, place, grade: graderRole && { graderRole } })).toBe(may)
  })
})

test('moderators end the evaluation of theirs, and administrators that of everybody', () => {
  const who = [
    { viewer, role: 'grader', evaluation: theirs },
    { viewer: admin, role: null, evaluation: theirs },
    { viewer, role: 'grader' },
    { viewer: admin, role: null, evaluation: over },
  ] as const
  expect(who.map((grading) => mayEndEvaluation(grading))).toEqual([false, true, true, false])
})

test('the list of participants offers what the viewer can do with each', () => {
  const offer = (graderEvaluated: number, grading: Grading, courseEvaluated = false) =>
    offerFor({ totalActivities: 3, participantAnswered: 3, graderEvaluated, courseEvaluated }, grading)
  const moderator = { viewer, role: 'grader' } as const
  expect([
    offer(3, moderator),
    offer(2, { ...moderator, evaluation: mine }),
    offer(3, { ...moderator, evaluation: mine }),
    offer(3, { ...moderator, evaluation: theirs }),
    offer(3, { ...moderator, evaluation: mine }, true),
    offer(2, { viewer: admin, role: 'grader' }),
    offer(3, { viewer: admin, evaluation: theirs }),
  ]).toEqual(['claim', 'grade', 'finish', 'view', 'view', 'view', 'finish'])
})

const card = (id: number, fields: Partial<CourseCard> = {}): CourseCard => ({
  id,
  position: id,
  published: true,
  cardType: 'external_activity',
  finished: false,
  ...fields,
})
const course: Course = {
  ...createCourse(),
  $courseMods: [
    {
      id: 1,
      name: 'Um',
      position: 1,
      published: true,
      $courseCards: [
        card(1, { finished: true, finishedMentor: true }),
        card(2, { cardType: 'video' }),
        card(3, { finished: true }),
        card(4),
        card(5, { published: false }),
      ],
    },
    { id: 2, name: 'Dois', position: 2, published: false, $courseCards: [card(6, { finished: true })] },
  ],
}

test('only what is published and graded by somebody waits, and what participants have left behind does no more', () => {
  expect(waitingFor(gradingFigures(course))).toEqual({ participant: 1, grader: 1 })
  expect(waitingFor(gradingFigures(course, { step: 'mentoring' }))).toEqual({ participant: 0, grader: 1 })
})

test('each task has a work of its own on an activity, and begins where there is some', () => {
  const meta = (activitiesToCorrect: number, commentsToApprove: number) => ({
    meta: { activitiesToCorrect, commentsToApprove },
  })
  const $courseCards = [
    card(1, { cardType: 'video', ...meta(0, 0) }),
    card(2, { finished: true, finishedMentor: true, ...meta(3, 2) }),
    card(3, { finished: true, ...meta(0, 0) }),
    card(4, { published: false }),
  ]
  const [mod] = course.$courseMods
  const way = gradingWay({ ...course, $courseMods: [{ ...mod, $courseCards }] }, false)
  const seen = (task: CourseTask) => [
    $courseCards.map((one) => waitingOn(task, one)),
    $courseCards.map((one) => areGraded(task, [one])),
    firstToGrade(task, way)?.card.id,
  ]
  expect(seen('grade')).toEqual([[0, 0, 1, 0], [true, true, false, true], 3])
  expect(seen('activity')).toEqual([[0, 3, 0, 0], [true, false, true, true], 2])
  expect(seen('comments')).toEqual([[0, 2, 0, 0], [false, false, false, false], 2])
})

test('where nothing is graded, the way leads through all activities', () => {
  const idsOf = (...way: Parameters<typeof gradingWay>) => gradingWay(...way).map(({ card: { id } }) => id)
  expect(idsOf(course, true)).toEqual([1, 3, 4, 5])
  expect(idsOf(course, false)).toEqual([1, 2, 3, 4, 5])
  const [mod] = course.$courseMods
  expect(
    idsOf({ ...course, $courseMods: [{ ...mod, $courseCards: [card(2, { cardType: 'video' })] }] }, true),
  ).toEqual([2])
})

test('a mentor ends the stage once all its courses are graded', () => {
  const mentor = { role: 'mentor', step: 'mentoring' } as const
  const graded = { percentFinishedMentor: '100.0' }
  expect(mayEndCourseStage(mentor, [graded, { percentFinishedMentor: '66.7' }])).toBe(false)
  expect(mayEndCourseStage(mentor, [graded])).toBe(true)
  expect(mayEndCourseStage(mentor, [])).toBe(true)
  expect(mayEndCourseStage(mentor, undefined)).toBe(false)
  expect(mayEndCourseStage({ role: 'manager', step: 'mentoring' }, [graded])).toBe(false)
})
