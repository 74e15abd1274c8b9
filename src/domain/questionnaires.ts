import type { Choice, LevelingRule } from './levelings'

/** A question of a stage, as its participant has met it. Its text and its explanation are markup. */
export interface StageQuestion {
  id: number
  text: string
  explanation: string | null
  /** Its answer can't change any more. */
  finished: boolean
  $choices: Pick<Choice, 'id' | 'text' | 'explanation'>[]
  /** Missing as long as there is none. */
  $answer?: StageAnswer
  meta: { previousQuestionId?: number | null; nextQuestionId?: number | null }
}

export interface StageAnswer {
  id: number
  choiceId: number
}

export interface LevelingResult {
  id: number
  /** In percent. */
  score: number
  $levelingFormRule?: Pick<LevelingRule, 'id' | 'name'>
}

/** A competency with what the participant has reached in it. */
export interface ScoredMod {
  id: number
  name: string
  position: number
  score: number
  $questions: { id: number; text: string; position: number; percent: number }[]
  $levelingFormRules: LevelingRule[]
}

/** What is said of a questionnaire, by the type of its stage. */
export const questionnaireTexts = {
  levelings: {
    conclusion: 'Conclua o nivelamento para ver seu desempenho.',
    finish: 'Concluir etapa de nivelamento',
  },
  finalEvaluations: {
    conclusion: 'Conclua a avaliação final para ver seu desempenho.',
    finish: 'Concluir etapa de avaliação final',
  },
}

export type QuestionnaireType = keyof typeof questionnaireTexts

/** The store module that holds it. */
export const moduleOf = (type: string) => (type === 'levelings' ? 'leveling' : 'finalEvaluation')
