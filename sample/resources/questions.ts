import { byPosition } from '../../src/helpers/positions'
import type { Resource, Row } from '../kit'

/** A question of an observation form, of a competency in a leveling questionnaire, or of an activity in a course. */
export interface Question extends Row {
  rubricId?: number
  levelingModId?: number
  courseCardId?: number
  kind:
    'ab_columns' | 'checklist' | 'form' | 'multiple_choice' | 'open_question' | 'placement' | 'true_or_false'
  title?: string | null
  text: string
  explanation?: string
  position: number
}

export interface Choice extends Row {
  questionId: number
  text: string
  explanation?: string
  position: number
  /** What picking it scores. */
  percent?: number
  /** The later question that follows it in place of the next one. */
  questionOverrideId?: number | null
  /** What is expected of a statement, or of an item of a checklist in a course. */
  trueOrFalse?: boolean | null
  explanationWrongAnswer?: string
  /** An item to be matched, or a criterion of a form; the others are its themes. */
  bColumn?: boolean | null
  /** The theme that an item belongs to. */
  aColumnId?: number | null
}

/** Rows stand in this order wherever they are listed. */
export { byPosition }

export const nextPosition = (rows: readonly { position: number }[]) =>
  Math.max(0, ...rows.map(({ position }) => position)) + 1

export const questions: Resource<Question> = {
  attributes: ['title', 'text', 'explanation', 'kind', 'position'],
  relations: {
    choices: {
      many: 'choices',
      of: ({ id }, { world }) => byPosition(world.choices.where('questionId', id)),
    },
  },
}

export const choices: Resource<Choice> = {
  attributes: [
    'text',
    'explanation',
    'explanationWrongAnswer',
    'percent',
    'questionOverrideId',
    'position',
    'trueOrFalse',
    'bColumn',
    'aColumnId',
  ],
}
