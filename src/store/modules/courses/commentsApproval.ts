import type { Person } from '@/domain/people'
import { mayHaveServed } from '@/domain/signIn'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { ErrorForUser } from '@/services/failures'
import type { HttpResult } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { decisions, type DecidedCard, type Decisions } from '../../decisions'
import { send } from '../../send'
import { isTaken } from '../../sharedRecords'
import type { ModuleContext } from '../../typing'

/** What a participant has said of an activity. */
export interface JudgedComment {
  id: number
  text: string
  createdAt: string
  $author?: Person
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
  key: 'commentsToApprove',
})

const { mutations } = comments

type Context = ModuleContext<Decisions<JudgedComment>, object, typeof mutations>

const judge = (address: string, approved: boolean): Promise<HttpResult> =>
  send(apiClient.post(`${address}/approval_comments`, { data: { attributes: { approved } } }))

/** How comments were decided on, as long as the answer to that is missing. */
const unanswered = new WeakMap<JudgedComment, boolean>()

/** The server takes it once: where the answer was lost, it can be told again. */
async function judgeOne(address: string, comment: JudgedComment, approved: boolean) {
  try {
    await judge(address + path`/comments/${comment.id}`, approved)
  } catch (failure) {
    if (mayHaveServed(Object(failure))) unanswered.set(comment, approved)
    if (!isTaken(failure) || unanswered.get(comment) !== approved) throw failure
  }
}

/** Comments that other learners see once somebody has approved them. */
export default {
  namespaced: true,
  state: comments.state,
  getters: { getComments: (state: Decisions<JudgedComment>) => state },
  mutations,

  actions: {
    ...comments.actions,

    async approveComment(
      context: Context,
      { comment, about, approve }: { comment: JudgedComment; about: DecidedCard; approve: boolean },
    ) {
      const { courseId, cardId } = about
      try {
        await comments.decide(context, about, async () => {
          await judgeOne(path`courses/${courseId}/course_cards/${cardId}`, comment, approve)
          comments.settle(context, { about, id: comment.id, isKept: approve })
        })
      } catch (failure) {
        throw isTaken(failure) ? new ErrorForUser('Este comentário já tinha sido avaliado.') : failure
      }
    },

    /** All that wait, as long as the user knows of them. Whatever became of it, the lists are read again. */
    async approveAll(context: Context, { about, approve }: { about: DecidedCard; approve: boolean }) {
      if (await comments.hasNews(context, about))
        throw new ErrorForUser('Há comentários que você ainda não viu. Confira a lista antes de decidir.')
      const { courseId, cardId, cycleId } = about
      const cycle = cycleId ? path`cycles/${cycleId}/mentor/` : ''
      try {
        await comments.decide(context, about, async () => {
          await judge(cycle + path`courses/${courseId}/course_cards/${cardId}`, approve)
          comments.settle(context, { about })
        })
      } finally {
        context.commit('restartDecisions', about)
      }
    },
  },
}
