import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { ApiResource } from '@/services/http'
import { ask } from '../../../send'
import type { ModuleContext } from '../../../typing'

type Id = number | string

/** Whose comments: in the stage of a process its people talk among themselves. */
export interface About {
  courseId: Id
  cardId: Id
  stageId?: Id
}

export const cardPath = ({ courseId, cardId, stageId }: About) =>
  (stageId ? path`course_stages/${stageId}/` : '') + path`courses/${courseId}/course_cards/${cardId}`

/** What is said of an activity. */
export default {
  namespaced: true,
  actions: {
    async didUserComment({ rootGetters }: ModuleContext, about: About): Promise<boolean> {
      const query = { page: { size: 1 }, filter: { author_id: { eq: rootGetters.getUser.id } } }
      const { data } = await ask(apiClient.get(`${cardPath(about)}/comments`, query))
      return (data.data as ApiResource[]).length > 0
    },

    async didUserReply(_: object, about: About): Promise<boolean> {
      const { data } = await ask(apiClient.get(`${cardPath(about)}/my_comment_replies_counter`))
      return Number((data.data as ApiResource | null)?.meta?.comment_reply_count ?? 0) > 0
    },
  },
}
