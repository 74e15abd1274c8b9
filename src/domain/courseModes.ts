import { path } from '@/helpers/path'

/** What is done with a course, by the page that shows it. */
export type CourseTask = 'learn' | 'preview' | 'grade' | 'activity' | 'comments'

export interface CourseMode {
  task: CourseTask
  courseId: number
  /** The process whose stage it belongs to. */
  processId?: number
  /** The cycle whose mentor looks at it. */
  cycleId?: number
  /** The participant whose course it is. Until one is chosen, all of them are there to be graded. */
  userId?: number
}

interface CourseRoute {
  task: CourseTask
  /** The parameters, in the path or behind it, that say whom it concerns. */
  processId?: string
  cycleId?: string
  userId?: string
}

const byActivity: CourseRoute = { task: 'activity', cycleId: 'cycleId' }
const byComments: CourseRoute = { task: 'comments', cycleId: 'cycle' }
const ofParticipant: CourseRoute = { task: 'grade', userId: 'participantId' }
const ofMentee: CourseRoute = { task: 'grade', processId: 'id' }

const courseRoutes: Record<string, CourseRoute> = {
  '/courses/:courseId': { task: 'learn', processId: 'cycleId' },
  '/courses/:courseId/preview': { task: 'preview', cycleId: 'cycle' },
  '/courses/:courseId/evaluation': byActivity,
  '/courses/:courseId/comments': byComments,
  '/courses/:courseId/users': { task: 'grade' },
  '/courses/:courseId/users/:userId/evaluation': { task: 'grade', userId: 'userId' },
  '/cycle/:id/course/:courseId/evaluation': ofMentee,
  '/reports/courses/:courseId/users/:userId': { task: 'grade', userId: 'userId' },

  '/mobile/courses': { task: 'learn' },
  '/mobile/courses/:courseId/preview': { task: 'preview' },
  '/mobile/courses/:courseId/activities': byActivity,
  '/mobile/courses/:courseId/activities/:activityId/evaluation': byActivity,
  '/mobile/courses/:courseId/comments': byComments,
  '/mobile/courses/:courseId/comments/:activityId': byComments,
  '/mobile/courses/:courseId/participants/:participantId/activities': ofParticipant,
  '/mobile/courses/:courseId/participants/:participantId/activities/:activityId/evaluation': ofParticipant,
  '/mobile/cycle/:id/courseStages': { task: 'learn', processId: 'id' },
  '/mobile/cycle/:id/courses-evaluation/:courseId/activities': ofMentee,
  '/mobile/cycle/:id/courses-evaluation/:courseId/activities/:activityId': ofMentee,
  '/mobile/cycle/:id/preview/courses/:courseId': { task: 'preview', cycleId: 'id' },
}

interface Route {
  matched: readonly { path: string }[]
  params: Record<string, unknown>
  query: Record<string, unknown>
}

/** Nothing where no course is open. */
export function courseMode({ matched, params, query }: Route): CourseMode | undefined {
  const path = matched.at(-1)?.path ?? ''
  const route = Object.hasOwn(courseRoutes, path) ? courseRoutes[path] : undefined
  const read = (name?: string) => {
    const id = name ? Number(params[name] ?? query[name]) : NaN
    return Number.isInteger(id) && id > 0 ? id : undefined
  }
  const courseId = read('courseId')
  if (!route || !courseId) return undefined
  const { task, processId, cycleId, userId } = route
  return { task, courseId, processId: read(processId), cycleId: read(cycleId), userId: read(userId) }
}

/** Where it is read, as the one sees it whom it concerns. */
export function coursePath({ courseId, cycleId, userId }: CourseMode, stageId?: number | string): string {
  if (stageId) return path`course_stages/${stageId}/courses/${courseId}`
  if (cycleId) return path`cycles/${cycleId}/mentor/courses/${courseId}`
  return userId ? path`users/${userId}/courses/${courseId}` : path`courses/${courseId}`
}

/** There the way back from a course can lead. From another one it would go back and forth for ever. */
export const isWayBack = (address: string) =>
  !/^\/($|sso|login|courses\/\d+($|[/?](?!users($|\?))))/.test(address)

/** The page that lists it, for whoever came the same way. */
export function courseList({ task, processId, cycleId }: CourseMode): string {
  if (processId) return `/cycle/${processId}`
  if (cycleId) return `/cycle/${cycleId}/${task === 'preview' ? 'preview' : 'courses'}`
  return '/courses'
}

/** The page of phones for what is done at the desk, and for the same person. */
export function phoneAddress({ task, courseId, processId, cycleId, userId }: CourseMode): string {
  const course = `/mobile/courses/${courseId}`
  switch (task) {
    case 'learn':
      return processId
        ? `/mobile/cycle/${processId}/courseStages?courseId=${courseId}`
        : `/mobile/courses?courseId=${courseId}`
    case 'preview':
      return cycleId ? `/mobile/cycle/${cycleId}/preview/courses/${courseId}` : `${course}/preview`
    case 'grade':
      if (processId) return `/mobile/cycle/${processId}/courses-evaluation/${courseId}/activities`
      return `${course}/participants${userId ? `/${userId}/activities` : ''}`
    case 'activity':
      return `${course}/activities?evaluationType=activity${cycleId ? `&cycleId=${cycleId}` : ''}`
    case 'comments':
      return `${course}/comments${cycleId ? `?cycle=${cycleId}` : ''}`
  }
}
