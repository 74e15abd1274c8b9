import { byPosition } from '../../src/helpers/positions'
import type { Resource, Row } from '../kit'

/** A question of an observation form, or of a competency in a leveling questionnaire. */
export interface Question extends Row {
  rubricId?: number
  levelingModId?: number
  kind: 'checklist' | 'multiple_choice' | 'placement'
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
}

/** Rows stand in this order wherever they are listed. */
export { byPosition }

export const nextPosition = (rows: readonly { position: number }[]) =>
  Math.max(0, ...rows.map(({ position }) => position)) + 1

export const questions: Resource<Question> = {
  attributes: ['text', 'explanation', 'kind', 'position'],
  relations: {
    choices: {
      many: 'choices',
      of: ({ id }, { world }) => byPosition(world.choices.where('questionId', id)),
    },
  },
}

export const choices: Resource<Choice> = {
  attributes: ['text', 'explanation', 'percent', 'questionOverrideId', 'position'],
}
