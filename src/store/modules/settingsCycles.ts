import {
  createCycle,
  type Cycle,
  type CycleEntry,
  type CycleRole,
  type Stage,
  type StageConfiguration,
} from '@/domain/cycles'
import { draftAttributes, isMadeFrom, type CycleDraft } from '@/domain/cycleWizard'
import { sameId } from '@/helpers/ids'
import { latest } from '@/helpers/latest'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { ErrorForUser } from '@/services/failures'
import { isOutage, type ApiDocument, type ApiResource, type HttpResult, type Query } from '@/services/http'
import { normalizeDocument } from '@/services/jsonApi'
import { ask, send } from '../send'
import { isDeleted } from '../sharedRecords'
import type { RootContext } from '../typing'
import { tellDeletion } from '../sharedEditors'
import type { CycleRecord } from './cycles'

interface State {
  /** The newest comes first. */
  cycles: CycleEntry[]
  /** The one that the wizard makes or changes. */
  cycle: Cycle
  /** Another one each time that it was emptied: answers to what was asked before are no longer wanted. */
  opening: symbol
}

type Context = RootContext<State>
type Id = number | string
type Answer = HttpResult & { data: ApiDocument }

/** What can be changed of a cycle, under the names of the server. One that runs takes `initiated` and `public` alone. */
type CycleChanges = Partial<
  Omit<ReturnType<typeof draftAttributes>, 'stages_attributes'> & {
    stages_attributes: Partial<Omit<Stage, 'configuration'> & { configuration: StageConfiguration }>[]
    initiated: boolean
    public: boolean
  }
>

const open = () => ({ cycle: createCycle(), opening: Symbol() })

const linkedId = ({ relationships }: CycleRecord, name: string) =>
  [relationships?.[name]?.data ?? []].flat()[0]?.id ?? null

const entryOf = ({ id, attributes, meta = {} }: CycleRecord) => ({
  id,
  ...attributes,
  meta,
  teamGroupCount: meta.teamGroupCount ?? 0,
})

const readCycle = (record: CycleRecord, stages: Stage[]): Cycle => ({
  ...record.attributes,
  id: Number(record.id),
  rubricId: linkedId(record, 'rubric'),
  levelingFormId: linkedId(record, 'levelingForm'),
  meta: record.meta ?? {},
  stages,
})

const mutations = {
  setCycles: (state: State, cycles: CycleEntry[]) => void (state.cycles = [...cycles]),
  /** The list may have been read since it was made, and hold it already. */
  addFirstElementArrayCycles: (state: State, cycle: CycleEntry) =>
    void (state.cycles = [{ ...cycle }, ...state.cycles.filter(({ id }) => id !== cycle.id)]),
  updateArrayCycles(state: State, cycle: Partial<CycleEntry> & Pick<CycleEntry, 'id'>) {
    state.cycles = state.cycles.map((one) => (one.id === cycle.id ? { ...one, ...cycle } : one))
  },
  updateArrayCyclesOnDelete: (state: State, removedId: string) =>
    void (state.cycles = state.cycles.filter(({ id }) => id !== removedId)),

  cleanCycleState: (state: State) => void Object.assign(state, open()),
  /** Its stages stay: they come by `pushStages`. */
  setCycle: (state: State, record: CycleRecord) => void (state.cycle = readCycle(record, state.cycle.stages)),
  modifyCycle: (state: State, cycle: Cycle) => void (state.cycle = { ...cycle }),
  setRubricId: ({ cycle }: State, id: string | null) => void (cycle.rubricId = id),
  setLevelingFormId: ({ cycle }: State, id: Id | null) => void (cycle.levelingFormId = id),
  /** A stage as the server has it, laid over the one of the same number. */
  pushStages({ cycle }: State, stage: Stage) {
    if (!(stage.number >= 1)) return
    const isSame = ({ number }: Stage) => number === stage.number
    cycle.stages = [
      ...cycle.stages.filter((other) => !isSame(other)),
      { ...cycle.stages.find(isSame), ...stage },
    ].sort((one, other) => one.number - other.number)
  },
}

const lists = latest()
const reads = latest()

/** How often something was written: a list that was asked for before doesn't know of it. */
let writes = 0

/** Once somebody has begun in a cycle, its stages and what they use stay, also while it is interrupted. */
export function explainBegun(failure: HttpResult): never {
  const isBegun = failure.data?.errors?.some(({ code }) => code === 'begun')
  if (!isBegun) throw failure
  const text =
    'Há participantes que já começaram este processo. Para mudar as etapas ou o que elas usam, crie um novo processo de formação.'
  throw Object.assign(new ErrorForUser(text), { status: failure.status })
}

async function write<Result>(request: Promise<Result>): Promise<Result> {
  const result = await request.catch(explainBegun)
  writes++
  return result
}

/** The cycle of an answer, and the stages that came along. */
function readAnswer({ data }: Answer) {
  const { cycles = {}, cycleStages = {} } = normalizeDocument(data)
  const { id } = data.data as ApiResource
  const stages = Object.values(cycleStages).map((stage) => ({ id: stage!.id, ...stage!.attributes }))
  return { record: cycles[id] as unknown as CycleRecord, stages: stages as unknown as Stage[] }
}

/** Every list that is shown follows. */
function showChanged({ state, commit }: Context, record: CycleRecord) {
  if (!state.cycles.some(({ id }) => id === record.id)) return
  commit('updateArrayCycles', entryOf(record))
  commit('cycles/putCycle', record)
}

function leaveLists(commit: Context['commit'], id: string) {
  commit('updateArrayCyclesOnDelete', id)
  commit('cycles/removeCycle', id)
}

function show({ commit }: Context, { record, stages }: ReturnType<typeof readAnswer>) {
  commit('setCycle', record)
  for (const stage of stages) commit('pushStages', stage)
}

/** Gives a cycle its observation form or its questionnaire; null takes it away. */
async function link(
  { state }: Context,
  place: string,
  data: { type: string; id: Id | null },
  show: () => void,
): Promise<HttpResult> {
  const { opening } = state
  const result = await write(send(apiClient.put(place, { data: data.id === null ? null : data })))
  if (state.opening === opening) show()
  return result
}

/** What was started, interrupted or shared without an answer: the cycle as it is now, if that has come through. */
async function findSwitched({ dispatch }: Context, cycleId: Id, data: CycleChanges) {
  const names = (['initiated', 'public'] as const).filter((name) => data[name] !== undefined)
  if (!names.length) return undefined
  const answer = (await dispatch('requestCycle', { cycleId }).catch(() => undefined)) as Answer | undefined
  const isThere = answer && names.every((name) => readAnswer(answer).record.attributes[name] === data[name])
  return isThere ? answer : undefined
}

/** Cycles for those who make them: the list, and the one in the wizard. */
export default {
  belongsTo: 'institution' as const,

  state: (): State => ({ cycles: [], ...open() }),

  getters: {
    getCycles: (state: State) => state.cycles,
    getCycle: (state: State) => state.cycle,
  },

  mutations,

  actions: {
    /** Fills `cycles/all`, too. */
    async requestCycles({ commit, dispatch }: Context): Promise<HttpResult> {
      const isNewest = lists.begin()
      const before = writes
      const result = await ask(apiClient.get('cycles', { include: 'rubric', sort: '-created_at' }))
      if (!isNewest()) return result
      if (writes !== before) return dispatch('requestCycles')
      const index = normalizeDocument(result.data)
      const { cycles = {}, rubrics = {} } = index
      const read = ({ id }: ApiResource): CycleEntry => {
        const record = cycles[id] as unknown as CycleRecord
        const rubric = rubrics[linkedId(record, 'rubric') ?? '']
        return { ...entryOf(record), rubric: rubric ? { id: rubric.id, ...rubric.attributes } : null }
      }
      commit('setCycles', [result.data.data ?? []].flat().map(read))
      commit('cycles/setNormalizedCycles', index)
      return result
    },

    /** The cycle for the wizard, with its stages. One that a colleague has deleted leaves the lists, and the user hears of it. */
    async requestCycle(
      context: Context,
      { cycleId, params }: { cycleId: Id; params?: Query },
    ): Promise<HttpResult> {
      const { state, commit, dispatch } = context
      const { opening } = state
      const isNewest = reads.begin()
      const before = writes
      const request = ask(apiClient.get(path`cycles/${cycleId}`, { include: 'stages', ...params }))
      const result = await request.catch(async (failure) => {
        const name = state.cycles.find(({ id }) => sameId(id, cycleId))?.name ?? 'Este processo de formação'
        await tellDeletion(context, failure, { list: 'cycles', id: cycleId, name })
        leaveLists(commit, String(cycleId))
        throw { ok: false, problem: 'CANCEL_ERROR' } satisfies HttpResult
      })
      const isWanted = isNewest() && context.state.opening === opening
      if (isWanted && writes !== before) return dispatch('requestCycle', { cycleId, params })
      const answer = readAnswer(result)
      showChanged(context, answer.record)
      if (isWanted) show(context, answer)
      return result
    },

    /** The answer tells the id of the new cycle, and `getCycle` those of its stages. */
    async addCycle(
      context: Context,
      draft: CycleDraft,
    ): Promise<HttpResult & { data: { data: ApiResource } }> {
      const { opening } = context.state
      const data = { attributes: draftAttributes(draft) }
      const result = await write(
        ask(apiClient.post<{ data: ApiResource }>('cycles?include=stages', { data })),
      )
      const answer = readAnswer(result)
      context.commit('addFirstElementArrayCycles', { ...entryOf(answer.record), rubric: null })
      context.commit('cycles/putCycle', answer.record)
      if (context.state.opening === opening) show(context, answer)
      return result
    },

    /**
     * What creations without an answer have made all the same: a cycle of the list that wasn't `known` before them, and
     * holds what one of them sent. It becomes the one in the wizard.
     */
    async findCreatedCycle(
      context: Context,
      { drafts, known }: { drafts: readonly CycleDraft[]; known: readonly string[] },
    ): Promise<Cycle | undefined> {
      const { opening, cycles } = context.state
      for (const { id } of cycles.filter((cycle) => !known.includes(cycle.id))) {
        const answer = readAnswer(await ask(apiClient.get(path`cycles/${id}`, { include: 'stages' })))
        const cycle = readCycle(answer.record, answer.stages)
        if (!drafts.some((draft) => isMadeFrom(draft, cycle))) continue
        if (context.state.opening === opening) show(context, answer)
        return cycle
      }
    },

    async updateCycle(
      context: Context,
      { cycleId, data }: { cycleId: Id; data: CycleChanges },
    ): Promise<HttpResult> {
      const { opening } = context.state
      const request = ask(apiClient.put(path`cycles/${cycleId}`, { data: { attributes: { ...data } } }))
      const result = await write(request).catch(async (failure) => {
        if (isDeleted(failure)) await context.dispatch('requestCycle', { cycleId })
        const switched = isOutage(failure) && (await findSwitched(context, cycleId, data))
        if (!switched) throw failure
        return switched
      })
      const { record } = readAnswer(result)
      showChanged(context, record)
      if (context.state.opening === opening && sameId(context.state.cycle.id, cycleId)) {
        context.commit('setCycle', record)
      }
      return result
    },

    /** Resolves with a refusal, too: `ok` tells whether it is gone. */
    async deleteCycle({ commit }: Context, id: string): Promise<HttpResult> {
      const result = await write(apiClient.delete(path`cycles/${id}`))
      if (result.ok) leaveLists(commit, id)
      return result
    },

    addRubricToCycle: (
      context: Context,
      { cycleId, rubricId }: { cycleId: Id; rubricId: string | null },
    ): Promise<HttpResult> =>
      link(context, path`cycles/${cycleId}/relationships/rubric`, { type: 'rubrics', id: rubricId }, () =>
        context.commit('setRubricId', rubricId),
      ),

    addLevelingFormToCycle: (
      context: Context,
      { cycleId, levelingFormId: id }: { cycleId: Id; levelingFormId: Id | null },
    ): Promise<HttpResult> =>
      link(context, path`cycles/${cycleId}/relationships/leveling_form`, { type: 'leveling_forms', id }, () =>
        context.commit('setLevelingFormId', id),
      ),

    /** Adds groups in one role and takes others out; all others stay. The new counts come with `requestCycle`. */
    addGroupsToCycle(
      _: Context,
      {
        cycleId,
        userRoleInCycle,
        groupIds,
        excludedIds,
      }: { cycleId: Id; userRoleInCycle: CycleRole; groupIds: readonly Id[]; excludedIds: readonly Id[] },
    ): Promise<HttpResult> {
      const place = path`cycles/${cycleId}/${userRoleInCycle}/relationships/groups`
      const data = groupIds.map((id) => ({ type: 'groups', id }))
      return write(send(apiClient.put(place, { data, excluded_ids: excludedIds.join(',') })))
    },
  },
}
