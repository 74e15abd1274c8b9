import { sameId } from '@/helpers/ids'

type CycleId = number | string

interface State {
  cycleSyncingList: CycleId[]
}

/** The cycles whose offline work is on its way to the server. */
export default {
  belongsTo: 'user' as const,

  state: (): State => ({ cycleSyncingList: [] }),

  getters: {
    getCycleSyncingList: (state: State): CycleId[] => state.cycleSyncingList,
  },

  mutations: {
    setCycleSyncingList(state: State, ids: CycleId[]) {
      state.cycleSyncingList = ids
    },
    addToCycleSyncingList(state: State, id: CycleId) {
      state.cycleSyncingList.push(id)
    },
    removeFromCycleSyncingList(state: State, id: CycleId) {
      state.cycleSyncingList = state.cycleSyncingList.filter((listed) => !sameId(listed, id))
    },
    resetCycleSyncingList(state: State) {
      state.cycleSyncingList = []
    },
  },
}
