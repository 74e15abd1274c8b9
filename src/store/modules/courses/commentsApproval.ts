import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { HttpResult } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { decisions, type DecidedCard, type Decisions } from '../../decisions'
import { send } from '../../send'
import type { ModuleContext } from '../../typing'

/** What a participant has said of an activity. */
export interface JudgedComment {
  id: number
  text: string
  createdAt: string
  $author?: { id: number; name: string | null; thumbUrl?: string | null }
}

const comments = decisions<JudgedComment>({
  paths({ courseId, cardId, cycleId }) {
    const place = cycleId
      ? path`cycles/${cycleId}/mentor/courses/${courseId}/course_cards/${cardId}/approval`
      : path`courses/${courseId}/grader/course_cards/${cardId}/participants`
    return { list: `${place}/comments`, stats: `${place}/stats` }
  },
  filter: 'approval_comments.id',
  sort: 'created_at',
  query: () => ({ include: 'author' }),
  read: (result) => readResource<JudgedComment[]>(result, 'comments')!,
})

const { mutations } = comments

type Context = ModuleContext<Decisions<JudgedComment>, object, typeof mutations>

const judge = (address: string, approved: boolean): Promise<HttpResult> =>
  send(apiClient.post(`${address}/approval_comments`, { data: { attributes: { approved } } }))

/** Comments that other learners see once somebody has approved them. */
export default {
  namespaced: true,
  state: comments.state,
  getters: { getComments: (state: Decisions<JudgedComment>) => state },
  mutations,

  actions: {
    ...comments.actions,

    async approveComment(
      { commit }: Context,
      { comment, about, approve }: { comment: JudgedComment; about: DecidedCard; approve: boolean },
    ) {
      const { courseId, cardId } = about
      await judge(path`courses/${courseId}/course_cards/${cardId}/comments/${comment.id}`, approve)
      commit('decide', { about, id: comment.id, item: approve ? comment : undefined })
      commit('courses/countDecision', { cardId, key: 'commentsToApprove' }, { root: true })
    },

    /** All that wait. The lists are read again by whoever shows them. */
    async approveAll({ commit }: Context, { about, approve }: { about: DecidedCard; approve: boolean }) {
      const { courseId, cardId, cycleId } = about
      const cycle = cycleId ? path`cycles/${cycleId}/mentor/` : ''
      await judge(cycle + path`courses/${courseId}/course_cards/${cardId}`, approve)
      commit('courses/countDecision', { cardId, key: 'commentsToApprove', isAll: true }, { root: true })
    },
  },
}
