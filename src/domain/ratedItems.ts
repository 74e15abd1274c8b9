import type { Item } from './pendingChanges'
import { sameId } from '@/helpers/ids'
import { nameOfRecord } from './people'
import { stageTypes } from './processes'
import type { RatedStageType } from './ratedStage'
import type { Criterion, RubricAnswer } from './rubrics'
import type { UnsentText } from './unsentTexts'

type Id = number | string

export interface RatedStageKey {
  type: RatedStageType
  id: string
  processId: string
}

interface Change<V> extends Item<V> {
  stage: RatedStageKey
}

/** The level of a criterion. */
interface RateChange extends Change<number | null> {
  kind: 'rate'
  rateId: string
}

/** A comment on a criterion or, without one, on all of the stage. There is none when it is null. */
interface CommentChange extends Change<string | null> {
  kind: 'comment'
  criterionId?: string
  /** Missing as long as none is known. */
  commentId?: string | null
  savedAt?: string
}

/** The chosen item of a selection list, or the one of a checklist that is ticked or not. */
interface AnswerChange extends Change<number | null> {
  kind: 'answer'
  rubricId: Id
  questionId: number
  /** The item of a checklist; a selection list has one answer for all of its items. */
  choiceId?: number
  /** What the server has of it, as far as that is known. */
  answers?: Pick<RubricAnswer, 'answerId' | 'choiceId'>[]
}

/** What is filled in on the form of a feedback or a self-reflection is changed and sent item by item. */
export type ItemChange = RateChange | CommentChange | AnswerChange

/** What each item is called within its stage. */
export const itemNames = {
  rate: (rateId: Id) => `rates/${rateId}`,
  comment: (criterionId?: Id) => (criterionId ? `comments/${criterionId}` : 'comment'),
  answer: (questionId: Id, choiceId?: Id) => (choiceId ? `choices/${choiceId}` : `questions/${questionId}`),
}

/** Names an item among those of all stages: "feedbacks/5/rates/12". */
export const nameIn = ({ type, id }: RatedStageKey, name: string) => `${type}/${id}/${name}`

export function nameOf(change: ItemChange): string {
  const { kind, stage } = change
  if (kind === 'rate') return nameIn(stage, itemNames.rate(change.rateId))
  if (kind === 'comment') return nameIn(stage, itemNames.comment(change.criterionId))
  return nameIn(stage, itemNames.answer(change.questionId, change.choiceId))
}

interface RatedProcess {
  attributes: { name?: string }
  mentored?: Parameters<typeof nameOfRecord>[0]
}

/** What its writer calls the place of a comment. */
export function titleOf(
  { stage: { type }, criterionId }: CommentChange,
  { attributes, mentored }: RatedProcess,
  criteria: readonly Pick<Criterion, 'id' | 'name'>[],
): string {
  const person = type === 'feedbacks' && nameOfRecord(mentored)
  const criterion = criteria.find(({ id }) => sameId(id, criterionId))
  const stage = stageTypes[type].title + (person ? ` de ${person}` : '')
  return `${stage} em “${attributes.name}”: ${criterion?.name ?? 'Análise Geral'}`
}

/** As its writer reads it where no page shows it. */
export const unsentComment = (change: CommentChange & { title?: string }): UnsentText & { name: string } => ({
  name: nameOf(change),
  place: change.title ?? stageTypes[change.stage.type].title,
  text: change.value ?? '',
})
