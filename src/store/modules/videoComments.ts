import { addRecord } from '@/helpers/ids'
import { path } from '@/helpers/path'
import type { SocketClient, SocketSubscription } from '@/platform/socketClient'
import { settings } from '@/platform/settings'
import { apiClient } from '@/services/clients'
import { reportFault } from '@/services/failures'
import { isOutage, type ApiDocument, type HttpResult } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { growList, readOn, startList, type PagedList } from '../pagedList'
import { ask } from '../send'
import { sendRemoval } from '../sharedRecords'
import type { ModuleContext } from '../typing'

/** A video of a channel. */
export interface CommentedVideo {
  slug: string
  mediumId: number
}

export interface VideoComment {
  id: number
  text: string
  createdAt: string
  $author?: { id: number; name: string | null; thumbUrl?: string | null }
}

/** What somebody is writing. */
export interface VideoCommentDraft {
  text: string
  isSending?: boolean
  /** A try may have served, though its answer was lost: then the comment is newer than this one. */
  lostAfter?: number
}

interface State {
  /** The video whose comments are shown. */
  place: string
  comments: PagedList<VideoComment>
  total: number
  /** By the video. */
  drafts: Record<string, VideoCommentDraft>
}

const PAGE = 15

const commentsOf = ({ slug, mediumId }: CommentedVideo) => path`channels/${slug}/videos/${mediumId}/comments`

const emptyDraft: VideoCommentDraft = { text: '' }

const newestFirst = { sort: '-created_at', include: 'author' }

const readAll = (result: { data: ApiDocument }) => readResource<VideoComment[]>(result, 'comments')!
const totalOf = ({ data }: { data: ApiDocument }) => Number(data.meta?.total_count ?? 0)

const mutations = {
  growList,
  reset: (state: State, video: CommentedVideo) =>
    void Object.assign(state, { place: commentsOf(video), comments: startList(), total: 0 }),
  setTotal: (state: State, total: number) => void (state.total = total),

  add(state: State, { video, comment }: { video: CommentedVideo; comment: VideoComment }) {
    const { comments, place } = state
    if (place !== commentsOf(video) || comments.items.some(({ id }) => id === comment.id)) return
    comments.items = addRecord(comments.items, comment)
    state.total++
  },
  remove(state: State, { video, id }: { video: CommentedVideo; id: number }) {
    const { comments, place } = state
    if (place !== commentsOf(video)) return
    comments.items = comments.items.filter((comment) => comment.id !== id)
    state.total--
  },
  /** The newest ones as they are now. Where they don't reach what is held, the list begins anew with them. */
  takeNewest(
    state: State,
    { video, newest, hasMore }: { video: CommentedVideo; newest: VideoComment[]; hasMore: boolean },
  ) {
    const { comments, place } = state
    if (place !== commentsOf(video)) return
    const oldest = Math.min(...newest.map(({ id }) => id))
    const isJoined = comments.items.some(({ id }) => id === oldest)
    const older = hasMore && isJoined ? comments.items.filter(({ id }) => id < oldest) : []
    state.comments = { items: [...newest, ...older], hasMore: isJoined ? comments.hasMore : hasMore }
  },

  write({ drafts }: State, { video, ...change }: Partial<VideoCommentDraft> & { video: CommentedVideo }) {
    const place = commentsOf(video)
    drafts[place] = { ...emptyDraft, ...drafts[place], ...change }
  },
  forgetDraft: ({ drafts }: State, video: CommentedVideo) => void delete drafts[commentsOf(video)],
}

type Context = ModuleContext<State, object, typeof mutations>

/** One line for all videos that are opened, from the first one on. */
let socket: Promise<SocketClient> | undefined
let subscription: SocketSubscription | undefined

const CHANNEL = 'Channel::Videos::CommentsChannel'

/** What people say of a channel's video. Whoever watches it as well reads it at once. */
export default {
  namespaced: true,
  belongsTo: 'institution' as const,
  state: (): State => ({ place: '', comments: startList(), total: 0, drafts: {} }),
  getters: {
    get: ({ comments }: State) => comments,
    getTotal: ({ total }: State) => total,
    getDraft:
      ({ drafts }: State) =>
      (video: CommentedVideo): VideoCommentDraft =>
        drafts[commentsOf(video)] ?? emptyDraft,
  },
  mutations,
  stop() {
    void socket?.then((line) => line.close())
    socket = subscription = undefined
  },

  actions: {
    /** Shows those of a video, and hears of new ones. Resolves with what ends that. */
    async open(
      { commit, dispatch, rootGetters }: Context,
      { heard, ...video }: CommentedVideo & { heard(): void },
    ): Promise<() => void> {
      commit('reset', video)
      const address = () => {
        const query = { 'access-token': rootGetters.getToken, email: rootGetters.getUser.email }
        return `${settings.ACTION_CABLE_URL}?${new URLSearchParams(query as Record<string, string>)}`
      }
      socket ??= import('@/platform/socketClient').then(({ openSocket }) => openSocket(address))
      const place = { channel_slug: video.slug, video_id: video.mediumId }
      const own = (await socket).subscribe(CHANNEL, place, {
        reconnected: () => void dispatch('videoComments/refresh', video, { root: true }).catch(reportFault),
        received(message) {
          const comment = readResource<VideoComment>({ data: message as ApiDocument }, 'comments')
          if (!comment) return
          commit('add', { video, comment })
          heard()
        },
      })
      subscription = own
      return () => {
        own.unsubscribe()
        if (subscription === own) subscription = undefined
      }
    },

    /** Older ones, page by page. */
    fetch: (context: Context, video: CommentedVideo): Promise<VideoComment[]> =>
      readOn(
        context,
        context.state.comments,
        PAGE,
        (page) => apiClient.get(commentsOf(video), { ...newestFirst, page }),
        (result) => {
          context.commit('setTotal', totalOf(result))
          return readAll(result)
        },
      ),

    /** What has come while nobody was listening. */
    async refresh({ commit }: Context, video: CommentedVideo): Promise<VideoComment[]> {
      const page = { size: PAGE, number: 1 }
      const result = await ask(apiClient.get(commentsOf(video), { ...newestFirst, page }))
      const newest = readAll(result)
      commit('takeNewest', { video, newest, hasMore: Boolean(result.data.links?.next) })
      commit('setTotal', totalOf(result))
      return newest
    },

    /** Sends what was written about a video. As long as the server hasn't taken it, it stays there. */
    async sendDraft({ state, commit, dispatch, rootGetters }: Context, video: CommentedVideo) {
      const { text, isSending, lostAfter } = state.drafts[commentsOf(video)] ?? emptyDraft
      if (!text.trim() || isSending) return undefined
      const newestId = lostAfter ?? Math.max(0, ...state.comments.items.map(({ id }) => id))
      commit('write', { video, isSending: true })
      try {
        const known =
          lostAfter === undefined ? [] : await dispatch('videoComments/refresh', video, { root: true })
        const isOwn = ({ id, text: said, $author }: VideoComment) =>
          id > newestId && said === text && $author?.id === rootGetters.getUser.id
        let comment = known.find(isOwn)
        if (!comment) {
          const body = { data: { attributes: { text } } }
          const result = await ask(apiClient.post(`${commentsOf(video)}?include=author`, body))
          comment = readResource<VideoComment>(result, 'comments')!
        }
        commit('add', { video, comment })
        commit('forgetDraft', video)
        const { slug: channel_slug, mediumId: video_id } = video
        const announced = { comment_id: comment.id, channel_slug, video_id }
        if (state.place === commentsOf(video)) subscription?.perform('broadcast_created_comment', announced)
        return comment
      } catch (failure) {
        // Somebody else may have signed in by now.
        if (state.drafts[commentsOf(video)]?.isSending) {
          const isInDoubt = isOutage(Object(failure) as HttpResult)
          commit('write', { video, isSending: false, lostAfter: isInDoubt ? newestId : undefined })
        }
        throw failure
      }
    },

    async delete({ commit }: Context, { id, ...video }: CommentedVideo & { id: number }): Promise<void> {
      await sendRemoval(apiClient.delete(commentsOf(video) + path`/${id}`))
      commit('remove', { video, id })
    },
  },
}
