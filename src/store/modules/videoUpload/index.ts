import { isInProgress, needsPage, restoreUpload, type UploadQueueItem } from '@/domain/uploads'
import { sameId } from '@/helpers/ids'
import type { RootGetters } from '../../typing'
import { attachVideos } from './attachVideos'
import { followUp } from './followUp'
import { queue } from './queue'
import { endAllRuns } from './runs'
import { transfers } from './transfers'

export interface State {
  /** Positions never change: what is cancelled or cleared away keeps its own. */
  queue: UploadQueueItem[]
  restoredFromLocalStorage: boolean
}

const initial = (): State => ({ queue: [], restoredFromLocalStorage: false })

const count = (name: UploadQueueItem['status']) => (state: State) =>
  state.queue.filter(({ status }) => status === name).length

/** The user's videos on their way, from the chosen file to the place where they are watched. */
export default {
  belongsTo: 'user' as const,
  stop: endAllRuns,

  state: initial,

  getters: {
    getVideoUploadQueue: (state: State): UploadQueueItem[] => state.queue,
    howManyUploadsFinished: count('finished'),
    howManyUploadsInProgress: (state: State): number => state.queue.filter(isInProgress).length,
    howManyUploadsTranscoding: count('transcoding'),
    doUploadsNeedPage: (state: State): boolean => state.queue.some(needsPage),
    hasRestoredFromLocalStorage: (state: State): boolean => state.restoredFromLocalStorage,
    /** Where an upload goes: the name of its institution, once the user works in another one. */
    getUploadInstitution(_: State, getters: RootGetters): (item: UploadQueueItem) => string {
      const { getCurrentInstitution: current, getInstitutionList: list } = getters
      return ({ institutionId: id }) => (!sameId(id, current.id) && list[id!]?.attributes.name) || ''
    },
  },

  mutations: {
    saveNewUploadItem: (state: State, item: UploadQueueItem) => void state.queue.push(item),
    /** Lays the given fields over an entry. */
    editUploadItem(
      state: State,
      { index, uploadItem }: { index: number; uploadItem: Partial<UploadQueueItem> },
    ) {
      state.queue[index] = { ...state.queue[index], ...uploadItem }
    },
    removeUploadItem: (state: State, index: number) => void (state.queue[index].status = 'canceled'),
    clearFinishedUploadItems(state: State) {
      for (const item of state.queue) if (item.status === 'finished') item.status = 'erased'
    },
    setUploadsFromLocalStorage: (state: State, copies: UploadQueueItem[]) =>
      void state.queue.push(...copies.map(restoreUpload)),
    setRestoredFromLocalStorage: (state: State) => void (state.restoredFromLocalStorage = true),
    resetUploadQueue(state: State) {
      endAllRuns()
      Object.assign(state, initial())
    },
  },

  actions: { ...queue, ...transfers, ...followUp, attachVideos },
}
