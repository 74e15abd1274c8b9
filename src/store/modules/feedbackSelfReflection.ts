import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { ApiResource } from '@/services/http'
import { ask } from '../send'
import type { ModuleContext } from '../typing'

interface State {
  /** The last one that was asked for: its `job_id` tells when the file is at `file_name`. */
  resultPdf: Partial<ApiResource>
}

interface Wish {
  stageId: number | string
  /** As it stands in paths. */
  stageType: string
  /** The file tells the development rate, too. */
  printRateAverage: boolean
}

const mutations = {
  setResultPdf: (state: State, result: ApiResource) => void (state.resultPdf = result),
}

type Context = ModuleContext<State, object, typeof mutations>

/** The result of a feedback or a self-reflection as a file, which the server makes in the background. */
export default {
  namespaced: true as const,
  belongsTo: 'institution' as const,
  state: (): State => ({ resultPdf: {} }),
  getters: { getResultPdf: (state: State) => state.resultPdf },
  mutations,
  actions: {
    async createResultPdf({ commit }: Context, { stageId, stageType, printRateAverage }: Wish) {
      const attributes = { print_rate_average: printRateAverage }
      const request = apiClient.post<{ data: ApiResource }>(path`${stageType}/${stageId}/result_pdf`, {
        data: { attributes },
      })
      const result = await ask(request)
      commit('setResultPdf', result.data.data)
      return result
    },
  },
}
