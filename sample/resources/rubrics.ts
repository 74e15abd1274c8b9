import type { Resource, Row } from '../kit'

/** An observation form. */
export interface Rubric extends Row {
  institutionId: number
  scaleId: number
  name: string
}

export const rubrics: Resource<Rubric> = { attributes: ['name'] }
