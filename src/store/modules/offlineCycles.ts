import { markRaw } from 'vue'
import {
  endsOf,
  feedbackOf,
  findProcess,
  isFinishedElsewhere,
  isFinishedHere,
  isPending,
  summaryOf,
  putChanges,
  putEnd,
  putFeedback,
  putProcess,
  waitingChanges,
  withoutProcess,
  type OfflineCycleStatus,
} from '@/domain/offlineCycles'
import { nameOfRecord } from '@/domain/people'
import { stopText } from '@/domain/processes'
import { nameOf, titleOf, unsentComment, type ItemChange } from '@/domain/ratedItems'
import type { Competency, Criterion, Rubric } from '@/domain/rubrics'
import { isEmpty, type UnsentText } from '@/domain/unsentTexts'
import { atMost } from '@/helpers/atMost'
import { sameId } from '@/helpers/ids'
import { settings } from '@/platform/settings'
import { storage } from '@/platform/storage'
import { ErrorForUser } from '@/services/failures'
import { isOutage, type ApiDocument, type HttpResult } from '@/services/http'
import {
  cancelled,
  finishStage,
  gatherCycle,
  readFeedback,
  requestProcess,
  type CycleCopy,
  type FeedbackParts,
} from '../offlineRequests'
import { createRatedState } from '../ratedStage'
import type { ModuleContext, RootGetters } from '../typing'
import type { CycleRecord } from './cycles'
import type { GrowthProcess } from './growthProcess'
import { signInAnswers } from './user/session'

type Id = number | string

/** What the phone has of one user in one institution. */
interface Copy {
  owner: string
  statuses: OfflineCycleStatus[]
  records: Record<string, CycleCopy>
  /** By process: whose feedback was finished here and not taken. Its mentor hasn't read of it yet. */
  refused: Record<string, string>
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

const refusedKey = (owner: string) => `${listKey(owner)}/refused`

const readList = (owner: string) => storage.get<OfflineCycleStatus[]>(listKey(owner)) ?? []

/** Nothing where a download never came to its end. */
function readCycle(getters: RootGetters, cycleId: Id): CycleCopy | undefined {
  const record = storage.get<CycleCopy>(cycleKey(getters, cycleId))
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
  return { owner, statuses, records, refused: storage.get<Copy['refused']>(refusedKey(owner)) ?? {} }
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
  /** Its feedback takes nothing more. */
  isClosed:
    (_: State, { copy }: { copy: Copy }) =>
    (processId: Id): boolean =>
      Object.values(copy.records).some((record) => {
        const process = findProcess(record, processId)
        return process && isFinishedElsewhere(feedbackOf(process))
      }),
  waiting: (_: State, { copy }: { copy: Copy }): ItemChange[] =>
    Object.values(copy.records).flatMap(waitingChanges),
  /** The comments in the copies of these processes that the server doesn't have. */
  textsOf:
    (_: State, { copy }: { copy: Copy }) =>
    (processIds: Id[]): UnsentText[] =>
      Object.values(copy.records).flatMap((record) =>
        waitingChanges(record).flatMap((change) => {
          const id = processIds.find((one) => sameId(one, change.stage.processId))
          if (!id || change.kind !== 'comment') return []
          const title = titleOf(change, findProcess(record, id)!, (record.criteria ?? []) as Criterion[])
          return [unsentComment({ ...change, title })].filter((text) => !isEmpty(text))
        }),
      ),
  /** What becomes of the phone's work when its user signs out now. */
  signOutHint: (
    _: State,
    { pending }: { pending: Id[] },
    __: unknown,
    { isOnline }: { isOnline: boolean },
  ): string =>
    [
      pending.length && 'Há feedbacks neste celular que só serão enviados quando você entrar de novo.',
      !isOnline && 'Você está offline: sem conexão, não será possível entrar de novo.',
    ]
      .filter(Boolean)
      .join(' '),
  refused: (_: State, { copy }: { copy: Copy }): string[] => Object.values(copy.refused),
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
  change: (record: CycleCopy) => CycleCopy | undefined,
  marks: Partial<OfflineCycleStatus> = {},
): boolean {
  const { owner, records, refused } = getters.copy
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
  commit('setCopy', { owner, statuses: entries.filter((one) => one.cycleId in kept), records: kept, refused })
  return isListed
}

function keepRefused({ getters: { copy }, commit }: Context, refused: Copy['refused']) {
  if (Object.keys(refused).length) storage.set(refusedKey(copy.owner), refused)
  else storage.remove(refusedKey(copy.owner))
  commit('setCopy', { ...copy, refused })
}

/** What stands in the store is changed there, a copy isn't. */
const clone = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T

/** Puts a download in the place of the former one, which comes back where there is no room. */
function keepDownload(getters: RootGetters, record: CycleCopy, downloadStartedAt: string) {
  const { cycle } = record
  const owner = ownerOf(getters)
  const key = cycleKey(getters, cycle.id)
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
  if (storage.set(key, record) && storage.set(listKey(owner), entries)) return
  if (former) storage.set(key, former)
  else storage.remove(key)
  throw new ErrorForUser(
    'O armazenamento do celular está cheio. Selecione menos processos ou exclua os que já baixou.',
  )
}

/** It is open again, and its mentor has to know, whatever becomes of the copy until she reads of it. */
function refuseEnd(context: Context, cycleId: Id, processId: Id) {
  const { records, refused } = context.getters.copy
  const name = nameOfRecord(findProcess(records[cycleId], processId)?.mentored) || 'um professor'
  edit(context, cycleId, (stored) => putEnd(stored, processId, false))
  keepRefused(context, { ...refused, [processId]: name })
}

/**
 * Sends the ends of feedbacks, each once nothing else of its process waits. The server is asked only while the stage is
 * open there: its answer can have been lost. What it refuses, or something of it, is open again. Rejects as long as anything
 * isn't sent.
 */
async function sendEnds(context: Context): Promise<void> {
  const owner = ownerOf(context.rootGetters)
  const isStill = () => ownerOf(context.rootGetters) === owner
  let failed: unknown
  for (const [cycleId, record] of Object.entries(context.getters.copy.records)) {
    for (const { growthProcessId: id } of endsOf(record)) {
      const changes = context.rootGetters['ratedChanges/getChanges']
      const left = context.getters.waiting.filter(({ stage }) => sameId(stage.processId, id))
      const isRefused = left.some((change) => changes[nameOf(change)]?.isRefused)
      if (left.length && !isRefused) continue
      const isOpen = () => sameId(context.rootGetters.getGrowthProcess.id, id)
      const follow = () => process && context.dispatch('offlineCycles/follow', process, { root: true })
      let process: GrowthProcess | undefined
      try {
        process = await requestProcess(id)
        if (!isStill()) return
        if (feedbackOf(process)?.attributes.step === 'rating') {
          if (isRefused) throw refused
          await finishStage(id)
        }
        if (!isStill()) return
        // What still waits stays readable.
        if (isRefused) void follow()
        else edit(context, cycleId, (stored) => withoutProcess(stored, id))
      } catch (failure) {
        if (!isStill()) return
        failed ??= failure
        if (isOutage(Object(failure))) continue
        refuseEnd(context, cycleId, id)
        // It can have been interrupted meanwhile.
        void follow()
      }
      if (isOpen()) context.dispatch('refreshGrowthProcess', undefined, { root: true }).catch(() => {})
    }
  }
  if (failed) throw failed
}

const refused: HttpResult = { ok: false, status: 422, problem: 'CLIENT_ERROR' }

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
      const user = await dispatch('fetchUser', undefined, { root: true })
      const isWanted = () => ownerOf(rootGetters) === owner
      const record = await gatherCycle({ cycle, processIds, user: rootGetters.getUser, isWanted })
      keepDownload(rootGetters, record, downloadStartedAt)
      // What waited for the server has given way.
      const before = context.getters.processesOf(cycle.id).map(({ id }) => id!)
      void dispatch('ratedChanges/forgetKept', [...before, ...processIds], { root: true })
      signInAnswers.set(userIdOf(rootGetters)!, user.data as ApiDocument)
      commit('setCopy', readCopy(rootGetters))
      await dispatch('renewSession', undefined, { root: true })
      if (!isWanted()) throw cancelled
      return processIds.length - record.growthProcesses.length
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

    /** A process has been read: its copy follows, and tells what isn't sent yet. */
    follow(context: Context, fresh: GrowthProcess): void {
      const record = cycleOf(context, fresh.id)
      if (!record) return
      const cycleId = record.cycle.id
      const known = findProcess(record, fresh.id)!
      const isWaiting = waitingChanges(record).some(({ stage }) => sameId(stage.processId, fresh.id))
      // There is nothing left to do without a connection.
      const hasStopped = stopText(fresh.attributes.status) !== '' && !isFinishedHere(feedbackOf(known))
      if ((feedbackOf(fresh)?.attributes.step === 'finished' || hasStopped) && !isWaiting) {
        edit(context, cycleId, (stored) => withoutProcess(stored, fresh.id!))
        return
      }
      const next = findProcess(putProcess(record, fresh), fresh.id)!
      if (JSON.stringify(next) !== JSON.stringify(known)) {
        edit(context, cycleId, (stored) => putProcess(stored, fresh))
      }
      if (isFinishedHere(feedbackOf(known)) && sameId(context.rootGetters.getGrowthProcess.id, fresh.id)) {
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

    /** The user has read what wasn't taken. */
    forgetRefused: (context: Context): void => keepRefused(context, {}),

    sendEnds: (context: Context): Promise<void> => oneByOne(() => sendEnds(context)),
  },
}
