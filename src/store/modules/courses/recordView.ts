import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { readResource } from '@/services/jsonApi'
import { ask, send } from '../../send'

/** How a learner stands on an activity. */
export interface ViewRecord {
  finishedAt: string | null
  /** What was reached, in percent. */
  percent: number | null
  /** How often it was sent. */
  recurrency: number | null
}

/** What the server keeps of each activity that a learner has opened. */
export default {
  namespaced: true,
  actions: {
    async fetch(_: object, cardId: number) {
      const result = await ask(apiClient.post('record_views/fetch_record_view', { course_card_id: cardId }))
      const view = readResource<{ id: number; $record?: ViewRecord }>(result, 'record_views')!
      return { ...result, view }
    },

    touch: (_: object, id: number) => send(apiClient.put(path`record_views/${id}/touch`, { id })),

    async finish(_: object, { recordViewId, choiceId }: { recordViewId: number; choiceId?: number }) {
      const address = path`record_views/${recordViewId}/finish_card`
      const result = await ask(apiClient.put(address, { question_choice_id: choiceId }))
      return { ...result, record: readResource<ViewRecord>(result, 'records')! }
    },
  },
}
