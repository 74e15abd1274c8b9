import { markRaw } from 'vue'
import {
  changedTicks,
  hasNewTicks,
  leavingGroups,
  renewGroups,
  restoreGroup,
  storeTicks,
  takeUpGroups,
  tickedIds,
  tickGroups,
  type TickedGroup,
  type Ticks,
} from '@/domain/groupTicks'

type Id = number | string

interface State {
  /** What was ticked and unticked, each with its place in the tree. Replaced as a whole, never changed. */
  ticks: Ticks
  /** The same as the server has it, as far as its groups have arrived. */
  stored: Ticks
  /** The ids from the top down to each group that has ever arrived. */
  paths: Map<number, number[]>
}

/** An id that comes from a page counts for itself until its group has arrived. */
const placeOf = ({ paths }: State, id: number) => paths.get(id) ?? [id]

const change = (state: State, ticks: Ticks) => void (state.ticks = markRaw(ticks))

function decide(state: State, ids: readonly Id[], on: boolean) {
  const next = new Map(state.ticks)
  for (const id of ids.map(Number)) next.set(id, { path: placeOf(state, id), on })
  change(state, next)
}

function forget(state: State, on: boolean, id?: Id) {
  const isLeaving = (each: number) => id === undefined || each === Number(id)
  change(state, new Map([...state.ticks].filter(([each, tick]) => tick.on !== on || !isLeaving(each))))
  // One that is gone can't be decided about.
  if (id !== undefined)
    state.stored = markRaw(new Map([...state.stored].filter(([each]) => !isLeaving(each))))
}

function replace(state: State, ids: readonly Id[], on: boolean) {
  forget(state, on)
  decide(state, ids, on)
}

/** The choice of a group picker. Whoever opens one for something new empties it first. */
export default {
  belongsTo: 'institution' as const,

  state: (): State => ({
    ticks: markRaw(new Map()),
    stored: markRaw(new Map()),
    paths: markRaw(new Map()),
  }),

  getters: {
    getGroupTicks: (state: State): Ticks => state.ticks,
    /** Each stands for all below it. */
    getSelectedGroups: (state: State): number[] => tickedIds(state.ticks, true),
    /** Those that were taken out. */
    getUnselectedGroups: (state: State): number[] => tickedIds(state.ticks, false),
    /** Something was changed since the picker opened, or since `storeGroupTicks`. */
    hasUnsavedGroups: ({ ticks, stored }: State): boolean => hasNewTicks(ticks, stored),
    /** The ids that a save sends. */
    getGroupChanges({ ticks, stored }: State): { groupIds: number[]; excludedIds: number[] } {
      const changed = changedTicks(ticks, stored)
      return { groupIds: tickedIds(changed, true), excludedIds: tickedIds(changed, false) }
    },
    /** Of those that were taken out the ones that took part before: the topmost of each branch. */
    getLeavingGroups: ({ ticks, stored }: State): number[] => leavingGroups(ticks, stored),
  },

  mutations: {
    cleanSelectedGroups(state: State) {
      change(state, new Map())
      state.stored = state.ticks
    },
    /** The server has taken the choice. */
    storeGroupTicks: (state: State) => void (state.stored = markRaw(storeTicks(state.ticks))),
    /** One of `getLeavingGroups` stays as it was. */
    restoreGroup: (state: State, id: Id) =>
      change(state, restoreGroup(state.ticks, state.stored, Number(id))),
    setSelectedGroups: (state: State, ids: readonly Id[]) => replace(state, ids, true),
    setUnselectedGroups: (state: State, ids: readonly Id[]) => replace(state, ids, false),
    pushSelectedGroups: (state: State, id: Id) => decide(state, [id], true),
    pushUnselectedGroups: (state: State, id: Id) => decide(state, [id], false),
    deleteGroupInSelected: (state: State, id: Id) => forget(state, true, id),
    deleteUnselectedGroups: (state: State, id: Id) => forget(state, false, id),

    /** Somebody ticks or unticks one, or all that a search finds; `known` are the groups that have arrived. */
    tickGroups(
      state: State,
      { ids, on, known }: { ids: readonly number[]; on: boolean; known: ReadonlyMap<number, TickedGroup> },
    ) {
      const groups = ids.map((id) => known.get(id) ?? { id, path: placeOf(state, id), children: [] })
      change(state, tickGroups(state.ticks, groups, on, known))
    },
    takeUpGroups(state: State, groups: readonly TickedGroup[]) {
      for (const { id, path } of groups) state.paths.set(id, path)
      change(state, takeUpGroups(state.ticks, groups))
      state.stored = markRaw(takeUpGroups(state.stored, groups))
    },
    /** They were read again. What was ticked here since the last save stays. */
    renewGroups(state: State, groups: readonly TickedGroup[]) {
      if (hasNewTicks(state.ticks, state.stored)) return
      change(state, renewGroups(state.ticks, groups))
      state.stored = state.ticks
    },
  },
}
