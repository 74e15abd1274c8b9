import { failed, loaded, write } from '@/domain/pendingChanges'
import { nameOf, titleOf, unsentComment, type ItemChange, type RatedStageKey } from '@/domain/ratedItems'
import { isEmpty } from '@/domain/unsentTexts'
import { joinSaves } from '@/helpers/autosave'
import { html } from '@/helpers/html'
import { sameId } from '@/helpers/ids'
import { joinTexts } from '@/helpers/joinTexts'
import { latest } from '@/helpers/latest'
import { isCancelled } from '@/services/failures'
import { isOutage, type HttpResult } from '@/services/http'
import { requestProcess, type FeedbackParts } from '../offlineRequests'
import { keptChanges } from '../keptChanges'
import { goOn, unsaved } from '../pendingChanges'
import { createSender, type Sender } from '../pendingSender'
import { deliver, readItem, type RatedChange, type Sending } from '../ratedDelivery'
import type { ModuleContext } from '../typing'

type Id = number | string

interface State {
  changes: Record<string, RatedChange>
}

const mutations = {
  keep: (state: State, change: RatedChange) => void (state.changes[change.id] = change),
  forget(state: State, changes: RatedChange[]) {
    for (const { id } of changes) delete state.changes[id]
  },
}

type Context = ModuleContext<State, object, typeof mutations>

function failureText({ kind, value }: RatedChange): string {
  if (kind === 'rate') return 'Erro ao salvar avaliação.'
  if (kind === 'comment') return 'Ocorreu um erro ao salvar comentário.'
  return value === null ? 'Erro ao desmarcar opção.' : 'Erro ao marcar opção.'
}

const isShown = ({ rootGetters }: Context, message: string) =>
  rootGetters.getAlerts.some(({ html }) => html.startsWith(message))

const following = new Set<Id>()

/** The stage is over, as it seems: it was finished on another device. */
async function followEnd(context: Context, { stage }: RatedChange, { status }: HttpResult) {
  const { rootGetters, commit, dispatch } = context
  const { processId } = stage
  if ((status !== 403 && status !== 404) || following.has(processId)) return
  following.add(processId)
  const isOpen = sameId(rootGetters.getGrowthProcess.id, processId)
  try {
    if (isOpen) {
      await dispatch('requestGrowthProcess', processId, { root: true })
      return
    }
    const process = await requestProcess(processId)
    void dispatch('offlineCycles/follow', process, { root: true })
    const isOver = process.stages?.some(
      ({ type, attributes }) => type === stage.type && attributes.step === 'finished',
    )
    if (!isOver || !(await dispatch('ratedChanges/close', stage, { root: true }))) return
    const end = html`Uma etapa de “${process.attributes.name}” foi concluída em outro dispositivo`
    const notice = `${end} antes que o seu comentário chegasse. O texto continua na página dela.`
    void dispatch('newAlert', { context: 'warning', html: notice }, { root: true })
  } catch (failure) {
    // Another mentor can have taken the user's place: then the page around leads away.
    if (isOpen) commit('noteRefusal', undefined, { root: true })
    else if (!isOutage(Object(failure))) void dispatch('ratedChanges/lose', processId, { root: true })
  } finally {
    following.delete(processId)
  }
}

/** It has been said that the line is bad. */
let isUnsteady = false

/** What has its copy stays there, whatever the server says. */
function failKept(context: Context, asked: RatedChange, failure: HttpResult) {
  const { state, rootGetters, commit, dispatch } = context
  const item = state.changes[asked.id]
  commit('keep', { ...failed(item), isRefused: !isOutage(failure) && !isCancelled(failure) })
  void followEnd(context, asked, failure)
  // Whoever watches the run hears of its end.
  if (rootGetters.getCycleSyncingList.length || !rootGetters.isOnline) return
  if (!isOutage(failure)) {
    if (item.hasFailed) return
    void dispatch('tellFailure', { message: failureText(asked), failure }, { root: true })
  } else if (!isUnsteady) {
    isUnsteady = true
    const html = 'Salvando localmente devido à instabilidade na conexão.'
    void dispatch('newAlert', { context: 'neutral', html }, { root: true })
  }
}

/** The one place that decides about what the server didn't take: texts stay and go again, all else is put back. */
function fail(context: Context, asked: RatedChange, failure: HttpResult) {
  if (asked.isKept) return failKept(context, asked, failure)
  const { state, rootGetters, commit, dispatch } = context
  const item = state.changes[asked.id]
  const isText = typeof asked.value === 'string'
  const next = unsaved(item, asked, failure)
  commit('keep', next)

  const message = failureText(asked)
  const isKnown = isText ? item.hasFailed || !rootGetters.isOnline : next === item || asked.isRedo
  if (!isKnown && !isShown(context, message))
    void dispatch('tellFailure', { message, failure }, { root: true })
  void followEnd(context, asked, failure)
}

/** What the copies on the phone don't know yet. */
const unwritten = new Set<string>()
let writing: ReturnType<typeof setTimeout> | undefined
let leaveSaves = () => {}

const noRoom =
  'O armazenamento do celular está cheio. Remova fotos dos comentários ou conecte-se à internet para enviá-los.'

/**
 * Writes it down at once, and tells whether all is kept. Where there is no room for it, it goes on waiting here, and the user
 * is told.
 */
async function writeDown(context: Context): Promise<boolean> {
  const { state, dispatch } = context
  clearTimeout(writing)
  writing = undefined
  const asked = [...unwritten].map((id) => [id, state.changes[id]] as const)
  const changes = asked.flatMap(([, change]) => change ?? [])
  const isKept = !changes.length || (await dispatch('offlineCycles/write', changes, { root: true }))
  if (!isKept) {
    const isLost = changes.some(({ mustSync }) => mustSync)
    if (isLost && !isShown(context, noRoom))
      void dispatch('newAlert', { context: 'error', html: noRoom }, { root: true })
    return false
  }
  for (const [id, change] of asked) if (state.changes[id] === change) unwritten.delete(id)
  if (!unwritten.size) leaveSaves()
  return true
}

/** Writes it down after a pause, with all that comes until then. */
function note(context: Context, id: string, pause: number) {
  unwritten.add(id)
  writing ??= setTimeout(() => void writeDown(context), pause)
}

/** Nobody leaves before what was changed is written down. What was sent is sent again if this is lost. */
function noteChange(context: Context, id: string, pause: number) {
  leaveSaves()
  const drop = () => {
    unwritten.clear()
    leaveSaves()
  }
  leaveSaves = joinSaves({ flush: () => writeDown(context), drop })
  // Whoever goes on typing isn't held up by it.
  clearTimeout(writing)
  writing = undefined
  note(context, id, pause)
}

/** Known as long as the process is open. */
function findTitle({ rootGetters }: Context, change: ItemChange): string | undefined {
  const process = rootGetters.getGrowthProcess
  const isOpen = sameId(process.id, change.stage.processId)
  return isOpen && change.kind === 'comment'
    ? titleOf(change, process, rootGetters['rubrics/getCriteria'])
    : undefined
}

/** Nobody else has these. What is in a copy on the phone stays there, and an emptied one is none. */
const waitingTexts = ({ state }: Context, isMeant: (change: RatedChange) => boolean) =>
  Object.values(state.changes)
    .filter((change) => change.mustSync && !change.isKept && isMeant(change))
    .flatMap((change) => (change.kind === 'comment' ? unsentComment(change) : []))
    .filter((text) => !isEmpty(text))

/** What couldn't be sent once has been written into its field again. */
function forgetUnsent({ rootGetters, dispatch }: Context, { id, kind, value }: RatedChange) {
  const now = rootGetters['unsentTexts/get'][id]
  const isSent = kind === 'comment' && now && !joinTexts('', { before: [value ?? ''], now })
  if (isSent) void dispatch('unsentTexts/remove', [id], { root: true })
}

const joinOf = ({ kind }: RatedChange) => (kind === 'comment' ? joinTexts : undefined)

/** What only this page knows is kept on the device, too. */
let device: ReturnType<typeof keptChanges<RatedChange>> | undefined
/** By the time that it is left, somebody else can be there. */
const deviceOf = ({ rootGetters }: Context) => (device = keptChanges<RatedChange>(rootGetters, 'rated'))
let session = new AbortController()

/** There are two for the whole app: what is in a copy on the phone needn't be sent before the user leaves. */
const senders: { kept?: Sender<RatedChange>; others?: Sender<RatedChange> } = {}

const senderOf = (context: Context, isKept = false) =>
  (senders[isKept ? 'kept' : 'others'] ??= createSender<RatedChange>({
    isLasting: isKept,
    hasDrafts: true,
    memory: {
      all: () => Object.values(context.state.changes).filter((change) => Boolean(change.isKept) === isKept),
      find: (id) => context.state.changes[id],
      keep(change) {
        context.commit('keep', isKept ? lasting(change) : change)
        if (isKept && (!change.mustSync || change.tried)) note(context, change.id, 1000)
      },
      forget: (changes) => context.commit('forget', changes),
    },
    read: readItem,
    joinOf,
    keepWaiting: isKept ? undefined : (changes) => device?.keep(changes) ?? false,
    async deliver(change, learn) {
      try {
        await deliver(context, change, learn)
        forgetUnsent(context, change)
        learn({ isInDoubt: false })
        isUnsteady = false
      } catch (failure) {
        const isInDoubt = isOutage(Object(failure))
        learn(isInDoubt ? { isInDoubt, answers: undefined } : {})
        throw failure
      }
    },
    fail: (change, failure) => fail(context, change, Object(failure)),
  }))

/** It is never put back. */
const lasting = (change: RatedChange): RatedChange => ({ ...change, isKept: true })

/** An older answer brings nothing into the copies. */
const loads = latest()

/** When each stage was last read. */
const readings = new Map<string, number>()
const placeOf = ({ type, id }: RatedStageKey) => `${type}/${id}`

const isOf = (stage: RatedStageKey) => (change: RatedChange) =>
  change.stage.type === stage.type && sameId(change.stage.id, stage.id)

/**
 * What was changed in feedbacks and self-reflections, over what the server has told of them. It belongs to no open process:
 * what waits is sent wherever the user is by then.
 */
export default {
  namespaced: true as const,
  belongsTo: 'institution' as const,
  stop: () => session.abort(),
  state: (): State => ({ changes: {} }),
  getters: { getChanges: (state: State) => state.changes },
  mutations,
  actions: {
    /** Shows a change at once and sends it, texts after a pause. Failures are told. */
    change(
      context: Context,
      { change, pause = 0 }: { change: ItemChange & Pick<Sending, 'isRedo'>; pause?: number },
    ): void {
      const { state, rootGetters, commit } = context
      const isKept =
        change.stage.type === 'feedbacks' && rootGetters['offlineCycles/holds'](change.stage.processId)
      const id = nameOf(change)
      const known = state.changes[id]
      const title = findTitle(context, change) ?? known?.title
      // What is known here is newer than what the page has loaded.
      const item = write(
        { ...change, ...known, id, isRedo: change.isRedo, title } as RatedChange,
        change.value,
        readings.get(placeOf(change.stage)),
      )
      if (!isKept) {
        deviceOf(context)
        commit('keep', { ...item, isKept })
        senderOf(context).take(id, pause)
        return
      }
      // Without a connection it goes with the next one.
      const { isOnline } = rootGetters
      commit('keep', lasting(isOnline ? item : failed(item)))
      // First it shows.
      const rest = pause || 50
      noteChange(context, id, rest)
      if (isOnline) senderOf(context, true).take(id, rest)
    },

    /** Sends at once what waits, of one stage or of all. Rejects as long as anything of it isn't saved. */
    async flush(context: Context, stage?: RatedStageKey): Promise<void> {
      const isMeant = stage && isOf(stage)
      const others = senderOf(context).flush(isMeant)
      await Promise.all([others, context.dispatch('ratedChanges/sendKept', isMeant, { root: true })])
    },

    /** Sends what only this page knows. */
    settle: (context: Context): Promise<void> => senderOf(context).flush(),

    /** Sends what waits in the copies on the phone. */
    async sendKept(context: Context, isMeant: (change: RatedChange) => boolean = () => true): Promise<void> {
      await context.dispatch('ratedChanges/restore', undefined, { root: true })
      const { state, rootGetters } = context
      const isOpen = ({ stage }: RatedChange) => !rootGetters['offlineCycles/isClosed'](stage.processId)
      const isWaiting = (change: RatedChange) =>
        Boolean(change.isKept && change.mustSync) && isMeant(change) && isOpen(change)
      if (!Object.values(state.changes).some(isWaiting)) return
      if (!rootGetters.isOnline) throw { ok: false, problem: 'NETWORK_ERROR' } satisfies HttpResult
      try {
        await senderOf(context, true).flush(isWaiting)
      } finally {
        // All that was settled is written at once.
        await writeDown(context)
      }
    },

    /**
     * Takes up what waits in the copies since the app was last open. What another page of the browser has sent meanwhile, or
     * has changed, is no longer wanted from here. Tells whether the copies know all that was changed here.
     */
    async restore(context: Context): Promise<boolean> {
      const isKept = await writeDown(context)
      const { state, rootGetters, commit, dispatch } = context
      void dispatch('offlineCycles/read', undefined, { root: true })
      const waiting = new Map(rootGetters['offlineCycles/waiting'].map((change) => [nameOf(change), change]))
      const isStale = ({ id, isKept, mustSync, updatedAt }: RatedChange) =>
        isKept && mustSync && !unwritten.has(id) && waiting.get(id)?.updatedAt !== updatedAt
      commit('forget', Object.values(state.changes).filter(isStale))
      for (const [id, change] of waiting) {
        const known = state.changes[id]
        if (known && (unwritten.has(id) || known.updatedAt === change.updatedAt)) continue
        // It can have been sent before the app was closed.
        commit('keep', lasting({ ...failed(change), id, isInDoubt: true }))
      }
      return isKept
    },

    drop: (context: Context, stage: RatedStageKey): void => senderOf(context).drop(isOf(stage)),

    /**
     * It is over: what waits would be refused for ever. Nobody else has the texts. Tells whether there were any; what is in a
     * copy on the phone stays there.
     */
    close(context: Context, stage: RatedStageKey): boolean {
      const texts = waitingTexts(context, isOf(stage))
      for (const one of texts) void context.dispatch('unsentTexts/add', one, { root: true })
      senderOf(context).drop(isOf(stage))
      return texts.length > 0
    },

    /** The process is gone, or no longer the user's: no page shows what was written there. */
    lose(context: Context, processId: Id): void {
      const isIn = ({ stage }: RatedChange) => sameId(stage.processId, processId)
      const reason = 'Este processo não está mais disponível.'
      for (const text of waitingTexts(context, isIn))
        void context.dispatch('unsentTexts/lose', { ...text, reason }, { root: true })
      senderOf(context).drop(isIn)
    },

    /** What waits, and is in no copy on the phone. */
    findWaiting: ({ state }: Context): RatedChange[] =>
      Object.values(state.changes).filter(
        ({ id, mustSync, isKept }) => mustSync && (!isKept || unwritten.has(id)),
      ),

    /** Goes on with what the device has kept of a page that is gone. */
    takeUp(context: Context): void {
      const { state, commit } = context
      session.abort()
      session = new AbortController()
      deviceOf(context).takeUp(session.signal, (left) => {
        for (const change of left) {
          commit('keep', { ...goOn(change, state.changes[change.id], joinOf(change)), isInDoubt: true })
          senderOf(context).take(change.id)
        }
      })
    },

    /** The copies of these processes go, with what still waits there. */
    forgetKept(context: Context, processIds: Id[]): void {
      const isMeant = ({ stage }: RatedChange) => processIds.some((id) => sameId(id, stage.processId))
      senderOf(context, true).drop(isMeant)
      const settled = Object.values(context.state.changes).filter((one) => one.isKept && isMeant(one))
      context.commit('forget', settled)
    },

    /** Loads a stage: what was settled before gives way to the records that come. */
    async load(context: Context, { stage, load }: { stage: RatedStageKey; load(): Promise<FeedbackParts> }) {
      const { state, commit, dispatch, rootGetters } = context
      const isKept = stage.type === 'feedbacks' && rootGetters['offlineCycles/holds'](stage.processId)
      if (isKept) await dispatch('ratedChanges/restore', undefined, { root: true })
      const isNewest = loads.begin()
      const before = { ...state.changes }
      const begun = Date.now()
      const parts = await load()
      readings.set(placeOf(stage), begun)
      if (isKept) await writeDown(context)
      const changes = Object.values(state.changes).filter(isOf(stage))
      const gone = changes.filter((change) => !loaded(change, before[change.id]))
      commit('forget', gone)
      if (!isKept || !isNewest()) return
      void dispatch('offlineCycles/takeFeedback', { processId: stage.processId, parts }, { root: true })
      // What was settled meanwhile is newer than what came.
      const newer = changes.filter((change) => !change.mustSync && !gone.includes(change))
      if (newer.length) void dispatch('offlineCycles/write', newer, { root: true })
    },
  },
}
