import { settledNames, type CourseRole, type SettledCourse } from '../../src/domain/courses'
import type { MemberCall } from '../access'
import { startOf } from '../figures'
import { isMaker, members, Refusal, reply, type Resource, type Row, type World } from '../kit'
import type { Context } from '../resource'
import { countToApprove } from './commentApproval'
import { countToGrade, findGrade, mentoredIn, participantsOf, percentGraded } from './courseGrading'
import { answersOf, isFinished, learnerOf, percentFinished } from './courseLearning'
import { previews, stagesWith, studies } from './courseStages'
import { groupsIn, teamsIn } from './groups'
import { roleIn as roleInProcess } from './processes'
import { byPosition } from './questions'

export interface Course extends Row, SettledCourse {
  institutionId: number
  name: string
  createdAt: Date
  updatedAt: Date
}

export interface CourseMod extends Row {
  courseId: number
  name: string
  description: string | null
  position: number
  published: boolean
}

type CardType =
  'audio' | 'embed' | 'external_activity' | 'file' | 'guidance' | 'presentation' | 'question' | 'video'

/** An activity. */
export interface CourseCard extends Row {
  courseModId: number
  cardType: CardType
  title: string | null
  description: string | null
  text: string | null
  html: string | null
  iframelyHtml: string | null
  externalLink: string | null
  templateFileUrl: string | null
  mentorGuidance: string | null
  /** The day from which learners have it, if not from the start. */
  publishedAt: string | null
  /** Empty where nobody can comment. */
  hasComments: { mandatory?: boolean; evaluable?: boolean }
  hasRecurrency: boolean
  mandatory: boolean | null
  videoId: number | null
  position: number
}

export const modsOf = (world: World, { id }: Row) => byPosition(world.courseMods.where('courseId', id))
export const cardsOf = (world: World, { id }: Row) => byPosition(world.courseCards.where('courseModId', id))
export const questionOf = (world: World, { id }: Row) => world.questions.where('courseCardId', id)[0]

export const isPublished = ({ publishedAt }: Pick<CourseCard, 'publishedAt'>) =>
  !publishedAt || startOf(publishedAt) <= new Date()

/** Learners have it. */
export const isOpen = (world: World, card: Readonly<CourseCard>) =>
  isPublished(card) && world.courseMods.get(card.courseModId).published

/** What learners can do in it now. */
export const openCards = (world: World, course: Row) =>
  modsOf(world, course)
    .filter(({ published }) => published)
    .flatMap((mod) => cardsOf(world, mod).filter(isPublished))

/** What a course is done by. While all of it is closed, such as for a correction, that doesn't make it done. */
export function countedCards(world: World, course: Row) {
  const open = openCards(world, course)
  return open.length ? open : modsOf(world, course).flatMap((mod) => cardsOf(world, mod))
}

export function peopleIn(world: World, { id: courseId }: Row, role: CourseRole): Set<number> {
  const members = groupsIn(world, { courseId }, role).flatMap(({ id }) =>
    world.teamMembers.where('groupId', id),
  )
  return new Set(members.map(({ userId }) => userId))
}

/** What somebody is in a course, the higher of two roles. */
export function roleIn(world: World, course: Readonly<Course>, user: Row = { id: 0 }): CourseRole | null {
  const isIn = (role: CourseRole) => teamsIn(world, { courseId: course.id }, role, user).length > 0
  if (isIn('grader')) return 'grader'
  return course.public || isIn('participant') ? 'participant' : null
}

export const courses: Resource<Course> = {
  attributes: [...settledNames, 'updatedAt'],
  computed: {
    imageUrl: ({ styleValue }) => styleValue,
    modCount: (course, { world }) => modsOf(world, course).length,
    cardCount: (course, { world }) => modsOf(world, course).flatMap((mod) => cardsOf(world, mod)).length,
    userRole: (course, { world, user }) => roleIn(world, course, user),
    percentFinished,
    percentFinishedMentor: percentGraded,
  },
  relations: {
    courseMods: { many: 'courseMods', of: (course, { world }) => modsOf(world, course) },
  },
  meta: {
    activitiesToCorrect: (course, context) => countToGrade(context, course),
    commentsToApprove: (course, context) => countToApprove(context, course),
    totalUsersByGrader: (course, context) => {
      const { world, user, cycle } = context
      if (cycle) return mentoredIn(context, course).size
      return roleIn(world, course, user) === 'grader' ? participantsOf(world, course).size : undefined
    },
  },
}

export const courseMods: Resource<CourseMod> = {
  attributes: ['name', 'description', 'position', 'published'],
  /** Lists ask for those that have such a date. */
  hidden: { publishedAt: ({ published }) => published || null },
  relations: {
    courseCards: { many: 'courseCards', of: (mod, { world }) => cardsOf(world, mod) },
  },
}

/** What its makers say of an activity, and everybody reads. */
export const cardFields = [
  'title',
  'description',
  'text',
  'html',
  'iframelyHtml',
  'externalLink',
  'publishedAt',
  'hasComments',
  'hasRecurrency',
  'mandatory',
] as const

export const courseOf = (world: World, { courseModId }: CourseCard) =>
  world.courses.get(world.courseMods.get(courseModId).courseId)

/** Nothing waits on what isn't published. */
const openOnes = (world: World, card: Readonly<CourseCard>) => (isOpen(world, card) ? [card] : [])

const gradeOf = (card: Row, context: Context) => findGrade(context.world, card, learnerOf(context).id) ?? null

/** Whoever makes, grades or previews an activity is told what answers to it are judged by. */
function isToldKey(card: Readonly<CourseCard>, context: Context) {
  const { world, user } = context
  if (isMaker(context) || learnerOf(context).id !== user?.id) return true
  const course = courseOf(world, card)
  return roleIn(world, course, user) === 'grader' || previews(context, course)
}

export const courseCards: Resource<CourseCard> = {
  attributes: ['cardType', ...cardFields, 'position'],
  computed: {
    /** Of a file it is another place for its address. */
    templateFileUrl: (card, context) =>
      card.cardType === 'file' || isToldKey(card, context) ? card.templateFileUrl : undefined,
    mentorGuidance: (card, context) => (isToldKey(card, context) ? card.mentorGuidance : undefined),
    published: isPublished,
    finished: isFinished,
    finishedMentor: (card, context) => gradeOf(card, context) !== null,
  },
  relations: {
    question: { one: 'questions', of: (card, { world }) => questionOf(world, card) ?? null },
    answers: { many: 'courseAnswers', of: answersOf },
    medium: { one: 'videos', by: 'videoId' },
    media: {
      many: 'videos',
      of: ({ videoId }, { world }) => [world.videos.find(videoId) ?? []].flat(),
    },
    courseCardEvaluated: {
      one: 'courseCardEvaluateds',
      of: gradeOf,
    },
  },
  meta: {
    activitiesToCorrect: (card, context) =>
      countToGrade(context, courseOf(context.world, card), openOnes(context.world, card)),
    commentsToApprove: (card, context) =>
      countToApprove(context, courseOf(context.world, card), openOnes(context.world, card)),
  },
}

/** Who makes courses sees them all, published or not. */
const mayOpen = (call: MemberCall, course: Readonly<Course>) =>
  isMaker(call) || (course.published && roleIn(call.world, course, call.user) !== null)

export function findCard(world: World, course: Row, id: string | number) {
  const card = world.courseCards.get(Number(id))
  world.courseMods.get(card.courseModId, { courseId: course.id })
  return card
}

/** The course of a path, for those who learn in it. One that is closed to them can belong to a stage of theirs. */
export function findLearnt(call: MemberCall, id: string | number) {
  const course = call.find('courses', id)
  if (!mayOpen(call, course) && !studies(call, course)) throw new Refusal(403)
  return course
}

/** The same for those who see what learners say of it: also whoever looks at it in a cycle's preview. */
export function findSeen(call: MemberCall, id: string | number) {
  const course = call.find('courses', id)
  if (!mayOpen(call, course) && !studies(call, course) && !previews(call, course)) throw new Refusal(403)
  return course
}

export const countRoles = (world: World, course: Row) => ({
  participant: peopleIn(world, course, 'participant').size,
  grader: peopleIn(world, course, 'grader').size,
})

members.get('courses', (call) => {
  const all = call.world.courses.where('institutionId', call.institution.id)
  return reply(
    'courses',
    all.filter((course) => mayOpen(call, course)),
  )
})

members.get('courses/:course', (call) => {
  const course = call.find('courses', call.params.course)
  if (!mayOpen(call, course)) throw new Refusal(403)
  return reply('courses', course, { meta: { roleCount: countRoles(call.world, course) } })
})

/**
 * The course as one participant has it: for those who make or moderate it, read the reports, or mentor or manage that
 * person's way through it.
 */
export function findLearner(call: MemberCall, params: { user: string; course: string }) {
  const { world, user, roles, find } = call
  const course = find('courses', params.course)
  const isReader = isMaker(call) || roles.includes('gestor') || roleIn(world, course, user) === 'grader'
  const participant = find('users', params.user)
  const stages = stagesWith(call, course, world.growthProcesses.where('userId', participant.id))
  const hasPart = ({ processId }: { processId: number }) =>
    ['mentor', 'manager'].includes(roleInProcess(world, world.growthProcesses.get(processId), user) ?? '')
  if (!isReader && !stages.some(hasPart)) throw new Refusal(403)
  if (!stages.length && !roleIn(world, course, participant)) throw new Refusal(404)
  call.learner = { id: participant.id }
  return { course, participant }
}

members.get('users/:user/courses/:course', (call) => {
  const { course, participant } = findLearner(call, call.params)
  return reply('courses', course, { attributes: () => ({ participantName: participant.name }) })
})
