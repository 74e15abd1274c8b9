import { resultOf, type CourseRole } from '../../src/domain/courses'
import { stopText } from '../../src/domain/processes'
import type { Resource, Row, World } from '../kit'
import type { Context } from '../resource'
import type { RowOf } from '../tables'
import { answersBy, isGradable, viewOf, type Learner } from './courseLearning'
import {
  countedCards,
  openCards,
  peopleIn,
  questionOf,
  roleIn,
  type Course,
  type CourseCard,
} from './courses'
import { stagesWith } from './courseStages'
import { roleOf } from './cycles'

/** As what somebody grades: a moderator of the course, or in a cycle the participant's mentor. */
type GraderRole = Extract<CourseRole, 'grader'> | 'mentor'

/** What is said of an answer. There is one for each person and activity. */
interface CourseGrade extends Row {
  userId: number
  courseCardId: number
  graderId: number
  graderRole: GraderRole
  percent: number
  text: string
}

/** A moderator has taken on a participant of a course. Until that is over, nobody else grades them there. */
interface CourseEvaluation extends Row {
  userId: number
  courseId: number
  graderId: number
  finishedAt: Date | null
}

export const courseCardEvaluateds: Resource<CourseGrade> = { attributes: ['percent', 'text', 'graderRole'] }
export const courseEvaluations: Resource<CourseEvaluation> = { attributes: ['graderId', 'finishedAt'] }

export const findGrade = (world: World, card: Row, userId: number) =>
  world.courseCardEvaluateds.where('courseCardId', card.id).find((grade) => grade.userId === userId)

/**
 * What somebody has reached in an activity, in percent: its grade or, where nobody gives one, that of their answers. Films and
 * texts have no result. A question can have been corrected since it was answered: all are judged as on the page of the learner.
 */
export function resultIn(world: World, view: RowOf<'recordViews'>): number | null {
  const card = world.courseCards.get(view.courseCardId)
  const question = questionOf(world, card)
  const grade = findGrade(world, card, view.userId)
  if (grade || !question || !view.finishedAt) return grade?.percent ?? null
  const $answers = [...answersBy(world, card, view.userId)]
  if (!$answers.length) return view.percent
  const $question = { ...question, $choices: [...world.choices.where('questionId', question.id)] }
  return resultOf({ ...card, published: true, finished: true, $question, $answers })
}

export const moderates = (world: World, course: Readonly<Course>, userId = 0) =>
  roleIn(world, course, { id: userId }) === 'grader'

/**
 * Whoever moderates a course doesn't take part in it. What is open to everybody has those who have begun it, as
 * long as they belong to the institution.
 */
export function participantsOf(world: World, course: Readonly<Course>): Set<number> {
  const people = peopleIn(world, course, 'participant')
  const begun = course.public ? openCards(world, course) : []
  for (const { id } of begun)
    for (const { userId } of world.recordViews.where('courseCardId', id)) people.add(userId)
  for (const userId of people) {
    const roles = world.roles.where('userId', userId)
    if (!roles.some(({ institutionId }) => institutionId === course.institutionId)) people.delete(userId)
  }
  for (const id of peopleIn(world, course, 'grader')) people.delete(id)
  return people
}

/** An open one whose owner doesn't moderate the course any more is in nobody's way. */
export const evaluationOf = (world: World, course: Readonly<Course>, userId: number) =>
  world.courseEvaluations
    .where('userId', userId)
    .find(
      ({ courseId, finishedAt, graderId }) =>
        courseId === course.id && (finishedAt || moderates(world, course, graderId)),
    )

/** Nobody else has taken them on. Once that is over, only what has no grade yet gets one. */
function isFree({ world, user }: Context, course: Readonly<Course>, userId: number, isNew = true) {
  const evaluation = evaluationOf(world, course, userId)
  return !evaluation || (evaluation.finishedAt ? isNew : evaluation.graderId === user?.id)
}

/** The stages in which the user mentors somebody through a course: in one cycle, where it is told from there. */
function mentoredStages(context: Context, course: Row) {
  const { world, user, cycle } = context
  const processes = world.growthProcesses
    .where('mentorId', user?.id ?? 0)
    .filter(({ cycleId }) => !cycle || cycleId === cycle.id)
  return stagesWith(context, course, processes).map((stage) => {
    const { userId, status } = world.growthProcesses.get(stage.processId)
    return { id: userId, stage, isStopped: Boolean(stopText(status)) }
  })
}

export const mentoredIn = (context: Context, course: Row) =>
  new Set(mentoredStages(context, course).map(({ id }) => id))

/** As what the user can grade somebody: a new answer, or one that has its grade. */
export function sidesOf(
  context: Context,
  course: Readonly<Course>,
  userId: number,
  isNew = true,
): GraderRole[] {
  const { world, user } = context
  const isModerator =
    moderates(world, course, user?.id) &&
    roleIn(world, course, { id: userId }) === 'participant' &&
    isFree(context, course, userId, isNew)
  const isMentor = mentoredStages(context, course).some(
    ({ id, stage, isStopped }) => id === userId && !isStopped && (isNew || stage.step !== 'finished'),
  )
  return [...(isModerator ? (['grader'] as const) : []), ...(isMentor ? (['mentor'] as const) : [])]
}

/** Whom the user grades by activity; undefined for those who grade nobody there. */
export function gradedBy(context: Context, course: Readonly<Course>): Set<number> | undefined {
  const { world, user, cycle, learner } = context
  if (learner) return undefined
  if (cycle) {
    if (!roleOf(world, cycle, user, 'mentor')) return undefined
    return new Set(mentoredStages(context, course).flatMap(({ id, isStopped }) => (isStopped ? [] : id)))
  }
  if (!moderates(world, course, user?.id)) return undefined
  return new Set([...participantsOf(world, course)].filter((id) => isFree(context, course, id)))
}

/** Those of some people who have answered an activity. */
export const answeredBy = (world: World, card: Row, people: ReadonlySet<number>) =>
  world.recordViews
    .where('courseCardId', card.id)
    .flatMap(({ userId, finishedAt }) => (finishedAt && people.has(userId) ? [userId] : []))

/** How many answers wait for the user. */
export function countToGrade(
  context: Context,
  course: Readonly<Course>,
  cards: readonly Readonly<CourseCard>[] = openCards(context.world, course),
): number | undefined {
  const { world } = context
  const people = gradedBy(context, course)
  return people && cards.reduce((sum, card) => sum + countWaiting(world, card, people), 0)
}

function countWaiting(world: World, card: Readonly<CourseCard>, people: ReadonlySet<number>) {
  if (!isGradable(world, card)) return 0
  const graded = new Set(
    world.courseCardEvaluateds.where('courseCardId', card.id).map(({ userId }) => userId),
  )
  return answeredBy(world, card, people).filter((id) => !graded.has(id)).length
}

const gradableCards = (world: World, course: Row) =>
  countedCards(world, course).filter((card) => isGradable(world, card))

/**
 * How far somebody's answers have come. What is published once their part of a stage is done counts only if they answer it:
 * else it would stay open for ever.
 */
export function gradingFigures(world: World, course: Row, { id, stage }: Learner) {
  const all = gradableCards(world, course)
  const answered = all.filter((card) => viewOf(world, card, id)?.finishedAt)
  const isAsked = stage?.step !== 'mentoring' && stage?.step !== 'finished'
  return {
    total: (isAsked ? all : answered).length,
    answered: answered.length,
    graded: all.filter((card) => findGrade(world, card, id)).length,
  }
}

/** What has its grade, in percent: somebody's own, or of all whom the user grades. Without anything to grade all has. */
export function percentGraded(course: Readonly<Course>, context: Context): string {
  const { world, user, learner, cycle } = context
  const sum = { total: 0, graded: 0 }
  if (!learner && !cycle && moderates(world, course, user?.id)) {
    const people = participantsOf(world, course)
    for (const { id } of gradableCards(world, course)) {
      sum.total += people.size
      const grades = world.courseCardEvaluateds.where('courseCardId', id)
      sum.graded += grades.filter(({ userId }) => people.has(userId)).length
    }
  } else {
    const learners = cycle ? mentoredStages(context, course) : [learner ?? { id: user?.id ?? 0 }]
    // Of somebody who goes through a cycle again, the last time.
    for (const one of new Map(learners.map((learner) => [learner.id, learner])).values()) {
      const { total, graded } = gradingFigures(world, course, one)
      sum.total += total
      sum.graded += graded
    }
  }
  // 9999 of 10000 aren't all.
  const share = sum.total ? Math.floor((1000 * sum.graded) / sum.total) / 10 : 100
  return share.toFixed(1)
}
