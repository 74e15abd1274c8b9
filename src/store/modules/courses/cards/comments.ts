import type { Person } from '@/domain/people'
import { addRecord } from '@/helpers/ids'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { isOutage, type ApiDocument, type ApiResource } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import {
  growList,
  readAgain,
  readOn,
  renewList,
  startList,
  type Growth,
  type PagedList,
} from '../../../pagedList'
import { ask } from '../../../send'
import { isDeleted, sendRemoval } from '../../../sharedRecords'
import type { ModuleContext } from '../../../typing'

type Id = number | string

/** Whose comments: in the stage of a process its people talk among themselves. */
export interface About {
  courseId: Id
  cardId: Id
  stageId?: Id
}

/** A text without markup, and what answers it. */
export interface CourseComment {
  id: number
  text: string
  createdAt: string
  $author?: Person
  replyCount: number
  /** Those read so far. An answer has none. */
  $replies: PagedList<CourseComment>
}

/** What somebody is writing, and whom it answers. */
export interface CommentDraft {
  text: string
  parent?: { id: number; author: string }
  isSending: boolean
  /** A try may have served, though its answer was lost: then the comment is newer than this one. */
  lostAfter?: number
}

interface State {
  /** The activity whose comments are shown. */
  place: string
  comments: PagedList<CourseComment>
  /** By the activity. */
  drafts: Record<string, CommentDraft>
}

export const cardPath = ({ courseId, cardId, stageId }: About) =>
  (stageId ? path`course_stages/${stageId}/` : '') + path`courses/${courseId}/course_cards/${cardId}`

const commentsOf = (about: About) => `${cardPath(about)}/comments`
const repliesOf = (about: About, parentId: number) => commentsOf(about) + path`/${parentId}/replies`

const withAuthor = { include: 'author', fields: { users: 'thumb_url,name,email' } }
const newestFirst = { ...withAuthor, sort: '-created_at' }
const pagesOf = (address: string) => (page: { size: number; number: number }) =>
  apiClient.get(address, { ...newestFirst, page })

type Answered = Omit<CourseComment, 'replyCount' | '$replies'> & { $comments?: unknown[] }

function take({ $comments = [], ...comment }: Answered): CourseComment {
  return { ...comment, replyCount: $comments.length, $replies: startList($comments.length > 0) }
}
const readAll = (result: { data: ApiDocument }) => readResource<Answered[]>(result, 'comments')!.map(take)

async function post(address: string, text: string) {
  const query = '?include=author&fields[users]=thumb_url,name,email'
  const result = await ask(apiClient.post(address + query, { data: { attributes: { text } } }))
  return take(readResource<Answered>(result, 'comments')!)
}

async function findLost(address: string, text: string, authorId: Id, lostAfter: number) {
  const query = { ...newestFirst, filter: { author_id: { eq: authorId } }, page: { size: 1 } }
  const [last] = readAll(await ask(apiClient.get(address, query)))
  return last?.text === text && last.id > lostAfter ? last : undefined
}

const newestId = ({ comments }: State) =>
  Math.max(0, ...comments.items.flatMap(({ id, $replies }) => [id, ...$replies.items.map(({ id }) => id)]))

const emptyDraft: CommentDraft = { text: '', isSending: false }

interface Written {
  about: About
  comment: CourseComment
}
interface Removed {
  about: About
  commentId: number
}
interface Answering {
  parentCommentId: number
}

const without = ({ items }: PagedList<CourseComment>, removedId: number) =>
  items.filter(({ id }) => id !== removedId)

/** It can be on its way while the comments of another activity are shown. */
const isShown = ({ place }: State, about: About) => place === cardPath(about)

const findParent = (state: State, { about, parentCommentId }: Answering & { about: About }) =>
  isShown(state, about) ? state.comments.items.find(({ id }) => id === parentCommentId) : undefined

/** Than all that were read. */
const isOlder = (held: readonly CourseComment[], { id }: CourseComment) =>
  held.length > 0 && held.every((comment) => comment.id > id)

/** The newest come first. */
const reachesOldest = (held: readonly CourseComment[], now: readonly CourseComment[]) =>
  held.every(({ id }) => id >= now.at(-1)!.id)

const mutations = {
  growList,
  /** However many are new: the list ends where it did, and whoever reads there keeps his place. */
  renewList(state: State, { list, items, hasMore }: Growth<CourseComment>) {
    const known = items.filter((comment) => !isOlder(list.items, comment))
    renewList(state, { list, items: known, hasMore: hasMore || known.length < items.length })
  },
  /** Shows those of another activity, or all of them anew. */
  reset: (state: State, about: About) =>
    void Object.assign(state, { place: cardPath(about), comments: startList() }),

  add(state: State, { about, comment }: Written) {
    if (isShown(state, about)) state.comments.items = addRecord(state.comments.items, comment)
  },
  remove(state: State, { about, commentId }: Removed) {
    if (isShown(state, about)) state.comments.items = without(state.comments, commentId)
    // Nobody can answer it any more.
    const draft = state.drafts[cardPath(about)]
    if (draft?.parent?.id === commentId) draft.parent = undefined
  },
  addReply(state: State, { comment, ...place }: Written & Answering) {
    const parent = findParent(state, place)
    if (!parent) return
    parent.$replies.items = addRecord(parent.$replies.items, comment)
    parent.replyCount++
  },
  removeReply(state: State, { commentId, ...place }: Removed & Answering) {
    const parent = findParent(state, place)
    if (!parent) return
    parent.$replies.items = without(parent.$replies, commentId)
    parent.replyCount--
  },

  write({ drafts }: State, { about, ...change }: Partial<CommentDraft> & { about: About }) {
    const place = cardPath(about)
    drafts[place] = { ...emptyDraft, ...drafts[place], ...change }
  },
  forgetDraft: ({ drafts }: State, about: About) => void delete drafts[cardPath(about)],
}

type Context = ModuleContext<State, object, typeof mutations>

/** The server has it. Whom its writer answers next may be chosen by now. */
function endDraft({ state, commit }: Pick<Context, 'state' | 'commit'>, about: About, parentId?: number) {
  const next = state.drafts[cardPath(about)]?.parent
  commit('forgetDraft', about)
  if (next && next.id !== parentId) commit('write', { about, parent: next })
}

/** What is said of an activity, and what the user is writing about it. */
export default {
  namespaced: true,
  state: (): State => ({ place: '', comments: startList(), drafts: {} }),

  getters: {
    get: (state: State) => state.comments,
    getDraft:
      ({ drafts }: State) =>
      (about: About): CommentDraft =>
        drafts[cardPath(about)] ?? emptyDraft,
  },

  mutations,

  actions: {
    fetch: (context: Context, about: About) =>
      readOn(context, context.state.comments, 10, pagesOf(commentsOf(about)), readAll),

    /** Others may have gone on. What was read so far is read again, answers included. */
    async follow(context: Context, about: About) {
      const { comments } = context.state
      const keepReplies = (comment: CourseComment) => {
        const held = comments.items.find(({ id }) => id === comment.id)
        return held?.$replies.items.length ? { ...comment, $replies: held.$replies } : comment
      }
      const read = (result: { data: ApiDocument }) => readAll(result).map(keepReplies)
      await readAgain(context, comments, 10, pagesOf(commentsOf(about)), read, reachesOldest)
      const answered = comments.items.filter(({ $replies }) => $replies.items.length)
      await Promise.all(
        answered.map(({ id, $replies }) =>
          readAgain(context, $replies, 3, pagesOf(repliesOf(about, id)), readAll, reachesOldest),
        ),
      )
    },

    async fetchReplies(context: Context, { comment, ...about }: About & { comment: CourseComment }) {
      try {
        return await readOn(context, comment.$replies, 3, pagesOf(repliesOf(about, comment.id)), readAll)
      } catch (failure) {
        if (isDeleted(failure)) context.commit('remove', { about, commentId: comment.id })
        throw failure
      }
    },

    async create({ commit }: Context, { text, ...about }: About & { text: string }) {
      const comment = await post(commentsOf(about), text)
      commit('add', { about, comment })
      return comment
    },

    async createReply(
      { commit }: Context,
      { text, parentCommentId, ...about }: About & Answering & { text: string },
    ) {
      const comment = await post(repliesOf(about, parentCommentId), text)
      commit('addReply', { about, parentCommentId, comment })
      return comment
    },

    /** Sends what was written about an activity. As long as the server hasn't taken it, it stays there. */
    async sendDraft(
      { state, commit, dispatch, rootGetters }: Context,
      about: About,
    ): Promise<CourseComment | undefined> {
      const { text, parent, isSending, lostAfter } = state.drafts[cardPath(about)] ?? emptyDraft
      if (!text || isSending) return undefined
      const parentCommentId = parent?.id
      const address = parentCommentId ? repliesOf(about, parentCommentId) : commentsOf(about)
      const newest = lostAfter ?? newestId(state)
      // The page can go before the answer comes.
      commit('write', { about, isSending: true, lostAfter: newest })
      try {
        let comment =
          lostAfter === undefined
            ? undefined
            : await findLost(address, text, rootGetters.getUser.id!, lostAfter)
        if (comment && parentCommentId) commit('addReply', { about, parentCommentId, comment })
        else if (comment) commit('add', { about, comment })
        else if (parentCommentId)
          comment = await dispatch(
            'courses/cards/comments/createReply',
            { ...about, text, parentCommentId },
            { root: true },
          )
        else comment = await dispatch('courses/cards/comments/create', { ...about, text }, { root: true })
        endDraft({ state, commit }, about, parentCommentId)
        return comment
      } catch (failure) {
        // Somebody else may have signed in by now.
        if (!state.drafts[cardPath(about)]?.isSending) throw failure
        const isInDoubt = isOutage(Object(failure))
        commit('write', { about, parent, isSending: false, lostAfter: isInDoubt ? newest : undefined })
        if (parent && isDeleted(failure)) commit('remove', { about, commentId: parent.id })
        throw failure
      }
    },

    /** The page of this `draft` can have gone once the server had it. Tells whether it was so: then nobody sends it again. */
    async forgetSent(
      context: Context,
      { about, draft: { text, parent, lostAfter } }: { about: About; draft: CommentDraft },
    ): Promise<boolean> {
      if (lostAfter === undefined) return false
      const address = parent ? repliesOf(about, parent.id) : commentsOf(about)
      const isSent = await findLost(address, text, context.rootGetters.getUser.id!, lostAfter)
      const now = context.state.drafts[cardPath(about)]
      if (!isSent || now?.text !== text || now.isSending) return false
      endDraft(context, about, parent?.id)
      return true
    },

    async delete({ commit }: Context, { commentId, ...about }: About & { commentId: number }) {
      await sendRemoval(apiClient.delete(commentsOf(about) + path`/${commentId}`))
      commit('remove', { about, commentId })
      return true
    },

    async deleteReply(
      { commit }: Context,
      { replyId, parentCommentId, ...about }: About & Answering & { replyId: number },
    ) {
      await sendRemoval(apiClient.delete(repliesOf(about, parentCommentId) + path`/${replyId}`))
      commit('removeReply', { about, parentCommentId, commentId: replyId })
      return true
    },

    async didUserComment({ rootGetters }: ModuleContext, about: About): Promise<boolean> {
      const query = { page: { size: 1 }, filter: { author_id: { eq: rootGetters.getUser.id } } }
      const { data } = await ask(apiClient.get(commentsOf(about), query))
      return (data.data as ApiResource[]).length > 0
    },

    async didUserReply(_: object, about: About): Promise<boolean> {
      const { data } = await ask(apiClient.get(`${cardPath(about)}/my_comment_replies_counter`))
      return Number((data.data as ApiResource | null)?.meta?.comment_reply_count ?? 0) > 0
    },
  },
}
