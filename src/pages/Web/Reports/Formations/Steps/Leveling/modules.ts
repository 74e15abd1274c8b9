/** The questionnaire of a cycle, at its beginning and at its end. */
export type Questionnaire = 'levelings' | 'finalEvaluations'

/** Where the figures of each are. */
export const modules = {
  levelings: 'reports/processes/placement',
  finalEvaluations: 'reports/processes/finalEvaluation',
} as const

export const otherOf = (type: Questionnaire): Questionnaire =>
  type === 'levelings' ? 'finalEvaluations' : 'levelings'
