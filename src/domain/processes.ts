import { defaultBrazilianDate, diffDaysFromToday, type DateValue } from '@/helpers/dates'
import { toCamelCase } from '@/helpers/stringHelpers'
import type { CycleRole, StageConfiguration, StageKind } from './cycles'

/** Somebody's way through a cycle. */
export type ProcessStatus = 'locked' | 'available' | 'initiated' | 'finished' | 'interrupted' | 'expired'

/** Where a stage stands. `turnOf` tells whose turn it is. */
export type StageStep =
  | 'locked'
  | 'current'
  | 'studying'
  | 'collecting'
  | 'answering'
  | 'rating'
  | 'mentoring'
  | 'evaluating'
  | 'finished'

interface StageInfo {
  kind: StageKind
  title: string
  /** In the list of a phone; locked ones have a lock. */
  icon: string
  /** What it is for: whoever takes part, their mentor, anybody else. */
  descriptions: [mentored: string, mentor: string, others: string]
  /** The step in which it opens. */
  opening: StageStep
}

const reflection = 'Visualize a reflexão do professor sobre a sua experiência em sala de aula.'
const observation = 'Analise a experiência do professor utilizando a ficha de observação.'

export const stageTypes = {
  levelings: {
    kind: 'Leveling',
    title: 'Nivelamento',
    icon: 'record_voice_over',
    descriptions: [
      'Responda o questionário e receba conteúdos para o seu nível.',
      'Veja o desempenho do professor.',
      'Veja o desempenho do professor.',
    ],
    opening: 'current',
  },
  courseStages: {
    kind: 'CourseStage',
    title: 'Cursos',
    icon: 'school',
    descriptions: [
      'Realize os cursos desse processo.',
      'Acompanhe e avalie os cursos de seus mentorados.',
      'Acompanhe a execução e avaliação da etapa de cursos.',
    ],
    opening: 'studying',
  },
  evidences: {
    kind: 'Evidence',
    title: 'Observação de sala de aula',
    icon: 'video_call',
    descriptions: [
      'Grave e compartilhe vídeos de sua experiência em sala de aula.',
      'Veja como é a experiência da sala de aula de seus mentorados.',
      'Acompanhe as observações e comentários dos participantes.',
    ],
    opening: 'collecting',
  },
  selfReflections: {
    kind: 'SelfReflection',
    title: 'Autorreflexão',
    icon: 'tag_faces',
    descriptions: ['Reflita sobre a sua experiência em sala de aula.', reflection, reflection],
    opening: 'rating',
  },
  feedbacks: {
    kind: 'Feedback',
    title: 'Feedback',
    icon: 'record_voice_over',
    descriptions: [
      'Assim que o feedback estiver disponível você poderá visualizar esta etapa.',
      observation,
      observation,
    ],
    opening: 'rating',
  },
  finalEvaluations: {
    kind: 'FinalEvaluation',
    title: 'Avaliação Final',
    icon: 'assignment_turned_in',
    descriptions: [
      'Realize sua avaliação final para verificar seu progresso.',
      'Veja o progresso de seu mentorado através da avaliação final.',
      'Acompanhe a etapa de avaliação final.',
    ],
    opening: 'current',
  },
  finalProjects: {
    kind: 'FinalProject',
    title: 'Projeto Final',
    icon: 'description',
    descriptions: [
      'Realize o projeto final desse processo.',
      'Avalie o projeto final de seu mentorado.',
      'Acompanhe o projeto final desse processo.',
    ],
    opening: 'answering',
  },
} as const satisfies Record<string, StageInfo>

export type StageType = keyof typeof stageTypes

export const isStageType = (type: string): type is StageType => Object.hasOwn(stageTypes, type)

export const typeOfKind = (kind: StageKind) =>
  (Object.keys(stageTypes) as StageType[]).find((type) => stageTypes[type].kind === kind)!

interface StageAttributes {
  step: StageStep
  /** Its place in the process, from 1 on. */
  stageNumber: number
  /** Its deadline. */
  finishOn: string | null
  finishedAt: string | null
  /** When the participant has sent the last video of a classroom observation. */
  collectingFinishedAt?: string | null
  /** It waits for the mentor. */
  mentoring?: boolean
  /** As the cycle sets it. */
  configuration: StageConfiguration
}

export interface GrowthStage<Attributes = StageAttributes> {
  id: string
  type: StageType
  attributes: Attributes
  meta?: { currentQuestionId?: number | string | null } & Record<string, unknown>
}

export interface ProcessAttributes {
  name: string
  status: ProcessStatus
  finishOn: string | null
  finishedAt: string | null
  initiatedAt: string | null
  scheduledTo: string | null
  createdAt: string
  updatedAt: string
  /** It waits for its mentor, or for its manager. */
  mentoring?: boolean
  managing?: boolean
  /** The first of its participant in this cycle, the second, ... */
  recurrency?: number
}

export interface ProcessMeta {
  /** What the user is in it: nothing for those who only look on. */
  userRole?: CycleRole | null
  /** The type of the current stage, in snake case. */
  currentStage?: string | null
  /** The same, for lists. */
  mentoredStage?: string | null
  /** In percent. */
  percentualProgress?: number
  /** Its mentor is to give the feedback now. */
  feedbackRating?: boolean
  /** The path of the participant's team. */
  teamPath?: string | null
}

/** What a stage needs of the step that it is in, and of its type. */
type Standing = { type: StageType; attributes: Pick<StageAttributes, 'step'> }

/** Who has to do something before it goes on. */
export function turnOf({ type, attributes: { step } }: Standing): CycleRole | null {
  switch (step) {
    case 'locked':
    case 'finished':
      return null
    case 'mentoring':
      return 'mentor'
    case 'evaluating':
      return 'manager'
    case 'rating':
      return type === 'feedbacks' ? 'mentor' : 'mentored'
    default:
      return 'mentored'
  }
}

export const isLocked = ({ attributes }: Standing) => attributes.step === 'locked'

const donePart: StageStep[] = ['mentoring', 'evaluating']

const stops: Partial<Record<ProcessStatus, string>> = {
  interrupted: 'Este processo foi interrompido.',
  expired: 'Este processo expirou.',
}

/** Why nobody goes on with a process that was never finished; empty for all others. It can only be looked at. */
export const stopText = (status?: ProcessStatus): string => (status && stops[status]) ?? ''

/** Why the next stage can't begin: the participant's mentor has the one before. */
export function waitText(stages: readonly GrowthStage[], type: string, isMentored: boolean): string {
  if (visibleStages(stages, isMentored).find(isLocked)?.type !== type) return ''
  return isMentored && stages.some(isWaitingMentor) ? 'Aguarde seu mentor avaliar a etapa anterior.' : ''
}

/** For participants it is, once their part is done. */
export const isStageFinished = ({ attributes: { step } }: Standing, isMentored: boolean) =>
  step === 'finished' || (isMentored && donePart.includes(step))

const ratedStages: StageType[] = ['selfReflections', 'feedbacks']

/** Whoever's turn it is can end a stage while the process runs; what is rated, only while it is the current one. */
export function mayEndStage(
  { attributes, meta }: { attributes: { status?: ProcessStatus }; meta: ProcessMeta },
  stage: Standing,
): boolean {
  const { userRole, currentStage } = meta
  const isTurn = Boolean(userRole) && turnOf(stage) === userRole
  const isCurrent = !ratedStages.includes(stage.type) || toCamelCase(currentStage ?? '') === stage.type
  return attributes.status === 'initiated' && isTurn && isCurrent
}

/** When it was, for whoever looks at it; empty until then. */
export function finishedAtOf({ attributes }: GrowthStage, isMentored: boolean): string {
  const { step, finishedAt, collectingFinishedAt } = attributes
  if (step === 'finished') return finishedAt ?? ''
  return (isMentored && donePart.includes(step) && (collectingFinishedAt ?? finishedAt)) || ''
}

/** The mentor has something to do. */
export const isWaitingMentor = (stage: Standing) => turnOf(stage) === 'mentor'

export const isHidden = ({ attributes }: GrowthStage, isMentored: boolean) =>
  isMentored && attributes.configuration?.hideFromMentored === true

/** Those that the viewer may know of. */
export const visibleStages = (stages: readonly GrowthStage[], isMentored: boolean) =>
  stages.filter((stage) => !isHidden(stage, isMentored))

const after = (stages: readonly GrowthStage[], type: string, isMentored: boolean) => {
  const index = stages.findIndex((stage) => stage.type === type)
  return index < 0 ? [] : visibleStages(stages.slice(index + 1), isMentored)
}

/** The next one that can be opened. */
export const nextOpenStage = (stages: readonly GrowthStage[], type: string, isMentored: boolean) =>
  after(stages, type, isMentored).find((stage) => !isLocked(stage))

/** Where somebody goes on who has finished one; nowhere after the last. What waits for somebody else is passed over. */
export function stageAfterFinish(
  stages: readonly GrowthStage[],
  type: string,
  role: CycleRole | null,
): GrowthStage | undefined {
  const [next, afterNext] = after(stages, type, role === 'mentored')
  const foreign = role === 'mentor' ? 'selfReflections' : role === 'mentored' ? 'feedbacks' : undefined
  return next && next.type === foreign && isLocked(next) ? afterNext : next
}

/**
 * The type of the stage that a process opens with: the one that was asked for, else the current one, and the first one
 * where there is none. What is hidden from participants gives way to the last open stage before it.
 */
export function stageToShow(
  { status, currentStage }: { status?: ProcessStatus; currentStage?: string | null },
  stages: readonly GrowthStage[],
  isMentored: boolean,
  asked?: string,
): string {
  const current = status === 'finished' || !currentStage ? stages[0]?.type : toCamelCase(currentStage)
  const type = (asked === 'course' ? 'courseStages' : asked) || current || ''
  const index = stages.findIndex((stage) => stage.type === type)
  if (index < 0 || !isHidden(stages[index], isMentored)) return type
  const open = visibleStages(stages, isMentored).filter((stage) => !isLocked(stage))
  return (open.filter((stage) => stages.indexOf(stage) < index).at(-1) ?? open[0])?.type ?? ''
}

/** Its page on phones, below that of the process. Whoever looks at somebody's courses has another one for them. */
export const phonePageOf = (type: StageType, isMentored: boolean) =>
  type === 'courseStages' && !isMentored ? 'courses-evaluation' : type

/** The name of a stage in the list of a process. Who has a part in the observations reads of several. */
export function stageTitle(type: string, role?: CycleRole | null): string {
  if (type === 'evidences' && (role === 'mentored' || role === 'mentor')) {
    return 'Observações de sala de aula'
  }
  return isStageType(type) ? stageTypes[type].title : ''
}

export function stageDescription(type: string, role?: CycleRole | null): string {
  if (!isStageType(type)) return ''
  const [mentored, mentor, others] = stageTypes[type].descriptions
  return role === 'mentored' ? mentored : role === 'mentor' ? mentor : others
}

function writeDays(days: number): string {
  return `${Math.abs(days)} ${Math.abs(days) === 1 ? 'dia' : 'dias'}`
}

function writeEnd(days: number): string {
  if (days === 0) return 'encerra hoje'
  return `${days > 0 ? 'encerrará em' : 'encerrou há'} ${writeDays(days)}`
}

/** "Esta etapa encerrará em 10 dias" */
export function stageEndText(finishOn: DateValue): string {
  const days = diffDaysFromToday(finishOn)
  return `Esta etapa ${days === -1 ? 'encerrou ontem' : writeEnd(days)}`
}

/** The stage of courses has words of its own: "Esta etapa encerra em 5 dias" */
export function courseEndText(finishOn: DateValue): string {
  const days = diffDaysFromToday(finishOn)
  return days > 0 ? `Esta etapa encerra em ${days} dias` : stageEndText(finishOn)
}

/** "Ciclo encerra hoje" */
export function cycleEndText(status: ProcessStatus | undefined, finishOn: DateValue): string {
  if (status === 'finished' || stopText(status)) return `Ciclo ${listedState({ status }).text.toLowerCase()}`
  return `Ciclo ${writeEnd(diffDaysFromToday(finishOn))}`
}

/** "Encerrou há 3 dias". Nothing without a deadline. */
export function shortEndText(finishOn: DateValue, countDays = diffDaysFromToday): string {
  const text = finishOn ? writeEnd(countDays(finishOn)) : ''
  return text && text[0].toUpperCase() + text.slice(1)
}

/** Greets whoever begins a process. */
export function welcomeText(name: string, product: string, finishOn: DateValue): string {
  const days = diffDaysFromToday(finishOn)
  const greeting = `Olá ${name}, está tudo pronto para você começar o ciclo de formação através do ${product}.`
  if (days <= 0) return greeting
  return `${greeting} Fique atento às datas de cada atividade, este ciclo tem a duração de ${writeDays(days)}. Caso você ultrapasse esta data o ciclo será encerrado automaticamente e não poderá ser continuado.`
}

// Lists

/** What participants can do with a process of their own. */
export function ownActionText(status?: ProcessStatus): string {
  if (status === 'locked' || status === 'available') return 'Iniciar'
  return status === 'initiated' ? 'Continuar' : 'Ver resultado'
}

const listedStages: Record<string, string> = {
  levelings: 'Nivelamento',
  course_stages: 'Cursos',
  evidences: 'Obs. de Sala',
  self_reflections: 'Autorreflexão',
  feedbacks: 'Feedback',
  final_projects: 'Projeto Final',
  final_evaluations: 'Avaliação Final',
}

/** In a table: the stage that the participant is in. */
export function listedStage(mentoredStage?: string | null, initiatedAt?: string | null): string {
  if (mentoredStage) return listedStages[mentoredStage] ?? ''
  return initiatedAt ? 'Finalizado' : '-'
}

type Listed = Partial<Pick<ProcessAttributes, 'status' | 'mentoring' | 'managing'>>

interface ListedState {
  text: string
  /** The look of it. */
  classes: string
}

/** In a table: how a process stands, and the look of that. */
export function listedState({ status, mentoring, managing }: Listed): ListedState {
  if (status === 'finished') return { text: 'Finalizado', classes: 'green-status' }
  if (status === 'expired') return { text: 'Expirado', classes: 'grey-status' }
  if (status === 'interrupted') return { text: 'Interrompido', classes: 'grey-status' }
  if (mentoring) return { text: 'Aguardando mentor', classes: 'red-status' }
  if (managing) return { text: 'Aguardando gestor', classes: 'red-status' }
  if (status === 'available') return { text: 'Não iniciou', classes: 'grey-status' }
  return { text: 'Em andamento', classes: 'yellow-status' }
}

interface ListedProcess {
  stages?: readonly { type: string }[]
  meta: ProcessMeta
}

/** In a cycle that is free to join, by the participant's own processes there. Nobody begins what is feedback alone. */
export const mayBeginAnother = ([first]: readonly ListedProcess[]) =>
  first !== undefined && !(first.stages?.length === 1 && first.stages[0].type === 'feedbacks')

/** Its mentor can give the feedback now, thus also without a connection. */
const offersFeedback = ({ stages = [], meta }: ListedProcess, role?: CycleRole | null) =>
  role === 'mentor' &&
  (stages[0]?.type === 'feedbacks' ||
    Boolean(meta.feedbackRating && stages.some(({ type }) => type === 'feedbacks')))

/** Whom nobody has taken yet can be taken only where mentors choose for themselves. */
export const mayTakeAlong = (
  process: ListedProcess & { relationships?: Record<string, { data?: unknown }> },
  cycle: { attributes?: { freeToJoin?: boolean }; meta?: { userRole?: CycleRole | null } },
) =>
  offersFeedback(process, process.meta.userRole ?? cycle.meta?.userRole) &&
  (cycle.attributes?.freeToJoin === true || Boolean(process.relationships?.mentor?.data))

/** Its deadlines run from then on: whoever only looks on doesn't begin it. */
export const mayBegin = (process?: { attributes: { status?: ProcessStatus }; meta: ProcessMeta }) =>
  process?.attributes.status === 'available' &&
  (process.meta.userRole === 'mentored' || process.meta.userRole === 'mentor')

/** "1 de 3 etapas concluídas"; before the beginning only how many there are. */
export function stageCountText(status: ProcessStatus | undefined, total: number, done: number): string {
  const s = total > 1 ? 's' : ''
  return status === 'locked' || status === 'available'
    ? `${total} etapa${s}`
    : `${done} de ${total} etapa${s} concluída${s}`
}

interface Scheduled {
  attributes: { scheduledTo?: string | null }
}

const startOf = ({ attributes }: Scheduled) => new Date(attributes.scheduledTo ?? 0).getTime()

/** The earliest first. */
export const byStart = (one: Scheduled, other: Scheduled) => startOf(one) - startOf(other)

/** Follows what is said of a process that is still closed. */
export const startText = ({ attributes: { scheduledTo } }: Scheduled): string =>
  scheduledTo ? ` Este estará disponível a partir de ${defaultBrazilianDate(scheduledTo)}.` : ''

interface StagedProcess {
  attributes: Pick<Listed, 'status'>
  stages?: readonly { attributes?: { mentoring?: boolean } }[]
}

/** The same in the older tables, which go by the stages. */
export function olderState({ attributes: { status }, stages = [] }: StagedProcess): ListedState {
  if (status === 'finished') return { text: 'Finalizado', classes: 'green-status' }
  if (status === 'available') return { text: 'Não iniciado', classes: 'grey-status' }
  return stages.some(({ attributes }) => attributes?.mentoring)
    ? { text: 'Aguardando mentor', classes: 'red-status' }
    : { text: 'Em andamento', classes: 'yellow-status' }
}

interface Counted<Person> {
  attributes: { status?: ProcessStatus }
  meta: Pick<ProcessMeta, 'percentualProgress'>
  mentor?: Person | null
}

/** What a list of processes tells of them all. Each mentor is there once, with how many mentorings they have finished. */
export function summarize<Person extends { id: string }>(processes: readonly Counted<Person>[]) {
  const counts: Partial<Record<ProcessStatus, number>> = {}
  const mentors = new Map<string, { id: string; person: Person; finished: number }>()
  let sum = 0
  for (const { attributes, meta, mentor } of processes) {
    const { status } = attributes
    if (status) counts[status] = (counts[status] ?? 0) + 1
    sum += meta.percentualProgress ?? 0
    if (!mentor) continue
    const entry = mentors.get(mentor.id) ?? { id: mentor.id, person: mentor, finished: 0 }
    if (status === 'finished') entry.finished++
    mentors.set(mentor.id, entry)
  }
  return { counts, progress: processes.length ? sum / processes.length : 0, mentors: [...mentors.values()] }
}
