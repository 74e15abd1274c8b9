import { markRaw } from 'vue'
import {
  endsOf,
  feedbackOf,
  findProcess,
  isFinishedHere,
  isPending,
  summaryOf,
  putChanges,
  putEnd,
  putFeedback,
  putProcess,
  waitingChanges,
  withoutProcess,
  type OfflineCycle,
  type OfflineCycleStatus,
  type OfflineFeedback,
} from '@/domain/offlineCycles'
import type { ItemChange } from '@/domain/ratedItems'
import type { Competency, Criterion, Rubric, RubricAnswer } from '@/domain/rubrics'
import { atMost } from '@/helpers/atMost'
import { sameId } from '@/helpers/ids'
import { path } from '@/helpers/path'
import { settings } from '@/platform/settings'
import { storage } from '@/platform/storage'
import { apiClient } from '@/services/clients'
import { ErrorForUser } from '@/services/failures'
import { isOutage, type ApiDocument, type HttpResult } from '@/services/http'
import { normalizeDocument } from '@/services/jsonApi'
import { createRatedState } from '../ratedStage'
import { ask } from '../send'
import type { ModuleContext, RootGetters } from '../typing'
import type { CycleRecord } from './cycles'
import feedback from './feedback'
import growthProcess, { type GrowthProcess, type UserRecord } from './growthProcess'
import rubrics from './rubrics'
import { requestAnswers } from './rubrics/answers'
import { readRubric } from './rubrics/documents'
import { signInAnswers } from './user/session'

type Id = number | string

type Cycle = OfflineCycle<GrowthProcess> & { cycle: CycleRecord }

/** What the phone has of one user in one institution. */
interface Copy {
  owner: string
  statuses: OfflineCycleStatus[]
  records: Record<string, Cycle>
}

interface State {
  /** As it was last written. Until then it is read. */
  copy: Copy | null
}

const userIdOf = ({ getUser }: RootGetters) => getUser.id
const ownerOf = (getters: RootGetters) => `${userIdOf(getters)}/${getters.getCurrentInstitution.id}`
const listKey = (owner: string) => `${settings.STORAGE_KEY_OFFLINE_PROCESS_LIST}/${owner}`
const cycleKey = (getters: RootGetters, cycleId: Id) =>
  `${settings.STORAGE_KEY_OFFLINE_PROCESS_ITEM}/${userIdOf(getters)}/${cycleId}`

const readList = (owner: string) => storage.get<OfflineCycleStatus[]>(listKey(owner)) ?? []

/** Nothing where a download never came to its end. */
function readCycle(getters: RootGetters, cycleId: Id): Cycle | undefined {
  const record = storage.get<Cycle>(cycleKey(getters, cycleId))
  if (!record?.rubric || !record.growthProcesses?.length) return undefined
  const parts = {
    ratesByFeedbackId: {},
    commentsByFeedbackId: {},
    commentByStageId: {},
    answersByProcessId: {},
  }
  return markRaw({ ...parts, ...record })
}

function readCopy(getters: RootGetters): Copy {
  const owner = ownerOf(getters)
  const records: Copy['records'] = {}
  const statuses = readList(owner).filter(({ cycleId, deletedAt }) => {
    const record = deletedAt ? undefined : readCycle(getters, cycleId)
    if (record) records[cycleId] = record
    return record
  })
  return { owner, statuses, records }
}

const getters = {
  copy: (state: State, _: unknown, __: unknown, rootGetters: RootGetters): Copy =>
    state.copy?.owner === ownerOf(rootGetters) ? state.copy : readCopy(rootGetters),
  /** The cycles that the phone has, as lists show them. */
  cycles: (_: State, { copy }: { copy: Copy }): CycleRecord[] =>
    copy.statuses.map(({ cycleId }) => copy.records[cycleId].cycle),
  /** The ids of those with something that waits for the server. */
  pending: (_: State, { copy }: { copy: Copy }): Id[] =>
    copy.statuses.map(({ cycleId }) => cycleId).filter((id) => isPending(copy.records[id])),
  /** The processes of a cycle that the phone has. */
  processesOf:
    (_: State, { copy }: { copy: Copy }) =>
    (cycleId: Id): GrowthProcess[] =>
      copy.records[cycleId]?.growthProcesses ?? [],
  holds:
    (_: State, { copy }: { copy: Copy }) =>
    (processId?: Id): boolean =>
      Object.values(copy.records).some((record) => findProcess(record, processId)),
  waiting: (_: State, { copy }: { copy: Copy }): ItemChange[] =>
    Object.values(copy.records).flatMap(waitingChanges),
}

const mutations = {
  setCopy: (state: State, copy: Copy) => void (state.copy = copy),
}

type Context = ModuleContext<State, typeof getters, typeof mutations>

const cycleOf = ({ getters }: Context, processId?: Id) =>
  Object.values(getters.copy.records).find((record) => findProcess(record, processId))

/**
 * The one place that writes. It begins with what stands in the storage, for other pages of the browser write, too, and tells
 * whether all of it is kept. What `edit` makes nothing of is removed.
 */
function edit(
  { getters, rootGetters, commit }: Context,
  cycleId: Id,
  change: (record: Cycle) => Cycle | undefined,
  marks: Partial<OfflineCycleStatus> = {},
): boolean {
  const { owner, records } = getters.copy
  const key = cycleKey(rootGetters, cycleId)
  const stored = readCycle(rootGetters, cycleId)
  const list = readList(owner)
  const status = list.find((one) => sameId(one.cycleId, cycleId))
  if (!stored || !status) return false

  const next = change(stored)
  if (next && next !== stored && !storage.set(key, next)) return false
  const entries = list.flatMap((one) => {
    if (one !== status) return one.deletedAt ? [] : one
    return next ? { ...one, ...marks, ...summaryOf(next) } : []
  })
  const isListed = JSON.stringify(entries) === JSON.stringify(list) || storage.set(listKey(owner), entries)
  if (!next) storage.remove(key)

  const kept = { ...records }
  if (next) kept[cycleId] = markRaw(next)
  else delete kept[cycleId]
  commit('setCopy', { owner, statuses: entries.filter((one) => one.cycleId in kept), records: kept })
  return isListed
}

/** What stands in the store is changed there, a copy isn't. */
const clone = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T

const cancelled: HttpResult = { ok: false, problem: 'CANCEL_ERROR' }

const gone: HttpResult = { ok: false, problem: 'CLIENT_ERROR', status: 404 }

const withAll = '?include=stages,cycle.rubric,cycle.stages,mentored'

/** Reads a process as the store would, and shows it nowhere. */
function readProcess(id: Id, { data }: HttpResult & { data: ApiDocument }): GrowthProcess {
  const state = growthProcess.state()
  growthProcess.mutations.setGrowthProcess(state, {
    normalizedData: normalizeDocument(data),
    growthProcessId: id,
  })
  return state.growthProcess
}

const requestProcess = async (id: Id) =>
  readProcess(id, await ask(apiClient.get(path`processes/${id}` + withAll)))

/** What the server tells of a feedback. */
export type FeedbackParts = readonly [
  rates: ApiDocument,
  comments: ApiDocument,
  comment: ApiDocument,
  answers: RubricAnswer[],
]

function readFeedback([rates, comments, comment, answers]: FeedbackParts): OfflineFeedback {
  const state = createRatedState()
  feedback.mutations.setFeedbackComments(state, [comments.data ?? []].flat())
  feedback.mutations.updateStageFeedbackComment(state, comment)
  return {
    rates: [rates.data ?? []].flat() as unknown as OfflineFeedback['rates'],
    comments: state.comments,
    comment: state.stageComment,
    answers,
  }
}

async function requestFeedback(processId: Id, stageId: Id): Promise<OfflineFeedback> {
  const read = async (part: string) =>
    (await ask(apiClient.get<ApiDocument>(path`feedbacks/${stageId}/` + part))).data
  const parts = [read('rates'), read('comments'), read('comment'), requestAnswers(processId)] as const
  return readFeedback(await Promise.all(parts))
}

async function requestForm(id: Id) {
  const state = rubrics.state()
  const include =
    'competencies.criteria.evaluation_scales,criteria.evaluation_scales,scale,checklists,checklists.choices,selection_lists,selection_lists.choices'
  const { data } = await ask(apiClient.get(path`rubrics/${id}`, { include }))
  const index = normalizeDocument(data)
  rubrics.mutations.setRubric(state, readRubric(index, id))
  rubrics.mutations.setCompetencies(state, index)
  rubrics.mutations.setCriteria(state, index)
  return state.rubric
}

/** Makes sure that the user can give this feedback, and reads all that it takes. Once it is over there is none to give. */
async function gather(id: Id, cycle: CycleRecord, mentor: UserRecord) {
  let process = await requestProcess(id)
  const change = async (request: Promise<HttpResult>) => (process = readProcess(id, await ask(request)))
  if (cycle.attributes.freeToJoin && !process.relationships?.mentor?.data) {
    const place = path`cycles/${cycle.id}/processes/${id}/relationships/mentor`
    await change(apiClient.put(place + withAll))
  }
  if (process.stages?.[0]?.type === 'feedbacks' && process.attributes.status === 'available') {
    await change(apiClient.put(path`processes/${id}/init` + withAll))
  }
  const stage = feedbackOf(process)
  if (process.attributes.status !== 'initiated' || stage?.attributes.step === 'finished') throw gone
  process = { ...process, mentor }
  return { process, there: stage && (await requestFeedback(id, stage.id)) }
}

/**
 * Sends the ends of feedbacks, each once nothing else of its process waits. The server is asked only while the stage is
 * open there: its answer can have been lost. What it refuses is open again. Rejects as long as anything isn't sent.
 */
async function sendEnds(context: Context): Promise<void> {
  const owner = ownerOf(context.rootGetters)
  const isStill = () => ownerOf(context.rootGetters) === owner
  let failed: unknown
  for (const [cycleId, record] of Object.entries(context.getters.copy.records)) {
    for (const { growthProcessId: id } of endsOf(record)) {
      if (context.getters.waiting.some(({ stage }) => sameId(stage.processId, id))) continue
      const isOpen = () => sameId(context.rootGetters.getGrowthProcess.id, id)
      try {
        const process = await requestProcess(id)
        if (!isStill()) return
        if (feedbackOf(process)?.attributes.step === 'rating') {
          await ask(apiClient.put(path`processes/${id}/finish_stage` + withAll))
        }
        if (!isStill()) return
        edit(context, cycleId, (stored) => withoutProcess(stored, id))
      } catch (failure) {
        if (!isStill()) return
        failed ??= failure
        if (isOutage(Object(failure))) continue
        edit(context, cycleId, (stored) => putEnd(stored, id, false))
      }
      if (isOpen()) context.dispatch('refreshGrowthProcess', undefined, { root: true }).catch(() => {})
    }
  }
  if (failed) throw failed
}

/** Two at once would end two stages. */
const oneByOne = atMost(1)

/** The processes that a mentor has taken along, with the feedbacks that are given in them without a connection. */
export default {
  namespaced: true as const,
  belongsTo: 'institution' as const,
  state: (): State => ({ copy: null }),
  getters,
  mutations,
  actions: {
    /** Other pages of the browser write, too. */
    read: ({ rootGetters, commit }: Context): void => commit('setCopy', readCopy(rootGetters)),

    /**
     * Takes processes along in place of those that the phone had of the cycle. Until all of it is there, the former copy
     * stays. Those that are over, gone or somebody else's by now stay out: it resolves with how many.
     */
    async download(
      context: Context,
      { cycle, processIds }: { cycle: CycleRecord; processIds: Id[] },
    ): Promise<number> {
      const { rootGetters, commit, dispatch } = context
      const owner = ownerOf(rootGetters)
      const downloadStartedAt = new Date().toISOString()
      await dispatch('ratedChanges/settle', undefined, { root: true })
      // What waits here is sent before the server is read. What it doesn't take gives way: the user knows.
      await dispatch('ratedChanges/sendKept', undefined, { root: true }).catch(() => {})
      await dispatch('offlineCycles/sendEnds', undefined, { root: true }).catch(() => {})
      const { id: userId, name, thumbUrl } = rootGetters.getUser
      const attributes = { name: name ?? '', thumbUrl: thumbUrl ?? null }
      const mentor = { id: String(userId), type: 'users', attributes } as UserRecord
      // Each makes four requests at once in the end.
      const inTurn = atMost(2)
      const user = await dispatch('fetchUser', undefined, { root: true })
      let hasFailed = false
      let refusal: unknown
      const take = async (id: Id) => {
        // Nobody is made a mentor, and nothing begun, for a download that is over.
        if (hasFailed || ownerOf(rootGetters) !== owner) throw cancelled
        return gather(id, cycle, mentor).catch((failure) => {
          if (!isOutage(Object(failure))) return void (refusal = failure)
          hasFailed = true
          throw failure
        })
      }
      const answers = await Promise.all(processIds.map((id) => inTurn(() => take(id))))
      const gathered = answers.flatMap((answer) => answer ?? [])
      if (!gathered.length) throw refusal
      const rubricId = gathered.map(({ process }) => process.rubricId).find(Boolean)
      const { competencies, criteria, ...rubric } = await requestForm(rubricId!)
      if (ownerOf(rootGetters) !== owner) throw cancelled

      let record: Cycle = {
        cycle,
        growthProcesses: gathered.map(({ process }) => process),
        ratesByFeedbackId: {},
        commentsByFeedbackId: {},
        commentByStageId: {},
        answersByProcessId: {},
        rubric: { ...rubric, competencies, criteria },
        competencies,
        criteria,
      }
      for (const { process, there } of gathered) if (there) record = putFeedback(record, process.id!, there)

      const key = cycleKey(rootGetters, cycle.id)
      const former = storage.get(key)
      const list = readList(owner)
      const isIt = ({ cycleId }: OfflineCycleStatus) => sameId(cycleId, cycle.id)
      const known = list.find(isIt)
      const entry: OfflineCycleStatus = {
        cycleId: cycle.id,
        status: 'download_finished',
        createdAt: known?.createdAt ?? downloadStartedAt,
        downloadStartedAt,
        downloadFinishedAt: new Date().toISOString(),
        syncStartedAt: null,
        syncFinishedAt: null,
        ...summaryOf(record),
      }
      const entries = known ? list.map((one) => (isIt(one) ? entry : one)) : [...list, entry]
      const isKept = storage.set(key, record) && storage.set(listKey(owner), entries)
      if (!isKept) {
        if (former) storage.set(key, former)
        else storage.remove(key)
        throw new ErrorForUser(
          'O armazenamento do celular está cheio. Selecione menos processos ou exclua os que já baixou.',
        )
      }
      // What waited for the server has given way.
      const before = context.getters.processesOf(cycle.id).map(({ id }) => id!)
      void dispatch('ratedChanges/forgetKept', [...before, ...processIds], { root: true })
      signInAnswers.set(userIdOf(rootGetters)!, user.data as ApiDocument)
      commit('setCopy', readCopy(rootGetters))
      return processIds.length - gathered.length
    },

    /** Shows a process as the phone has it, and tells whether it does. */
    open(context: Context, processId: Id): boolean {
      const record = cycleOf(context, processId)
      if (!record) return false
      const { commit } = context
      const process = clone(findProcess(record, processId)!)
      const stages = process.stages ?? []
      const root = { root: true } as const
      // What was asked for before comes too late.
      commit('beginOpening', undefined, root)
      commit('setGrowthProcessDirectly', process, root)
      commit('setCycleStages', stages as never, root)
      commit('setGrowthStages', stages, root)
      return true
    },

    /** The feedback of the open process as the phone has it. */
    openFeedback(context: Context, { id, processId }: { id: Id; processId: Id }): void {
      // Meanwhile the user has gone on to another one.
      if (!sameId(context.rootGetters.getGrowthProcess.id, processId)) return
      const record = cycleOf(context, processId)!
      const { commit } = context
      const root = { root: true } as const
      const { rubric, competencies = [], criteria = [] } = clone(record)
      const empty = createRatedState().stageComment
      commit('rubrics/setRubric', rubric as Rubric, root)
      commit('rubrics/setCompetenciesDirectly', competencies as Competency[], root)
      commit('rubrics/setCriteriaDirectly', criteria as Criterion[], root)
      commit('feedback/setRates', clone(record.ratesByFeedbackId[id] ?? []), root)
      commit(
        'feedback/setFeedbackCommentsDirectly',
        clone(record.commentsByFeedbackId[id] ?? []) as never,
        root,
      )
      commit('feedback/setStageCommentDirectly', clone(record.commentByStageId[id] ?? empty), root)
      const answers = (record.answersByProcessId[processId] ?? []).filter(({ deletedAt }) => !deletedAt)
      commit('rubrics/setAnswers', clone(answers), root)
    },

    /** The open process has been read: its copy follows, and tells what isn't sent yet. */
    follow(context: Context): void {
      const { getGrowthProcess: fresh } = context.rootGetters
      const record = cycleOf(context, fresh.id)
      if (!record) return
      const cycleId = record.cycle.id
      const known = findProcess(record, fresh.id)!
      const isWaiting = waitingChanges(record).some(({ stage }) => sameId(stage.processId, fresh.id))
      // There is nothing left to do without a connection.
      if (feedbackOf(fresh)?.attributes.step === 'finished' && !isWaiting) {
        edit(context, cycleId, (stored) => withoutProcess(stored, fresh.id!))
        return
      }
      const next = findProcess(putProcess(record, fresh), fresh.id)!
      if (JSON.stringify(next) !== JSON.stringify(known)) {
        edit(context, cycleId, (stored) => putProcess(stored, fresh))
      }
      if (isFinishedHere(feedbackOf(known))) {
        void context.dispatch('offlineCycles/open', fresh.id!, { root: true })
      }
    },

    /** The feedback of a process has been read: what waits here stays in the copy. */
    takeFeedback(context: Context, { processId, parts }: { processId: Id; parts: FeedbackParts }): void {
      const record = cycleOf(context, processId)
      if (!record) return
      const there = clone(readFeedback(parts))
      edit(context, record.cycle.id, (stored) => putFeedback(stored, processId, there))
    },

    /** Writes changes into the copy, all of a cycle at once. Tells whether all are kept. */
    write(context: Context, changes: ItemChange[]): boolean {
      const byCycle = new Map<Id, ItemChange[]>()
      for (const change of changes) {
        const id = cycleOf(context, change.stage.processId)?.cycle.id
        if (id) byCycle.set(id, [...(byCycle.get(id) ?? []), change])
      }
      const ends = [...byCycle].map(([id, some]) => edit(context, id, (stored) => putChanges(stored, some)))
      return !ends.includes(false)
    },

    /** Finishes the feedback of a process here. It is sent after all that belongs to it. */
    finish(context: Context, processId: Id): boolean {
      const record = cycleOf(context, processId)
      if (!record) return false
      const isKept = edit(context, record.cycle.id, (stored) => putEnd(stored, processId, true))
      if (isKept) void context.dispatch('offlineCycles/open', processId, { root: true })
      return isKept
    },

    /** Removes a process, with what still waits of it. */
    async remove(context: Context, processId: Id): Promise<void> {
      const record = cycleOf(context, processId)
      if (!record) return
      await context.dispatch('ratedChanges/forgetKept', [processId], { root: true })
      edit(context, record.cycle.id, (stored) => withoutProcess(stored, processId))
    },

    async removeCycle(context: Context, cycleId: Id): Promise<void> {
      const ids = context.getters.processesOf(cycleId).map(({ id }) => id!)
      await context.dispatch('ratedChanges/forgetKept', ids, { root: true })
      edit(context, cycleId, () => undefined)
    },

    /** For whoever reads the list: a run begins or ends. */
    mark(context: Context, { cycleIds, ...marks }: { cycleIds: Id[] } & Partial<OfflineCycleStatus>): void {
      for (const id of cycleIds) {
        edit(context, id, (stored) => stored, marks)
      }
    },

    sendEnds: (context: Context): Promise<void> => oneByOne(() => sendEnds(context)),
  },
}
