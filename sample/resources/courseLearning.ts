import type { Resource, Row, World } from '../kit'
import type { Context } from '../resource'
import { countedCards, questionOf, type Course, type CourseCard } from './courses'
import { cameLate } from './courseStages'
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
  /** When it was first opened; where nobody has kept that, it took no time. */
  initiatedAt?: Date
  finishedAt: Date | null
  /** The result; null where somebody has to grade it. */
  percent: number | null
  /** How often it was sent. */
  recurrency: number
}

export const courseAnswers: Resource<CourseAnswer> = {
  type: 'answers',
  attributes: ['choiceId', 'trueOrFalse', 'choiceColumnAId', 'text', 'updatedAt'],
}
export const recordViews: Resource<RecordView> = {
  attributes: [],
  relations: { record: { one: 'records', of: (view) => view } },
}
export const records: Resource<RecordView> = { attributes: ['finishedAt', 'percent', 'recurrency'] }

export const learnerOf = ({ learner, user }: Context): Learner => learner ?? { id: user?.id ?? 0 }

export const viewOf = (world: World, card: Row, userId: number) =>
  world.recordViews.where('courseCardId', card.id).find((view) => view.userId === userId)

export const isFinished = (card: Row, context: Context) =>
  Boolean(viewOf(context.world, card, learnerOf(context).id)?.finishedAt)

export const answersBy = (world: World, card: Row, userId: number) =>
  world.courseAnswers.where('courseCardId', card.id).filter((answer) => answer.userId === userId)

export const answersOf = (card: Row, context: Context) =>
  answersBy(context.world, card, learnerOf(context).id)

/**
 * A stage can't wait for a course in which there is nothing to do. Once it is over, it stays so, whatever is added to its
 * courses. One that came later is yet to be taken.
 */
export function percentFinished(course: Readonly<Course>, context: Context): number {
  const cards = countedCards(context.world, course)
  const { stage } = learnerOf(context)
  const isOver = stage?.step === 'finished' && !cameLate(context.world, course, stage)
  if (!cards.length || isOver) return stage ? 100 : 0
  return (100 * cards.filter((card) => isFinished(card, context)).length) / cards.length
}

const gradableKinds: Question['kind'][] = ['open_question', 'form']

/** Somebody grades it; the others are judged by their answers. */
export function isGradable(world: World, card: Readonly<CourseCard>): boolean {
  const kind = questionOf(world, card)?.kind
  return card.cardType === 'external_activity' || (kind !== undefined && gradableKinds.includes(kind))
}
