import type { CycleRole } from './cycles'
import { isOwnComment, type EvidenceComment, type EvidenceVideo, type Viewer } from './evidenceComments'
import type { StageStep, StageType } from './processes'
import type { Competency, Criterion, LevelDescription, Rubric } from './rubrics'
import { NOT_APPLICABLE, orderLevels, type Level, type Scale } from './scales'

/**
 * The two stages in which somebody is rated on the observation form of a cycle: by their mentor, or by themselves. All
 * else is the same, with the roles turned.
 */
export const ratedStages = {
  feedbacks: {
    /** Whoever learns of it at its end. */
    waiting: 'mentored',
    failure: 'Erro na requisição do feedback',
    redoTitle: 'Refazer Feedback',
    redoText:
      'Ao refazer o feedback todos os dados preenchidos serão perdidos. Tem certeza que deseja refazer?',
  },
  selfReflections: {
    waiting: 'mentor',
    failure: 'Erro na requisição da autorreflexão.',
    redoTitle: 'Refazer Autorreflexão',
    redoText:
      'Ao refazer a autorreflexão todos os dados preenchidos serão perdidos. Tem certeza que deseja refazer?',
  },
} as const satisfies Partial<Record<StageType, { waiting: CycleRole } & Record<string, string>>>

export type RatedStageType = keyof typeof ratedStages

interface RatedStage {
  type: StageType
  attributes: { step: StageStep }
}

/** Sees nothing of what is filled in as long as it isn't finished. */
export const mustWait = ({ type, attributes: { step } }: RatedStage, role?: CycleRole | null) =>
  step !== 'finished' && ratedStages[type as RatedStageType].waiting === role

export const mayRate = (stage: RatedStage, role?: CycleRole | null) =>
  stage.attributes.step === 'rating' && !mustWait(stage, role)

type Id = number | string

export interface Rate {
  criterionId: Id
  /** A level of the scale; nothing as long as the criterion isn't rated. */
  value: number | null
}

/** The chosen level of each rated criterion, by the criterion's id as a text. */
export const chosenLevels = (rates: readonly Rate[]): Map<string, number> =>
  new Map(
    rates.flatMap(({ criterionId, value }) =>
      value === null ? [] : [[String(criterionId), value] as const],
    ),
  )

/** A form without criteria has nothing to rate: ask only once the rates of the stage are there. */
export const isAllRated = (rates: readonly Pick<Rate, 'value'>[]) =>
  rates.every(({ value }) => value !== null)

/** For the mark of a competency. */
export const areRated = (criteria: readonly Pick<Criterion, 'id'>[] = [], chosen: Map<string, number>) =>
  chosen.size > 0 && criteria.every(({ id }) => chosen.has(String(id)))

/** What was reached on average: on the scale, and as a share of its highest level. "Não aplicável" counts for nothing. */
export function rateFigures(rates: readonly Pick<Rate, 'value'>[], levels: readonly Level[]) {
  const values = rates.flatMap(({ value }) => (value && value !== NOT_APPLICABLE ? [value] : []))
  if (!values.length) return { ratesAverage: 0, ratesByLevel: 0 }
  const ratesAverage = values.reduce((sum, value) => sum + value, 0) / values.length
  return { ratesAverage, ratesByLevel: ratesAverage / Math.max(...levels.map(({ value }) => value)) }
}

export interface LevelShare<C> extends Level {
  count: number
  /** Of all criteria, in percent: "33.3". */
  percentage: string
  criteria: C[]
}

/** How the criteria spread over the levels of the scale, in its own order. */
export function distributeRates<C extends Pick<Criterion, 'id'>>(
  levels: readonly Level[],
  criteria: readonly C[],
  chosen: Map<string, number>,
): LevelShare<C>[] {
  return levels.map(({ name, value }) => {
    const those = criteria.filter(({ id }) => chosen.get(String(id)) === value)
    const percentage = ((100 * those.length) / (criteria.length || 1)).toFixed(1)
    return { name, value, count: those.length, percentage, criteria: those }
  })
}

/** The levels of a criterion as they are offered: "Não aplicável" comes first, whatever the direction of the scale. */
const offeredLevels = ({ evaluationScales = [] }: Criterion, scale?: Pick<Scale, 'attributes'> | null) =>
  orderLevels(evaluationScales, Boolean(scale?.attributes.inverted))

export interface Annotation {
  video: EvidenceVideo
  comment: EvidenceComment
}

export interface RatedCriterion {
  id: string
  /** Within its competency: "2.1". */
  number: string
  criterion: Criterion
  /** As they are offered. */
  levels: LevelDescription[]
  /** What was noted of it in the classroom observation. */
  annotations: Annotation[]
}

/** The criteria of a competency, or all of a form without competencies. */
export interface RatedSection {
  competency?: Competency
  criteria: RatedCriterion[]
}

/** An observation form as it is filled in, and read. */
export function sectionsOf(
  {
    byCriteria,
    scale,
    criteria,
    competencies,
  }: Pick<Rubric, 'byCriteria' | 'scale' | 'criteria' | 'competencies'>,
  annotations = new Map<string, Annotation[]>(),
): RatedSection[] {
  const read = (criterion: Criterion, competency?: Competency): RatedCriterion => ({
    id: criterion.id!,
    number: [competency?.number, criterion.number].filter(Boolean).join('.'),
    criterion,
    levels: offeredLevels(criterion, scale as Scale | null),
    annotations: annotations.get(criterion.id!) ?? [],
  })
  if (byCriteria) return [{ criteria: criteria.map((criterion) => read(criterion)) }]
  return competencies.map((competency) => ({
    competency,
    criteria: (competency.criteria ?? []).map((criterion) => read(criterion, competency)),
  }))
}

/**
 * What was noted on the videos of a classroom observation, by the id of the criterion that it speaks of. Mentors rate by
 * their own notes, as participants do; of the other's result each reads the other's notes. Private ones stay private.
 */
export function annotationsByCriterion(
  videos: readonly EvidenceVideo[],
  stageType: RatedStageType,
  viewer: Viewer,
): Map<string, Annotation[]> {
  const seesOwn = (viewer.role === 'mentor') === (stageType === 'feedbacks')
  const found = new Map<string, Annotation[]>()
  for (const video of videos) {
    for (const comment of video.comments) {
      const isOwn = isOwnComment(comment, viewer)
      if (isOwn !== seesOwn || (!isOwn && comment.attributes.kind === 'private')) continue
      for (const { id } of comment.criteria) {
        const annotation = { video, comment }
        const others = found.get(id)
        if (others) others.push(annotation)
        else found.set(id, [annotation])
      }
    }
  }
  return found
}

export const describeScale = ({ attributes: { name, levels } }: Pick<Scale, 'attributes'>, unit = 'níveis') =>
  `A escala utilizada para este formulário de observação (${name}) possui ${levels.length} ${unit}. Para visualizar as rubricas associadas em cada, passe o mouse sobre o nível.`
