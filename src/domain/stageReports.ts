import { toFixed } from '@/helpers/numbers'
import { toCamelCase } from '@/helpers/stringHelpers'
import type { StageType } from './processes'

interface StageReport {
  type: StageType
  /** By it the server names the figures of the stage: "course_report", "course_stage". */
  name: string
  label: string
  /** Of its report, where that has another one. */
  title?: string
  /** Of the report's address; exports are asked for by it, too. */
  segment: string
  /** In the addresses of the mentors report, where mentors have a part in the stage. */
  mentors?: string
}

/** The stages of a cycle, in the order in which reports have them. */
export const stageReports: readonly StageReport[] = [
  { type: 'levelings', name: 'leveling', label: 'Nivelamento', segment: 'placement' },
  { type: 'courseStages', name: 'course', label: 'Cursos', segment: 'courses', mentors: 'courses' },
  {
    type: 'evidences',
    name: 'evidence',
    label: 'Evidência',
    title: 'Evidências',
    segment: 'evidence',
    mentors: 'evidences',
  },
  { type: 'selfReflections', name: 'self_reflection', label: 'Autorreflexão', segment: 'self_reflection' },
  { type: 'feedbacks', name: 'feedback', label: 'Feedback', segment: 'feedback', mentors: 'feedbacks' },
  { type: 'finalProjects', name: 'final_project', label: 'Projeto Final', segment: 'final_project' },
  {
    type: 'finalEvaluations',
    name: 'final_evaluation',
    label: 'Avaliação Final',
    segment: 'final_evaluation',
  },
]

/** What the server tells of the stages of a cycle, in their order. It has no others. */
export const stagesOfReport = <Part>(section: Readonly<Record<string, Part>> = {}) =>
  stageReports.flatMap((stage) => {
    const part = section[`${stage.name}_report`]
    return part ? [{ ...stage, part }] : []
  })

/** The questionnaire of a cycle, at its beginning and at its end. */
export type Questionnaire = 'levelings' | 'finalEvaluations'

/** What mentors say of the participants, and what those say of themselves, on the same form. */
export type Rated = 'feedbacks' | 'selfReflections'

/** Reports set a stage and its other one side by side. `module` has the figures of each. */
export const comparedStages = {
  levelings: {
    other: 'finalEvaluations',
    module: 'reports/processes/placement',
    name: 'nivelamento',
    article: 'o',
    total: 'Total de nivelamentos',
  },
  finalEvaluations: {
    other: 'levelings',
    module: 'reports/processes/finalEvaluation',
    name: 'avaliação final',
    article: 'a',
    total: 'Total de Avaliações finais',
  },
  feedbacks: {
    other: 'selfReflections',
    module: 'reports/processes/feedback',
    name: 'feedback',
    article: 'o',
    total: 'Total de feedbacks',
  },
  selfReflections: {
    other: 'feedbacks',
    module: 'reports/processes/selfReflection',
    name: 'autorreflexão',
    article: 'a',
    total: 'Total de autorreflexões',
  },
} as const

export type ComparedStage = keyof typeof comparedStages

/** Of a share from 0 to 1. Where nothing was rated there is none, or 0. */
export const writeShare = (share?: number | null) => (share ? `${toFixed(share * 100, 1)}%` : '-')

export const failureOf = (type: ComparedStage) =>
  `Não foi possível carregar os dados d${comparedStages[type].article} ${comparedStages[type].name}.`

/** One time that somebody went through a stage. Its id is that of the process. */
export interface ParticipantRow {
  id: number
  name: string
  thumbUrl: string | null
  /** 1 for the first time. */
  recurrency: number
  status: string
}

/** From the list of a report. Some tell the name and the picture under names of their own. */
export function readParticipant<Row extends ParticipantRow>({ meta, ...record }: Record<string, unknown>) {
  const { growthProcessId: id, userName, ...fields } = meta as Record<string, unknown>
  const { name = userName, thumbUrl = record.userThumbUrl } = record
  return { ...record, name, thumbUrl, ...fields, id } as unknown as Row
}

export const statusClasses: Readonly<Record<string, string>> = {
  ANDAMENTO: 'yellow-status',
  FINALIZADO: 'green-status',
  'NÃO INICIOU': 'red-status',
}

/** From the list of all the times of one person. In some reports its names begin with "_". */
export function readRecurrence<Row extends ParticipantRow>(entry: Readonly<Record<string, unknown>>) {
  const fields = Object.fromEntries(
    Object.entries(entry).map(([name, value]) => [toCamelCase(name.replace(/^_/, '')), value]),
  )
  return {
    ...fields,
    id: fields.growthProcessId,
    status: fields.stageStatus ?? fields.status,
  } as unknown as Row
}

interface WorkRecord {
  step?: unknown
  collectingFinishedAt?: unknown
  meta?: Record<string, unknown>
  $user?: unknown
  $growthProcess?: unknown
}

/** From the lists of what people hand in. What only waits for a mentor or manager is finished there. */
export function readWork<Row extends ParticipantRow>(record: WorkRecord) {
  const { step, collectingFinishedAt, meta } = record
  const { name, thumbUrl } = record.$user as ParticipantRow
  const { id, recurrency } = record.$growthProcess as ParticipantRow
  const isOpen = step === 'collecting' || step === 'answering'
  const status = step === 'locked' ? 'NÃO INICIOU' : isOpen ? 'ANDAMENTO' : 'FINALIZADO'
  return { ...meta, collectingFinishedAt, id, name, thumbUrl, recurrency, status } as unknown as Row
}
