import type { Resource, Row, World } from '../kit'
import type { Context } from '../resource'
import { isPublished, openCards, questionOf, type Course, type CourseCard } from './courses'
import type { GrowthStage } from './processes'
import type { Question } from './questions'

/** Somebody on the way through a course, be it by itself or in the stage of a process. */
export interface Learner {
  id: number
  stage?: Readonly<GrowthStage>
}

interface CourseAnswer extends Row {
  userId: number
  courseCardId: number
  choiceId: number | null
  trueOrFalse: boolean | null
  choiceColumnAId: number | null
  text: string | null
  updatedAt: Date
}

/** What somebody has made of an activity, from its first opening on. */
interface RecordView extends Row {
  userId: number
  courseCardId: number
  finishedAt: Date | null
  /** The result; null where somebody has to grade it. */
  percent: number | null
  /** How often it was sent. */
  recurrency: number
}

interface CourseGrade extends Row {
  userId: number
  courseCardId: number
  graderId: number
  percent: number
  text: string
}

export const courseAnswers: Resource<CourseAnswer> = {
  type: 'answers',
  attributes: ['choiceId', 'trueOrFalse', 'choiceColumnAId', 'text', 'updatedAt'],
}
export const courseCardEvaluateds: Resource<CourseGrade> = { attributes: ['percent', 'text'] }
export const recordViews: Resource<RecordView> = {
  attributes: [],
  relations: { record: { one: 'records', of: (view) => view } },
}
export const records: Resource<RecordView> = { attributes: ['finishedAt', 'percent', 'recurrency'] }

export const learnerOf = ({ learner, user }: Context): Learner => learner ?? { id: user?.id ?? 0 }

export const viewOf = (world: World, card: Row, userId: number) =>
  world.recordViews.where('courseCardId', card.id).find((view) => view.userId === userId)

/** In a stage that is over nothing is left to do, whatever was added to its courses later. */
export function isFinished(card: Readonly<CourseCard>, context: Context): boolean {
  const { id, stage } = learnerOf(context)
  if (stage?.step === 'finished' && isPublished(card)) return true
  return Boolean(viewOf(context.world, card, id)?.finishedAt)
}

export const answersBy = (world: World, card: Row, userId: number) =>
  world.courseAnswers.where('courseCardId', card.id).filter((answer) => answer.userId === userId)

export const answersOf = (card: Row, context: Context) =>
  answersBy(context.world, card, learnerOf(context).id)

const findGrade = (world: World, card: Row, userId: number) =>
  world.courseCardEvaluateds.where('courseCardId', card.id).find((grade) => grade.userId === userId)

export const gradeOf = (card: Row, context: Context) => findGrade(context.world, card, learnerOf(context).id)

/** A stage can't wait for a course in which there is nothing to do. */
export function percentFinished(course: Readonly<Course>, context: Context): number {
  const cards = openCards(context.world, course)
  if (!cards.length) return learnerOf(context).stage ? 100 : 0
  return (100 * cards.filter((card) => isFinished(card, context)).length) / cards.length
}

const gradableKinds: Question['kind'][] = ['open_question', 'form']

/** Somebody grades it; the others are judged by their answers. */
export function isGradable(world: World, card: Readonly<CourseCard>): boolean {
  const kind = questionOf(world, card)?.kind
  return card.cardType === 'external_activity' || (kind !== undefined && gradableKinds.includes(kind))
}

/** Of what somebody has to grade, in percent. */
export function gradedShare(
  course: Readonly<Course>,
  context: Context,
  people: readonly number[] = [learnerOf(context).id],
): number {
  const { world } = context
  const cards = openCards(world, course).filter((card) => isGradable(world, card))
  const all = cards.length * people.length
  const stage = context.learner?.stage
  if (stage?.step === 'finished' || (stage && !all)) return 100
  const graded = cards.flatMap((card) => people.filter((userId) => findGrade(world, card, userId)))
  return all ? (100 * graded.length) / all : 0
}

/** Whose answer to an activity has no grade yet. */
export const waitingFor = (world: World, card: Readonly<CourseCard>, people: readonly number[]) =>
  isGradable(world, card)
    ? people.filter((userId) => viewOf(world, card, userId)?.finishedAt && !findGrade(world, card, userId))
    : []
