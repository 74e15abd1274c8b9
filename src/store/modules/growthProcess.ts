import { markRaw } from 'vue'
import type { CycleAttributes, CycleMeta, Stage } from '@/domain/cycles'
import type { GrowthStage, ProcessAttributes, ProcessMeta } from '@/domain/processes'
import { sameId } from '@/helpers/ids'
import { path } from '@/helpers/path'
import { toCamelCase } from '@/helpers/stringHelpers'
import { apiClient } from '@/services/clients'
import { inTime } from '@/services/failures'
import type { ApiDocument, ApiIdentifier, ApiResource, HttpResult, Query } from '@/services/http'
import { normalizeDocument, type NormalizedIndex, type NormalizedRecord } from '@/services/jsonApi'
import { ask } from '../send'
import type { RootContext, RootGetters } from '../typing'

type Id = number | string

export type UserRecord = NormalizedRecord<{
  name: string
  email?: string
  thumbUrl: string | null
  status?: string
}>

interface ProcessCycle {
  id?: string
  attributes?: CycleAttributes
  relationships?: NormalizedRecord['relationships']
  meta: CycleMeta
}

export interface GrowthProcess {
  /** Missing as long as none is open. */
  id?: string
  type?: string
  attributes: Partial<ProcessAttributes>
  relationships?: NormalizedRecord['relationships']
  meta: ProcessMeta & Record<string, unknown>
  /** Whose it is. */
  mentored?: UserRecord | null
  mentor?: UserRecord | null
  /** In their order. In lists they can be bare references. */
  stages?: GrowthStage[]
  cycle?: ProcessCycle | null
  /** The observation form of its cycle. */
  rubricId?: string
}

type CycleStageRecord = NormalizedRecord<Omit<Stage, 'id'>>

interface State {
  growthProcesses: GrowthProcess[]
  growthProcess: GrowthProcess
  growthStages: GrowthStage[]
  cycleStages: CycleStageRecord[]
  totalGrowthProcess: number
  /** Changes when another one is asked for, or the open one is left: earlier answers come too late. */
  opening: number
  /** How often something was refused that was to be changed in the open one: it isn't what its page shows. */
  refusals: number
}

const createEmpty = (): GrowthProcess => ({ attributes: {}, meta: {}, cycle: { meta: {} } })

/** Lists and index maps are taken alike. */
const valuesOf = <T>(records?: Record<string, T> | T[] | null): T[] => Object.values(records ?? {})

const linksOf = ({ relationships }: Pick<GrowthProcess, 'relationships'>, name: string): ApiIdentifier[] =>
  [relationships?.[name]?.data ?? []].flat()

const find = (index: NormalizedIndex, { id, type }: ApiIdentifier) => index[type]?.[id]

const related = (index: NormalizedIndex, process: GrowthProcess, name: string) =>
  linksOf(process, name)
    .map((link) => find(index, link))
    .find(Boolean)

/** A process as an answer tells it, over what was known of the same one. */
function read(index: NormalizedIndex, id: Id, known: GrowthProcess): GrowthProcess {
  const process = index.growthProcesses![id] as unknown as GrowthProcess
  const kept = sameId(known.id, process.id) ? known : {}
  const [rubricId] = Object.keys(index.rubrics ?? {})
  return {
    ...kept,
    ...process,
    ...(rubricId && { rubricId }),
    mentored: valuesOf(index.users)[0] as unknown as UserRecord,
    cycle: related(index, process, 'cycle') as unknown as ProcessCycle,
    stages: linksOf(process, 'stages')
      .map((link) => find(index, link) as unknown as GrowthStage)
      .sort((one, other) => one.attributes.stageNumber - other.attributes.stageNumber),
  }
}

const mutations = {
  clearGrowthProcesses: (state: State) => void (state.growthProcesses = []),
  setGrowthProcesses: (state: State, processes?: GrowthProcess[] | null) =>
    void (state.growthProcesses = processes ?? []),
  setGrowthProcess(
    state: State,
    { normalizedData, growthProcessId }: { normalizedData: NormalizedIndex; growthProcessId: Id },
  ) {
    state.growthProcess = read(normalizedData, growthProcessId, state.growthProcess)
    state.growthStages = state.growthProcess.stages!
  },
  setGrowthProcessDirectly: (state: State, process?: GrowthProcess | null) =>
    void (state.growthProcess = process ?? createEmpty()),
  noteRefusal: (state: State) => void state.refusals++,
  beginOpening: (state: State) => void state.opening++,
  resetGrowthProcess: (state: State) =>
    void Object.assign(state, {
      growthProcess: createEmpty(),
      growthStages: [],
      cycleStages: [],
      opening: state.opening + 1,
    }),
  setGrowthStages: (state: State, stages?: Record<string, GrowthStage> | GrowthStage[] | null) =>
    void (state.growthStages = valuesOf(stages)),
  setCycleStages: (state: State, stages?: Record<string, CycleStageRecord> | CycleStageRecord[] | null) =>
    void (state.cycleStages = valuesOf(stages).filter(({ attributes }) => attributes.active !== false)),
  setTotalGrowthProcess: (state: State, total: number) => void (state.totalGrowthProcess = total),
}

const withAll = '?include=stages,cycle.rubric,cycle.stages,mentored'

type Context = RootContext<State>

function show(
  { commit, dispatch }: Context,
  growthProcessId: Id,
  { data }: HttpResult & { data: ApiDocument },
) {
  const normalizedData = normalizeDocument(data)
  commit('setGrowthProcess', { normalizedData, growthProcessId })
  commit('setCycleStages', normalizedData.cycleStages as unknown as Record<string, CycleStageRecord>)
  void dispatch('offlineCycles/follow')
}

/** The process that was asked for last is the open one. */
async function open(context: Context, id: Id, request: Promise<HttpResult>) {
  const { state, commit } = context
  commit('beginOpening')
  const { opening } = state
  const result = await ask(request)
  if (state.opening === opening) show(context, id, result)
  return result
}

/** Lists change processes, too, and open none. */
async function change(context: Context, id: Id, request: Promise<HttpResult>) {
  const result = await ask(request)
  if (sameId(context.state.growthProcess.id, id)) show(context, id, result)
  return result
}

/** People are named to those who have a part in the process. */
function readEntry(
  { id }: ApiResource,
  index: NormalizedIndex,
  { isAdmin, isEditor }: RootGetters,
): GrowthProcess {
  const process = index.growthProcesses![id] as unknown as GrowthProcess
  const knowsPeople = Boolean(process.meta.userRole) || isAdmin || isEditor
  const hasMentor = linksOf(process, 'mentor').length > 0
  const person = (name: string) => (related(index, process, name) as unknown as UserRecord) ?? null
  // There can be thousands: they are replaced, and never changed.
  return markRaw({
    ...process,
    mentored: knowsPeople || !hasMentor ? person('mentored') : null,
    mentor: knowsPeople && hasMentor ? person('mentor') : null,
    stages: linksOf(process, 'stages').map((link) => (find(index, link) ?? link) as unknown as GrowthStage),
    cycle: (related(index, process, 'cycle') as unknown as ProcessCycle) ?? null,
  })
}

/** The ways through cycles: a list of them, and the one that is open, with its stages. */
export default {
  belongsTo: 'institution' as const,

  state: (): State => ({
    growthProcesses: [],
    growthProcess: createEmpty(),
    growthStages: [],
    cycleStages: [],
    totalGrowthProcess: 0,
    opening: 0,
    refusals: 0,
  }),

  getters: {
    getGrowthProcesses: (state: State) => state.growthProcesses,
    getGrowthProcess: (state: State) => state.growthProcess,
    getGrowthStages: (state: State) => state.growthStages,
    getCycleStages: (state: State) => state.cycleStages,
    getProcessRefusals: (state: State) => state.refusals,
    getTotalGrowthProcess: (state: State) => state.totalGrowthProcess,
  },

  mutations,

  actions: {
    async requestGrowthProcesses(
      { state, commit, getters }: Context,
      params: Query & { pushToList?: boolean } = {},
    ): Promise<HttpResult & { records: GrowthProcess[] }> {
      const result = await ask(apiClient.get('processes', params))
      const index = normalizeDocument(result.data)
      const entries = [result.data.data ?? []].flat().map((entry) => readEntry(entry, index, getters))
      commit('setGrowthProcesses', params.pushToList ? [...state.growthProcesses, ...entries] : entries)
      commit('setTotalGrowthProcess', Number(result.data.meta?.total_count ?? 0))
      return { ...result, records: entries }
    },

    requestGrowthProcess: (context: Context, id: Id): Promise<HttpResult> =>
      open(context, id, apiClient.get(path`processes/${id}` + withAll)),

    /** Reads the open one again. What has changed it meanwhile is newer than this answer. */
    async refreshGrowthProcess(context: Context): Promise<void> {
      const { growthProcess } = context.state
      const id = growthProcess.id!
      const result = await ask(apiClient.get(path`processes/${id}` + withAll))
      if (context.state.growthProcess === growthProcess) show(context, id, result)
    },

    async requestStartGrowthProcess(context: Context, id: Id): Promise<HttpResult> {
      const { state, commit } = context
      const result = await open(context, id, apiClient.put(path`processes/${id}/init` + withAll))
      if (sameId(state.growthProcess.id, id)) {
        const replace = (process: GrowthProcess) => (sameId(process.id, id) ? state.growthProcess : process)
        commit('setGrowthProcesses', state.growthProcesses.map(replace))
      }
      return result
    },

    /** Ends the current stage of a process, whichever that is by now. */
    finishStage: (context: Context, id: Id = context.state.growthProcess.id!): Promise<HttpResult> =>
      change(context, id, apiClient.put(path`processes/${id}/finish_stage` + withAll)),

    /**
     * Ends this very stage. It can have been ended on another device, or by a request whose answer was lost: the server is
     * asked only while it stands where it stood.
     */
    async endStage(
      context: Context,
      { processId, stage }: { processId: Id; stage: Pick<GrowthStage, 'type' | 'attributes'> },
    ): Promise<HttpResult> {
      const reading = change(context, processId, apiClient.get(path`processes/${processId}` + withAll))
      // It can end on the phone, and is sent later.
      const isKept = stage.type === 'feedbacks' && context.getters['offlineCycles/holds'](processId)
      const current = await (isKept ? inTime(reading) : reading)
      const isIt = ({ type }: ApiResource) => toCamelCase(type) === stage.type
      const isHere = current.data.included?.find(isIt)?.attributes?.step === stage.attributes.step
      return isHere ? context.dispatch('finishStage', processId) : current
    },

    /** Makes the user the mentor. */
    associateMentor: (
      context: Context,
      { cycleId, processId }: { cycleId: Id; processId: Id },
    ): Promise<HttpResult> =>
      change(
        context,
        processId,
        apiClient.put(path`cycles/${cycleId}/processes/${processId}/relationships/mentor` + withAll),
      ),
  },
}
