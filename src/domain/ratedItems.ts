import type { Item } from './pendingChanges'
import type { RatedStageType } from './ratedStage'
import type { RubricAnswer } from './rubrics'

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
