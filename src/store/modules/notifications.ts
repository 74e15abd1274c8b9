import type { NotificationRecord } from '@/domain/notifications'
import { cloudDocumentDb } from '@/platform/documentDb'
import type { RootContext, RootGetters } from '../typing'

interface FeedDetails {
  id: string
  totalUnread: number
}

interface State {
  details: FeedDetails | null
  /** The one that is loaded next. */
  nextPage: number
  loaded: boolean
  loading: boolean
  failed: boolean
  stopPagination: boolean
  /** Each page by its number, from 1 on, the newest record first. */
  [page: `notifications_${number}`]: NotificationRecord[] | undefined
}

type Context = RootContext<State>

const PAGE_SIZE = 8
const PATIENCE = 15_000

const pageKey = (page: number) => `notifications_${page}` as const

const feedOf = ({ getUser, getCurrentInstitution }: RootGetters) =>
  `notification_center/user_${getUser.id}_institution_${getCurrentInstitution.id}`

/** What ends the watching of each page, by its number, and of the details. */
const pages = new Map<number, () => void>()
let stopDetails = () => {}

/**
 * Watches a page of a feed. A newer notification pushes the last one out of the query:
 * it stays on the page, which is then watched with room for one more.
 */
function watchPage(
  feed: string,
  after: string | undefined,
  deliver: (records: NotificationRecord[]) => void,
  fail: (error: unknown) => void,
): () => void {
  let shown: NotificationRecord[] = []
  let stop = watch(PAGE_SIZE)

  function watch(limit: number) {
    const query = { collection: `${feed}/notifications`, newestBy: 'createdAt', limit, after }
    const receive = (records: NotificationRecord[]) => {
      const ids = new Set(records.map(({ id }) => id))
      const last = records.length === limit ? records[limit - 1] : undefined
      const pushedOut = shown.filter(
        ({ id, createdAt }) => last && createdAt <= last.createdAt && !ids.has(id),
      )
      shown = [...records, ...pushedOut]
      if (pushedOut.length) {
        stop()
        stop = watch(shown.length)
      }
      deliver(shown)
    }
    return cloudDocumentDb.watchQuery(
      query,
      (records) => receive(records as unknown as NotificationRecord[]),
      fail,
    )
  }

  return () => stop()
}

/** The notifications of the signed-in user in the current institution, live and page by page. */
export default {
  belongsTo: 'institution' as const,

  state: (): State => ({
    details: null,
    nextPage: 1,
    loaded: false,
    loading: false,
    failed: false,
    stopPagination: false,
  }),

  getters: {
    notificationNextPage: (state: State): number => state.nextPage,
    isNotificationLoaded: (state: State): boolean => state.loaded,
    isNotificationLoading: (state: State): boolean => state.loading,
    isNotificationFailed: (state: State): boolean => state.failed,
    notificationStopPagination: (state: State): boolean => state.stopPagination,
    getNotificationsDetail: (state: State): Partial<FeedDetails> => state.details ?? {},
    getNotifications(state: State): NotificationRecord[] {
      // When one is deleted, the first of the next page moves up: for a moment it stands on both.
      const records = new Map<string, NotificationRecord>()
      for (let page = 1; state[pageKey(page)]; page++) {
        for (const record of state[pageKey(page)]!)
          if (!records.has(record.id)) records.set(record.id, record)
      }
      return [...records.values()]
    },
  },

  mutations: {
    setNotificationsDetail: (state: State, details: FeedDetails | null) => void (state.details = details),
    setNotificationPage(state: State, { page, records }: { page: number; records: NotificationRecord[] }) {
      state[pageKey(page)] = records
    },
    createNewNotificationArray: (state: State) => void (state[pageKey(state.nextPage)] = []),
    increaseNotificationPagination: (state: State) => void state.nextPage++,
    resetNotificationPagination(state: State, fromPage: number = 1) {
      Object.assign(state, {
        nextPage: fromPage,
        loading: false,
        loaded: false,
        failed: false,
        stopPagination: false,
      })
    },
    setStopNotificationPagination: (state: State, isOver: boolean) => void (state.stopPagination = isOver),
    setNotificationLoading: (state: State, isLoading: boolean) =>
      void Object.assign(state, { loading: isLoading, failed: false }),
    setNotificationLoaded: (state: State, isLoaded: boolean) => void (state.loaded = isLoaded),
    setNotificationFailed: (state: State) => void Object.assign(state, { loading: false, failed: true }),
  },

  actions: {
    /** Loads the next page and keeps it up to date. */
    async bindNotifications({ state, getters, commit }: Context): Promise<void> {
      if (state.loading) return
      const page = state.nextPage
      const former = state[pageKey(page - 1)]
      if (former && former.length < PAGE_SIZE) return commit('setStopNotificationPagination', true)

      commit('createNewNotificationArray')
      commit('setNotificationLoading', true)
      const feed = feedOf(getters)
      const isCurrent = () => feed === feedOf(getters)

      await new Promise<void>((settle) => {
        function deliver(records: NotificationRecord[]) {
          clearTimeout(patience)
          settle()
          if (!isCurrent()) return
          commit('setNotificationPage', { page, records })
          if (page !== state.nextPage) return
          if (records.length) commit('increaseNotificationPagination')
          else commit('setStopNotificationPagination', true)
          commit('setNotificationLoading', false)
          commit('setNotificationLoaded', true)
        }
        function fail(error: unknown) {
          clearTimeout(patience)
          settle()
          console.error(error)
          if (isCurrent() && page === state.nextPage) commit('setNotificationFailed')
        }

        pages.get(page)?.()
        const patience = setTimeout(fail, PATIENCE, new Error('The notifications are out of reach.'))
        const stop = watchPage(feed, former?.at(-1)?.id, deliver, fail)
        pages.set(page, () => {
          clearTimeout(patience)
          stop()
          settle()
        })
      })
    },

    unbindNotifications({ commit }: Context, fromPage: number = 1): void {
      if (!pages.has(fromPage)) return
      for (const [page, stop] of pages) {
        if (page < fromPage) continue
        stop()
        pages.delete(page)
        commit('setNotificationPage', { page, records: [] })
      }
      commit('resetNotificationPagination', fromPage)
    },

    bindNotificationsDetail({ getters, commit }: Context): Promise<void> {
      const feed = feedOf(getters)
      return new Promise((settle) => {
        stopDetails()
        stopDetails = cloudDocumentDb.watchDocument(
          feed,
          (details) => {
            if (feed === feedOf(getters))
              commit('setNotificationsDetail', (details ?? null) as FeedDetails | null)
            settle()
          },
          (error) => {
            console.error(error)
            settle()
          },
        )
      })
    },

    unbindNotificationsDetail({ commit }: Context): void {
      stopDetails()
      commit('setNotificationsDetail', null)
    },

    updateNotification(
      { getters }: Context,
      { id, data }: { id: string; data: Partial<NotificationRecord> },
    ): Promise<void> {
      return cloudDocumentDb.update({ [`${feedOf(getters)}/notifications/${id}`]: data }).catch(console.error)
    },

    updateNotificationDetail({ getters }: Context, data: Partial<FeedDetails>): Promise<void> {
      return cloudDocumentDb.update({ [feedOf(getters)]: { ...data } }).catch(console.error)
    },

    async setAllNotificationsAsRead({ getters }: Context): Promise<void> {
      const collection = `${feedOf(getters)}/notifications`
      try {
        const unread = await cloudDocumentDb.getQuery({ collection, where: { read: false } })
        await cloudDocumentDb.update(
          Object.fromEntries(unread.map(({ id }) => [`${collection}/${id}`, { read: true }])),
        )
      } catch (error) {
        console.error(error)
      }
    },
  },
}
