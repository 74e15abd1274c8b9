import type { CardMeta } from '@/domain/courses'
import { latest } from '@/helpers/latest'
import { apiClient } from '@/services/clients'
import { reportFault } from '@/services/failures'
import { isOutage, type ApiDocument, type Query } from '@/services/http'
import { growList, readAgain, readOn, renewList, startList, type PagedList } from './pagedList'
import { ask } from './send'
import type { ModuleContext } from './typing'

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
  /** The open course says of each activity how much waits there. */
  key: keyof CardMeta
}

interface Settled {
  about: DecidedCard
  id?: number
  /** It is in the other list from now on. */
  isKept?: boolean
}

const createState = <Item>(about?: DecidedCard, order: DecisionOrder = 'new'): Decisions<Item> => ({
  about,
  order,
  lists: { waiting: startList(), finished: startList() },
  counts: { waiting: 0, finished: 0 },
})

const isSame = (one?: DecidedCard, other?: DecidedCard) =>
  one?.cardId === other?.cardId && one?.cycleId === other?.cycleId

/**
 * What is decided on one activity, page by page. For a module's own `state`, `mutations` and `actions`; those that decide
 * something hand it to `decide`.
 */
export function decisions<Item extends { id: number }>(source: Source<Item>) {
  const { paths, filter, sort, query, read, key } = source
  /** Until they are answered, nobody knows whether the server counts them. */
  const underWay = new Set<Promise<unknown>>()
  const countReads = latest()

  type Growth = Parameters<typeof growList<Item>>[1]

  /** There are at least as many as are held. */
  function countHeld({ lists, counts }: Decisions<Item>, { list }: Growth) {
    const { items, hasMore } = list
    for (const name of ['waiting', 'finished'] as const)
      if (lists[name] === list) counts[name] = hasMore ? Math.max(items.length, counts[name]) : items.length
  }

  const mutations = {
    growList(state: Decisions<Item>, growth: Growth) {
      growList({}, growth)
      countHeld(state, growth)
    },
    renewList(state: Decisions<Item>, growth: Growth) {
      renewList({}, growth)
      countHeld(state, growth)
    },
    /** Another activity, of which the open course says how much waits. The order stays. */
    openDecisions(state: Decisions<Item>, { about, waiting }: { about: DecidedCard; waiting: number }) {
      Object.assign(state, createState(about, state.order))
      state.counts.waiting = waiting
    },
    /** Nobody looks at it any more, unless another one was opened meanwhile. */
    closeDecisions(state: Decisions<Item>, about: DecidedCard) {
      if (isSame(state.about, about)) Object.assign(state, createState())
    },
    /** What is on screen of it is read again, from the first page on. */
    restartDecisions(state: Decisions<Item>, about: DecidedCard) {
      if (isSame(state.about, about)) state.lists = createState<Item>().lists
    },
    restartList({ lists }: Decisions<Item>, list: Decided) {
      lists[list] = startList()
    },
    sortDecisions: (state: Decisions<Item>, order: DecisionOrder) => void (state.order = order),
    setCounts(
      state: Decisions<Item>,
      { about, counts }: Pick<Decisions<Item>, 'counts'> & { about: DecidedCard },
    ) {
      if (isSame(state.about, about)) state.counts = counts
    },
    /** One waits no more, or without an `id` none does. What is in the other list, the server knows. */
    settle({ about: open, counts, lists }: Decisions<Item>, { about, id, isKept }: Settled) {
      if (!isSame(open, about)) return
      const { items } = lists.waiting
      const left = id ? items.filter((held) => held.id !== id) : []
      // What has left the list already isn't counted any more.
      if (!id) counts.waiting = 0
      else if (left.length < items.length) {
        counts.waiting = Math.max(0, counts.waiting - 1)
        if (isKept) counts.finished++
      }
      // Where nothing is left, the server says whether that is so.
      if (left.length) lists.waiting.items = left
      else lists.waiting = startList()
      lists.finished = startList()
    },
  }
  type Context = ModuleContext<Decisions<Item>, object, typeof mutations>

  async function readCounts(context: Context, about: DecidedCard) {
    const [result, isNewest] = await countReads.read(async () => {
      const result = await ask(apiClient.get(paths(about).stats))
      await Promise.allSettled(underWay)
      return result
    })
    if (!isNewest) return
    const { waiting = 0, finished = 0 } = (result.data.meta ?? {}) as Partial<Record<Decided, number>>
    context.commit('setCounts', { about, counts: { waiting, finished } })
    tellCourse(context, about)
  }

  function tellCourse({ state, commit }: Context, about: DecidedCard) {
    const { waiting } = state.counts
    if (isSame(state.about, about))
      commit('courses/countDecision', { cardId: about.cardId, key, waiting }, { root: true })
  }

  /** How a list is read, as it is sorted now. */
  const reading = ({ state: { order } }: Context, name: Decided, about: DecidedCard) =>
    [
      10,
      async (page: { size: number; number: number }) => {
        const result = await apiClient.get(paths(about).list, {
          ...query(name),
          [`filter[${filter}][${name === 'waiting' ? 'isnull' : 'notnull'}]`]: '',
          sort: order === 'new' ? `-${sort}` : sort,
          page,
        })
        // One that is decided meanwhile is missing there, and moves all that follow: then the page is asked for again.
        await Promise.allSettled(underWay)
        return result
      },
      read,
    ] as const

  /** Others decide, too, and more has come: what is on screen is read again, and stays until then. */
  async function refreshDecisions(context: Context): Promise<void> {
    const { about, lists } = context.state
    if (!about) return
    await Promise.all([
      readCounts(context, about),
      ...(['waiting', 'finished'] as const).map((name) =>
        readAgain(context as never, lists[name], ...reading(context, name, about)),
      ),
    ])
  }

  return {
    state: () => createState<Item>(),
    mutations,
    settle(context: Context, settled: Settled) {
      const { state, commit } = context
      const { about, id } = settled
      const isGone =
        id && isSame(state.about, about) && !state.lists.waiting.items.some((held) => held.id === id)
      countReads.change()
      commit('settle', settled)
      if (isGone) return void readCounts(context, about).catch(reportFault)
      const waiting = id ? undefined : 0
      commit('courses/countDecision', { cardId: about.cardId, key, waiting }, { root: true })
    },
    /** Before all that waits is decided on at once: resolves with whether something has come that the user hasn't seen. */
    async hasNews(context: Context, about: DecidedCard): Promise<boolean> {
      const { waiting } = context.state.counts
      const { items, hasMore } = context.state.lists.waiting
      await refreshDecisions(context)
      const { about: open, counts, lists } = context.state
      if (!isSame(open, about) || (!items.length && hasMore) || counts.waiting > waiting) return true
      const known = lists.waiting.items.map(({ id }) => items.some((held) => held.id === id))
      // What follows stood on the next page before.
      const end = hasMore ? known.lastIndexOf(true) + 1 : 0
      return known.slice(0, end || undefined).includes(false)
    },
    /** Runs a decision in an action. After a refusal, for somebody else was faster, the lists are read again. */
    async decide<Result>(
      { commit }: Context,
      about: DecidedCard,
      run: () => Promise<Result>,
    ): Promise<Result> {
      const decision = run()
      underWay.add(decision)
      try {
        return await decision
      } catch (failure) {
        if (!isOutage(Object(failure))) commit('restartDecisions', about)
        throw failure
      } finally {
        underWay.delete(decision)
      }
    },
    actions: {
      /** The next page of one of the lists. With the first one comes how much there is. */
      async fetchDecisions(context: Context, name: Decided) {
        const { about, lists } = context.state
        if (!about) return
        const list = lists[name]
        if (!list.items.length) void readCounts(context, about).catch(reportFault)
        const readPage = () => readOn(context as never, list, ...reading(context, name, about))
        const items = await readPage()
        // Where some were decided, the server has pulled the others forward: most of the page is held already.
        if (list.hasMore && items.length < 5) await readPage()
        tellCourse(context, about)
      },
      refreshDecisions,
    },
  }
}
