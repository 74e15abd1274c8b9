import { defineComponent } from 'vue'
import type { OfflineCycleStatus } from '@/domain/offlineCycles'
import { listTexts } from '@/domain/unsentTexts'
import { sameId } from '@/helpers/ids'
import { ErrorForUser, isCancelled, reportFault } from '@/services/failures'
import { rootStore } from '@/store'
import { mapActions, mapGetters, mapMutations } from '@/store/map'

type Id = number | string

let running: Promise<boolean> | undefined
/** Somebody has asked again meanwhile. */
let isWanted = false
/** Somebody waits for its end: pages show that it goes on. */
let isWatched = false

/** Sends all that waits in the copies, the ends of feedbacks last. Resolves with whether there was anything. */
async function run(): Promise<boolean> {
  const { getters, commit, dispatch } = rootStore
  const owner = () => `${getters.getUser.id}/${getters.getCurrentInstitution.id}`
  const begun = owner()
  await dispatch('ratedChanges/restore')
  const cycleIds = [...getters['offlineCycles/pending']]
  if (!cycleIds.length || owner() !== begun) return false

  if (isWatched) for (const id of cycleIds) commit('addToCycleSyncingList', id)
  const syncStartedAt = new Date().toISOString()
  void dispatch('offlineCycles/mark', { cycleIds, status: 'syncing', syncStartedAt })
  const ends = [
    ...(await Promise.allSettled([dispatch('ratedChanges/sendKept')])),
    ...(await Promise.allSettled([owner() === begun && dispatch('offlineCycles/sendEnds')])),
  ]
  commit('resetCycleSyncingList')
  // Somebody else's work is on this phone now, and this goes on when its owner is back.
  if (owner() !== begun) return false
  await dispatch('ratedChanges/restore')
  const syncFinishedAt = new Date().toISOString()
  void dispatch('offlineCycles/mark', { cycleIds, status: 'sync_finished', syncFinishedAt })
  const failed = ends.find((end) => end.status === 'rejected')
  if (failed) throw failed.reason
  return true
}

/** One run at a time. Whoever asks during one has another after it. */
async function runAll(): Promise<boolean> {
  let isDone = false
  let failure: unknown
  while (isWanted) {
    isWanted = false
    failure = undefined
    try {
      isDone = (await run()) || isDone
    } catch (thrown) {
      failure = thrown
    }
  }
  running = undefined
  if (failure) throw failure
  return isDone
}

function sync(): Promise<boolean> {
  isWanted = true
  return (running ??= runAll())
}

/** Sends all that waits on the phone, and tells how that went, unless nobody expects it. */
export async function sendOfflineFeedbacks({ isExpected = true } = {}): Promise<void> {
  const isTold = isExpected && !isWatched
  isWatched ||= isExpected
  try {
    const isDone = await sync()
    const html = 'Sincronização finalizada 👌'
    if (isDone && isTold) void rootStore.dispatch('newAlert', { context: 'success', html })
  } catch (failure) {
    reportFault(failure)
    if (!isTold || isCancelled(failure)) return
    // All has arrived, but the user's newer choice of another device stays.
    const isTaken = failure instanceof ErrorForUser
    const html = isTaken ? failure.message : 'Algo deu errado na sincronização.'
    void rootStore.dispatch('newAlert', { context: isTaken ? 'warning' : 'error', html })
  } finally {
    if (isTold) isWatched = false
  }
}

/** What a mentor has taken along on the phone, and how it comes back to the server. */
export default defineComponent({
  computed: {
    ...mapGetters({
      getCycleSyncingList: 'getCycleSyncingList',
      isOnline: 'isOnline',
      offlineCopy: 'offlineCycles/copy',
      pendingCycles: 'offlineCycles/pending',
      processesOnPhone: 'offlineCycles/processesOf',
      textsOnPhone: 'offlineCycles/textsOf',
    }),
    offlineCycleStatusList(): OfflineCycleStatus[] {
      return this.offlineCopy.statuses
    },
  },
  methods: {
    ...mapActions({ removeCycle: 'offlineCycles/removeCycle', removeProcess: 'offlineCycles/remove' }),
    ...mapMutations(['openNewDialogInfo']),
    offlineCycleExists(cycleId: Id): boolean {
      return this.offlineCycleStatusList.some((status) => sameId(status.cycleId, cycleId))
    },
    /** Something of it waits for the server. */
    mustSyncCycle(cycleId: Id): boolean {
      return this.pendingCycles.some((id) => sameId(id, cycleId))
    },
    isCycleSyncing(cycleId: Id): boolean {
      return this.getCycleSyncingList.some((id) => sameId(id, cycleId))
    },
    unsync(cycleId: Id) {
      this.openNewDialogInfo({
        title: 'Atenção',
        content:
          'Todos os dados que ainda não foram sincronizados serão perdidos. Deseja mesmo excluir?' +
          listTexts(this.textsOnPhone(this.processesOnPhone(cycleId).map(({ id }) => id!))),
        action1: { text: 'Excluir', callback: () => void this.removeCycle(cycleId) },
      })
    },
    unsyncProcess(processId: Id, title = 'Atenção') {
      this.openNewDialogInfo({
        title,
        content:
          'Todos os dados deste processo que ainda não foram sincronizados serão perdidos. Deseja mesmo excluir?' +
          listTexts(this.textsOnPhone([processId])),
        action1: { text: 'Excluir', callback: () => void this.removeProcess(processId) },
      })
    },
    /** Sends what waits in all cycles. */
    confirmSyncToApi() {
      this.openNewDialogInfo({
        title: 'Atenção',
        content: 'Você deseja enviar as alterações feitas offline?',
        action1: { text: 'Enviar', callback: () => void this.syncOfflineFeedbacksToApi() },
      })
    },
    syncOfflineFeedbacksToApi: sendOfflineFeedbacks,
  },
})
