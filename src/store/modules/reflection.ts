import { path } from '@/helpers/path'
import type { ApiResource } from '@/services/http'
import { fetchInto } from '../fetchInto'
import { ofProcess } from '../ofProcess'
import {
  createRatedState,
  ratedActions,
  ratedMutations,
  type CriterionComment,
  type RatedState,
} from '../ratedStage'

interface State extends RatedState {
  /** The one that was read by itself. */
  comment: Partial<CriterionComment>
}

const rated = ratedMutations('reflectionId', 'self_reflection')

const mutations = {
  setRates: rated.setRates,
  updateArrayRates: rated.updateArrayRates,
  clearRates: rated.clearRates,
  setReflectionComments: rated.setComments,
  setReflectionComment: (state: State, resource: ApiResource) => void (state.comment = rated.read(resource)),
  addReflectionComment: rated.addComment,
  updateReflectionComment: rated.updateComment,
  deleteReflectionComment: rated.deleteComment,
  clearComments: (state: State) => void (state.comments = []),
  clearComment: (state: State) => void (state.comment = {}),
  updateStageReflectionComment: rated.updateStageComment,
  clearStageComment: rated.clearStageComment,
}

/** How participants rate themselves; otherwise as `feedback`. */
export default {
  namespaced: true as const,
  belongsTo: 'process' as const,
  state: (): State => ({ ...createRatedState(), comment: {} }),
  getters: {
    getRates: (state: State) => state.rates,
    getComments: (state: State) => state.comments,
    getComment: (state: State) => state.comment,
    getStageComment: (state: State) => state.stageComment,
  },
  mutations,
  actions: {
    ...ratedActions('selfReflections', 'reflectionId', 'stageId', {
      setComments: 'setReflectionComments',
      addComment: 'addReflectionComment',
      updateComment: 'updateReflectionComment',
      deleteComment: 'deleteReflectionComment',
      updateStageComment: 'updateStageReflectionComment',
    }),

    fetchComment: ofProcess(
      fetchInto(
        mutations,
        'setReflectionComment',
        ({ data }) => data,
        ({ reflectionId, commentId }: Record<'reflectionId' | 'commentId', number | string>) => [
          path`self_reflections/${reflectionId}/comments/${commentId}`,
        ],
      ),
    ),
  },
}
