/*
 * Takes routes through `courseMode`, which turns the pattern of a page and its parameters into
 * numbers, and then through `coursePath`, which turns those into an address to read from. The last
 * test sorts addresses by whether the way back from a course may lead there.
 */
import { expect, test } from 'vitest'
import { courseMode, coursePath, isWayBack, type CourseMode } from './courseModes'

const open = (path: string, params: object, query: object = {}) =>
  courseMode({ matched: [{ path }], params: { ...params }, query: { ...query } })

/**
 * `toEqual` passes over keys that are undefined, so a mode lists only the ids that its route
 * gives.
 */
const routes: [path: string, params: object, query: object, mode: CourseMode, address: string][] = [
  ['/courses/:courseId', { courseId: '9' }, {}, { task: 'learn', courseId: 9 }, 'courses/9'],
  [
    '/courses/:courseId/evaluation',
    { courseId: '9' },
    { evaluationType: 'activity', cycleId: '4' },
    { task: 'activity', courseId: 9, cycleId: 4 },
    'cycles/4/mentor/courses/9',
  ],
  [
    '/mobile/courses/:courseId/participants/:participantId/activities',
    { courseId: '9', participantId: '5' },
    {},
    { task: 'grade', courseId: 9, userId: 5 },
    'users/5/courses/9',
  ],
]
test.each(routes)('%s', (path, params, query, mode, address) => {
  expect(open(path, params, query)).toEqual(mode)
  expect(coursePath(mode)).toBe(address)
})

test('a stage has an address of its own, and no course is open without a number', () => {
  // The course number isn't in this path and is read from the query, while `id` becomes the
  // process.
  const mode = open('/mobile/cycle/:id/courseStages', { id: '71' }, { courseId: '9' })
  expect(mode).toMatchObject({ processId: 71, courseId: 9 })
  expect(coursePath(mode!, 710)).toBe('course_stages/710/courses/9')
  // The text isn't a whole number, so no part of it reaches an address. The next pattern isn't
  // among the known routes, so its valid number doesn't help.
  expect(open('/mobile/courses', {}, { courseId: '9/../1' })).toBeUndefined()
  expect(open('/channels', { courseId: '9' })).toBeUndefined()
})

test('from a course one goes back to a list, and to no other course', () => {
  const lists = [
    '/courses?tab=moderator',
    '/courses/12/users?page=2',
    '/reports/courses/12',
    '/cycle/7/courses',
  ]
  // The list of users under a course is a way back, but a single user's evaluation isn't, as more
  // path follows `users`.
  const others = [
    '/',
    '/sso/callback',
    '/courses/12',
    '/courses/12?cycleId=7',
    '/courses/12/users/9/evaluation',
  ]
  expect(lists.filter(isWayBack)).toEqual(lists)
  expect(others.filter(isWayBack)).toEqual([])
})
