import type { Person } from '@/domain/people'
import { latest } from '@/helpers/latest'
import { path } from '@/helpers/path'
import { readReferences } from '@/helpers/readReferences'
import { persist } from '@/platform/connection'
import type { openSocket, SocketClient } from '@/platform/socketClient'
import { settings } from '@/platform/settings'
import { apiClient } from '@/services/clients'
import { ErrorForUser, reportFault } from '@/services/failures'
import { isOutage, type ApiDocument, type HttpResult } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { growList, readOn, startList, type PagedList } from '../pagedList'
import { ask } from '../send'
import { isDeleted, sendRemoval } from '../sharedRecords'
import type { ModuleContext } from '../typing'
import { joinTalk, type VideoTalk } from '../videoTalk'

/** A video of a channel. */
export interface CommentedVideo {
  channelId: number
  slug: string
  mediumId: number
}

export interface VideoComment {
  id: number
  text: string
  createdAt: string
  $author?: Person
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
  /** With those that are still to be read. */
  total: number
  /** By the video. */
  drafts: Record<string, VideoCommentDraft>
}

const PAGE = 15

const addressOf = ({ slug, mediumId }: CommentedVideo) => path`channels/${slug}/videos/${mediumId}/comments`
/** Whatever the channel is called by then. */
const placeOf = ({ channelId, mediumId }: CommentedVideo) => `${channelId}/${mediumId}`

const emptyDraft: VideoCommentDraft = { text: '' }

const newestFirst = { sort: '-created_at', include: 'author' }

const take = (comment: VideoComment) => ({ ...comment, text: readReferences(comment.text) })
const readAll = (result: { data: ApiDocument }) => readResource<VideoComment[]>(result, 'comments')!.map(take)
const totalOf = ({ data }: { data: ApiDocument }) => Number(data.meta?.total_count ?? 0)

const newestId = ({ comments }: State) => comments.items.reduce((newest, { id }) => Math.max(newest, id), 0)

interface NewestPage {
  video: CommentedVideo
  newest: VideoComment[]
  hasMore: boolean
  total: number
  /** What is newer than this one has come after it was asked for. */
  since: number
}

const mutations = {
  growList,
  reset: (state: State, video: CommentedVideo) =>
    void Object.assign(state, { place: placeOf(video), comments: startList(), total: 0 }),
  setTotal: (state: State, total: number) => void (state.total = total),

  add(state: State, { video, comment }: { video: CommentedVideo; comment: VideoComment }) {
    const { comments, place } = state
    if (place !== placeOf(video) || comments.items.some(({ id }) => id === comment.id)) return
    // Into the same list: while many are writing, older ones that are on their way still arrive.
    comments.items.push(comment)
    state.total++
  },
  remove(state: State, { video, id }: { video: CommentedVideo; id: number }) {
    const { comments, place } = state
    if (place !== placeOf(video) || !comments.items.some((comment) => comment.id === id)) return
    comments.items = comments.items.filter((comment) => comment.id !== id)
    state.total--
  },
  /** Where they don't reach what is held, the list begins anew with them. */
  takeNewest(state: State, { video, newest, hasMore, total, since }: NewestPage) {
    const { comments, place } = state
    if (place !== placeOf(video)) return
    const known = new Set(newest.map(({ id }) => id))
    const oldest = Math.min(...known)
    const isJoined = hasMore && comments.items.some(({ id }) => id === oldest)
    const others = comments.items.filter(
      ({ id }) => !known.has(id) && (id > since || (isJoined && id < oldest)),
    )
    Object.assign(comments, { items: [...newest, ...others], hasMore: isJoined ? comments.hasMore : hasMore })
    state.total = total
  },

  write({ drafts }: State, { video, ...change }: Partial<VideoCommentDraft> & { video: CommentedVideo }) {
    const place = placeOf(video)
    drafts[place] = { ...emptyDraft, ...drafts[place], ...change }
  },
  forgetDraft: ({ drafts }: State, video: CommentedVideo) => void delete drafts[placeOf(video)],
}

type Context = ModuleContext<State, object, typeof mutations>

/** Rejects where another channel stands at the address, or none: it can hold the same video. */
const findChannel = (dispatch: Context['dispatch'], { channelId, slug }: CommentedVideo) =>
  dispatch('readChannel', { id: channelId, slug }, { root: true })

/** Where nothing is found, the channel itself may be gone, or only the video: the failure says which. */
async function within<T>({ dispatch }: Context, video: CommentedVideo, reading: Promise<T>): Promise<T> {
  try {
    return await reading
  } catch (failure) {
    if (!isDeleted(failure)) throw failure
    await findChannel(dispatch, video)
    throw Object.assign(new ErrorForUser('Este vídeo não está mais neste canal.'), { status: 404 })
  }
}

/** One line for all videos that are opened, from the first one on. */
let socket: SocketClient | undefined
/** About the open video. */
let talk: (VideoTalk & { place: string; watching: AbortController }) | undefined

/** What is being sent is announced first. */
function leaveTalk({ drafts }: State) {
  talk?.watching.abort()
  if (talk && !drafts[talk.place]?.isSending) talk.end()
  talk = undefined
}

/** What is being read doesn't know what was deleted meanwhile. */
const reads = latest()

/** What people say of a channel's video. Whoever watches it as well reads it at once. */
export default {
  namespaced: true,
  belongsTo: 'institution' as const,
  state: (): State => ({ place: '', comments: startList(), total: 0, drafts: {} }),
  getters: {
    get: ({ comments }: State) => comments,
    getTotal: ({ comments: { items, hasMore }, total }: State) =>
      hasMore ? Math.max(total, items.length) : items.length,
    getDraft:
      ({ drafts }: State) =>
      (video: CommentedVideo): VideoCommentDraft =>
        drafts[placeOf(video)] ?? emptyDraft,
  },
  mutations,
  stop() {
    talk?.watching.abort()
    socket?.close()
    socket = talk = undefined
  },

  actions: {
    /** Shows those of a video, and hears of new ones. Resolves once they can be read without missing any. */
    open(
      { state, commit, dispatch, rootGetters }: Context,
      { video, connect }: { video: CommentedVideo; connect: typeof openSocket },
    ): Promise<void> {
      leaveTalk(state)
      commit('reset', video)
      socket ??= connect(() => {
        const query = { 'access-token': rootGetters.getToken, email: rootGetters.getUser.email }
        return `${settings.ACTION_CABLE_URL}?${new URLSearchParams(query as Record<string, string>)}`
      })
      const watching = new AbortController()
      const { signal } = watching
      const joined = joinTalk(socket, video, {
        received(message) {
          const comment = readResource<VideoComment>({ data: message as ApiDocument }, 'comments')
          if (!comment) return
          joined.heard(comment.id)
          commit('add', { video, comment: take(comment) })
        },
        missed() {
          if (signal.aborted) return
          const read = () => dispatch('videoComments/refresh', video, { root: true })
          // Where there are none, they may have failed: the list begins anew.
          if (!state.comments.items.length) commit('reset', video)
          else persist(signal, read).catch((failure) => signal.aborted || reportFault(failure))
        },
      })
      talk = { ...joined, place: placeOf(video), watching }
      return joined.ready
    },

    close({ state }: Context, video: CommentedVideo) {
      if (talk?.place === placeOf(video)) leaveTalk(state)
    },

    /** Older ones, page by page. By now another video may be open. */
    async fetch(context: Context, video: CommentedVideo): Promise<VideoComment[]> {
      const { place, comments } = context.state
      if (place !== placeOf(video)) return []
      const request = (page: { size: number; number: number }) =>
        apiClient.get(addressOf(video), { ...newestFirst, page })
      const reading = readOn(context, comments, PAGE, request, (result) => {
        context.commit('setTotal', totalOf(result))
        return readAll(result)
      })
      return within(context, video, reading)
    },

    /** What has come while nobody was listening. */
    async refresh(context: Context, video: CommentedVideo): Promise<VideoComment[]> {
      const { state, commit } = context
      let since = 0
      const reading = reads.read(() => {
        since = newestId(state)
        const page = { size: PAGE, number: 1 }
        return ask(apiClient.get(addressOf(video), { ...newestFirst, page }))
      })
      const [result, isNewest] = await within(context, video, reading)
      const newest = readAll(result)
      const hasMore = Boolean(result.data.links?.next)
      if (isNewest) commit('takeNewest', { video, newest, hasMore, total: totalOf(result), since })
      return newest
    },

    /** Sends what was written about a video. As long as the server hasn't taken it, it stays there. */
    async sendDraft(context: Context, video: CommentedVideo): Promise<VideoComment | undefined> {
      const { state, commit, dispatch, rootGetters } = context
      const place = placeOf(video)
      const { text: written, isSending, lostAfter } = state.drafts[place] ?? emptyDraft
      const text = written.trim()
      if (!text || isSending) return undefined
      const own = talk?.place === place ? talk : undefined
      const newest = lostAfter ?? newestId(state)
      const isThis = ({ id, text: said, $author }: VideoComment) =>
        id > newest && said === readReferences(text) && $author?.id === rootGetters.getUser.id
      commit('write', { video, isSending: true })
      try {
        let comment =
          lostAfter === undefined
            ? undefined
            : (await dispatch('videoComments/refresh', video, { root: true })).find(isThis)
        if (!comment) {
          await findChannel(dispatch, video)
          const body = { data: { attributes: { text } } }
          const sending = ask(apiClient.post(`${addressOf(video)}?include=author`, body))
          const result = await within(context, video, sending)
          comment = take(readResource<VideoComment>(result, 'comments')!)
        }
        commit('add', { video, comment })
        commit('forgetDraft', video)
        own?.announce(comment.id)
        return comment
      } catch (failure) {
        // Somebody else may have signed in by now.
        if (state.drafts[place]?.isSending) {
          const isInDoubt = isOutage(Object(failure) as HttpResult)
          commit('write', { video, isSending: false, lostAfter: isInDoubt ? newest : undefined })
        }
        throw failure
      } finally {
        if (own !== talk) own?.end()
      }
    },

    async delete(
      { commit, dispatch }: Context,
      { id, ...video }: CommentedVideo & { id: number },
    ): Promise<void> {
      await findChannel(dispatch, video)
      await sendRemoval(apiClient.delete(addressOf(video) + path`/${id}`))
      reads.change()
      commit('remove', { video, id })
    },
  },
}
