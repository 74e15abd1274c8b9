import { apiClient } from '@/services/clients'
import type { ApiDocument, Query } from '@/services/http'
import { growList, readOn, startList, type PagedList } from './pagedList'
import { ask } from './send'

/** What waits for a decision, and what has one. */
export type Decided = 'waiting' | 'finished'
export type DecisionOrder = 'new' | 'old'

/** The activity that is decided on: a moderator's, or in a cycle its mentor's. */
export interface DecidedCard {
  courseId: number
  cardId: number
  cycleId?: number
}

export interface Decisions<Item> {
  about?: DecidedCard
  order: DecisionOrder
  lists: Record<Decided, PagedList<Item>>
  counts: Record<Decided, number>
}

interface Source<Item> {
  /** Where the lists are, and how long they are. */
  paths(about: DecidedCard): { list: string; stats: string }
  /** What has it is decided. */
  filter: string
  sort: string
  query(list: Decided): Query
  read(result: { data: ApiDocument }): Item[]
}

const createState = <Item>(about?: DecidedCard, order: DecisionOrder = 'new'): Decisions<Item> => ({
  about,
  order,
  lists: { waiting: startList(), finished: startList() },
  counts: { waiting: 0, finished: 0 },
})

const isSame = (one?: DecidedCard, other?: DecidedCard) =>
  one?.cardId === other?.cardId && one?.cycleId === other?.cycleId

/** What is decided on one activity, page by page. For a module's own `state`, `mutations` and `actions`. */
export function decisions<Item extends { id: number }>({ paths, filter, sort, query, read }: Source<Item>) {
  const mutations = {
    growList,
    /** Another activity, or all of it anew. The order stays. */
    openDecisions: (state: Decisions<Item>, about?: DecidedCard) =>
      void Object.assign(state, createState(about, state.order)),
    sortDecisions(state: Decisions<Item>, order: DecisionOrder) {
      Object.assign(state, { order, lists: createState().lists })
    },
    /** The list is read again, from its first page on. */
    restartList: ({ lists }: Decisions<Item>, list: Decided) => void (lists[list] = startList()),
    setCounts(state: Decisions<Item>, { about, counts }: Pick<Decisions<Item>, 'about' | 'counts'>) {
      if (isSame(state.about, about)) state.counts = counts
    },
    /** It waits no more. Without an `item` it is gone. */
    decide(
      { about: open, counts, lists }: Decisions<Item>,
      { about, id, item }: { about: DecidedCard; id: number; item?: Item },
    ) {
      if (!isSame(open, about)) return
      const { waiting, finished } = lists
      counts.waiting = Math.max(0, counts.waiting - 1)
      waiting.items = waiting.items.filter((held) => held.id !== id)
      if (!item) return
      counts.finished++
      // Where nothing of it has been read, it comes from the server.
      if (finished.items.length || !finished.hasMore) finished.items = [item, ...finished.items]
    },
  }
  type Context = { state: Decisions<Item>; commit(mutation: never, payload: never): void }

  return {
    state: () => createState<Item>(),
    mutations,
    actions: {
      /** The next page of one of the lists. */
      async fetchDecisions({ state, commit }: Context, list: Decided) {
        const { about, order, lists } = state
        return readOn(
          { commit: commit as never },
          lists[list],
          10,
          (page) =>
            apiClient.get(paths(about!).list, {
              ...query(list),
              [`filter[${filter}][${list === 'waiting' ? 'isnull' : 'notnull'}]`]: '',
              sort: order === 'new' ? `-${sort}` : sort,
              page,
            }),
          read,
        )
      },
      async fetchCounts({ state, commit }: Context) {
        const { about } = state
        const { meta } = (await ask(apiClient.get(paths(about!).stats))).data
        const counts = { waiting: Number(meta?.waiting ?? 0), finished: Number(meta?.finished ?? 0) }
        commit('setCounts' as never, { about, counts } as never)
      },
    },
  }
}
