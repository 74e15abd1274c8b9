import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import {
  createRatedState,
  ratedActions,
  ratedMutations,
  type CriterionComment,
  type RatedState,
  type StageComment,
} from '../ratedStage'
import { send } from '../send'

const rated = ratedMutations('feedbackId', 'feedback')

/** How the mentor rates a participant: the levels, a comment on each criterion, and one on all of it. */
export default {
  namespaced: true as const,
  belongsTo: 'process' as const,
  state: createRatedState,
  getters: {
    getRates: (state: RatedState) => state.rates,
    getComments: (state: RatedState) => state.comments,
    getStageComment: (state: RatedState) => state.stageComment,
  },
  mutations: {
    setRates: rated.setRates,
    updateArrayRates: rated.updateArrayRates,
    clearRates: rated.clearRates,
    setFeedbackComments: rated.setComments,
    setFeedbackCommentsDirectly: (state: RatedState, comments: CriterionComment[]) =>
      void (state.comments = comments),
    addFeedbackComment: rated.addComment,
    updateFeedbackComment: rated.updateComment,
    deleteFeedbackComment: rated.deleteComment,
    setStageCommentDirectly: (state: RatedState, comment: StageComment) =>
      void (state.stageComment = comment),
    updateStageFeedbackComment: rated.updateStageComment,
    clearStageComment: rated.clearStageComment,
  },
  actions: {
    ...ratedActions('feedbacks', 'feedbackId', 'feedbackId', {
      setComments: 'setFeedbackComments',
      addComment: 'addFeedbackComment',
      updateComment: 'updateFeedbackComment',
      deleteComment: 'deleteFeedbackComment',
      updateStageComment: 'updateStageFeedbackComment',
    }),

    /** Sends the result to the participant. */
    sendResultEmail: (
      _: unknown,
      {
        stageId,
        format,
        printRateAverage,
      }: { stageId: number | string; format: 'pdf'; printRateAverage: boolean },
    ) =>
      send(
        apiClient.post(path`feedbacks/${stageId}/email`, {
          data: { attributes: { format, print_rate_average: printRateAverage } },
        }),
      ),
  },
}
