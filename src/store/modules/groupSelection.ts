import { markRaw } from 'vue'
import { takeUpGroups, tickedIds, tickGroup, type TickedGroup, type Ticks } from '@/domain/groupTicks'

type Id = number | string

interface State {
  /** What was ticked and unticked, each with its place in the tree. Replaced as a whole, never changed. */
  ticks: Ticks
}

const numbers = (ids: readonly Id[]) => ids.map(Number)

/** An id that comes from a page has no place yet: it counts for itself until its group is loaded. */
function decide(ticks: Ticks, ids: readonly number[], on: boolean): Ticks {
  const next = new Map(ticks)
  for (const id of ids) next.set(id, { path: ticks.get(id)?.path ?? [id], on })
  return next
}

function forget(ticks: Ticks, isLeaving: (id: number, on: boolean) => boolean): Ticks {
  return new Map([...ticks].filter(([id, { on }]) => !isLeaving(id, on)))
}

const change = (state: State, ticks: Ticks) => void (state.ticks = markRaw(ticks))

/** The choice of a group picker. Whoever opens one for something new empties it first. */
export default {
  belongsTo: 'institution' as const,

  state: (): State => ({ ticks: markRaw(new Map()) }),

  getters: {
    getGroupTicks: (state: State): Ticks => state.ticks,
    /** Each stands for all below it. */
    getSelectedGroups: (state: State): number[] => tickedIds(state.ticks, true),
    /** Those that were taken out. */
    getUnselectedGroups: (state: State): number[] => tickedIds(state.ticks, false),
  },

  mutations: {
    cleanSelectedGroups: (state: State) => change(state, new Map()),
    setSelectedGroups: (state: State, ids: readonly Id[]) =>
      change(
        state,
        decide(
          forget(state.ticks, (_, on) => on),
          numbers(ids),
          true,
        ),
      ),
    setUnselectedGroups: (state: State, ids: readonly Id[]) =>
      change(
        state,
        decide(
          forget(state.ticks, (_, on) => !on),
          numbers(ids),
          false,
        ),
      ),
    pushSelectedGroups: (state: State, id: Id) => change(state, decide(state.ticks, [Number(id)], true)),
    pushUnselectedGroups: (state: State, id: Id) => change(state, decide(state.ticks, [Number(id)], false)),
    deleteGroupInSelected: (state: State, id: Id) =>
      change(
        state,
        forget(state.ticks, (each, on) => on && each === Number(id)),
      ),
    deleteUnselectedGroups: (state: State, id: Id) =>
      change(
        state,
        forget(state.ticks, (each, on) => !on && each === Number(id)),
      ),

    /** Many at once, as a search finds them. */
    tickGroups: (state: State, { ids, on }: { ids: readonly number[]; on: boolean }) =>
      change(state, decide(state.ticks, ids, on)),
    tickGroup: (
      state: State,
      { group, on, ancestors }: { group: TickedGroup; on: boolean; ancestors?: readonly TickedGroup[] },
    ) => change(state, tickGroup(state.ticks, group, on, ancestors)),
    takeUpGroups: (state: State, groups: readonly TickedGroup[]) =>
      change(state, takeUpGroups(state.ticks, groups)),
  },
}
