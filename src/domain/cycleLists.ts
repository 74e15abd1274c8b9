import type { CycleAttributes, CycleEntry, CycleMeta, CycleRole } from './cycles'

export const cycleStatuses = ['Ativos', 'Inativos'] as const

/** Those of the given statuses with a text in their name. */
export function searchCycles(
  cycles: readonly CycleEntry[],
  text: string,
  statuses: readonly string[],
): CycleEntry[] {
  const wanted = text.toLowerCase()
  return cycles.filter(
    ({ name, initiated }) =>
      statuses.includes(initiated ? 'Ativos' : 'Inativos') && (name ?? '').toLowerCase().includes(wanted),
  )
}

interface WorkKind {
  icon: 'school' | 'videocam' | 'record_voice_over' | 'description'
  /** For one or none, and for several. */
  nouns: [string, string]
  none: string
  text: string
  event:
    | 'openEvaluationByActivity'
    | 'openEvidenceEvaluation'
    | 'openFeedbackEvaluation'
    | 'openFinalProjectEvaluation'
  count(meta: CycleMeta): number | undefined
}

const workKinds: WorkKind[] = [
  {
    icon: 'school',
    nouns: ['atividade', 'atividades'],
    none: 'Nenhuma',
    text: 'aguardando sua avaliação',
    event: 'openEvaluationByActivity',
    count: ({ mentorData }) => mentorData?.totalActivitiesToCorrect,
  },
  {
    icon: 'videocam',
    nouns: ['evidência', 'evidências'],
    none: 'Nenhuma',
    text: 'aguardando sua observação',
    event: 'openEvidenceEvaluation',
    count: ({ mentorData }) => mentorData?.totalEvidences || undefined,
  },
  {
    icon: 'record_voice_over',
    nouns: ['feedback', 'feedbacks'],
    none: 'Nenhum',
    text: 'aguardando sua avaliação',
    event: 'openFeedbackEvaluation',
    count: ({ mentorData }) => mentorData?.totalFeedbacks || undefined,
  },
  {
    icon: 'description',
    nouns: ['projeto final', 'projetos finais'],
    none: 'Nenhum',
    text: 'aguardando sua avaliação',
    event: 'openFinalProjectEvaluation',
    count: ({ managerData }) => managerData?.totalFinalProjects || undefined,
  },
]

/** What waits for the user in a cycle. Activities are told of even where there are none. */
export const pendingWork = (meta: CycleMeta) =>
  workKinds.flatMap(({ icon, nouns, none, text, event, count }) => {
    const total = count(meta)
    if (total === undefined) return []
    return [{ icon, text, event, amount: `${total || none} ${nouns[total > 1 ? 1 : 0]}` }]
  })

export interface ListedCycle {
  attributes: Pick<CycleAttributes, 'freeToJoin' | 'status'>
  relationships?: Record<string, { data?: object | object[] | null }>
  meta?: CycleMeta
}

export const processesOf = ({ relationships }: ListedCycle) =>
  [relationships?.growthProcesses?.data ?? []].flat() as { id: string }[]

/** A participant who can't begin another one has nothing to choose from. */
export function onlyProcessOf(cycle: ListedCycle): string | undefined {
  const processes = processesOf(cycle)
  const isOnly = cycle.meta?.userRole === 'mentored' && !cycle.attributes.freeToJoin && processes.length === 1
  return isOnly ? processes[0].id : undefined
}

/** Participants see a cycle once they have a process in it, or can begin it themselves. */
export const isVisible = (cycle: ListedCycle) =>
  cycle.meta?.userRole !== 'mentored' || cycle.attributes.freeToJoin || processesOf(cycle).length > 0

/** Those in which the user has a role. */
export const cyclesOfRole = <C extends ListedCycle>(cycles: readonly C[], role: CycleRole): C[] =>
  cycles.filter((cycle) => cycle.meta?.userRole === role && isVisible(cycle))

/** Those with processes that run or can be begun, the user's first one included. */
export const currentCycles = <C extends ListedCycle>(cycles: readonly C[]): C[] =>
  cycles.filter((cycle) => {
    const { userRole, available = 0, initiated = 0 } = cycle.meta ?? {}
    const mayBeginFirst = userRole === 'mentored' && !processesOf(cycle).length
    return isVisible(cycle) && (mayBeginFirst || available + initiated > 0)
  })

/**
 * Those with processes that are over, be they finished, interrupted or expired. Only the finished ones are counted by
 * themselves; one that is still locked is told by the state of a participant who has no other.
 */
export const finishedCycles = <C extends ListedCycle>(cycles: readonly C[]): C[] =>
  cycles.filter((cycle) => {
    const { available = 0, initiated = 0, finished = 0, totalCount = 0 } = cycle.meta ?? {}
    const isLocked = cycle.attributes.status === 'locked' && processesOf(cycle).length === 1
    return finished > 0 || (!isLocked && totalCount > available + initiated)
  })

/** What phones say of their lists without a connection. */
export const offlineText = (isOfCopies: boolean) =>
  isOfCopies ? 'Estamos listando apenas os processos baixados' : 'Alguns recursos não estão disponíveis'

/** Through the group itself or one above it. */
export function takesPart(
  { id, attributes }: { id: string; attributes: { ancestry?: string | null } },
  { relationships }: ListedCycle,
): boolean {
  const path = [...(attributes.ancestry ?? '').split('/'), id]
  return ([relationships?.groups?.data ?? []].flat() as { id: string }[]).some((group) =>
    path.includes(group.id),
  )
}
