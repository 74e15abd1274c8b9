import { path } from '@/helpers/path'
import { atRoot } from '@/services/clients'
import type { ApiResource } from '@/services/http'
import { fetchInto } from '../fetchInto'

interface State {
  serverJob: Partial<ApiResource>
}

const mutations = {
  setServerJob: (state: State, job: ApiResource) => void (state.serverJob = job),
}

/** What the server does in the background, as it says itself: `attributes.status` is "complete" at the end. */
export default {
  namespaced: true,
  belongsTo: 'user' as const,
  state: (): State => ({ serverJob: {} }),
  getters: { get: (state: State) => state.serverJob },
  mutations,
  actions: {
    fetch: fetchInto(
      mutations,
      'setServerJob',
      ({ data }) => data,
      (id: number | string) => [path`jobs/${id}`, {}, atRoot],
    ),
  },
}
