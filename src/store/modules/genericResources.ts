import { sameId } from '@/helpers/ids'
import type { Query } from '@/services/http'
import { readResource, type ResourceRecord } from '@/services/jsonApi'
import { fetchInto } from '../fetchInto'

interface State {
  resources: ResourceRecord[]
}

interface Listing {
  /** Of the records, and the path of the list unless that is given. */
  type: string
  path?: string | null
  params?: Query
}

const mutations = {
  setResource: (state: State, resources: ResourceRecord[]) => void (state.resources = resources),
  addResource: (state: State, resource: ResourceRecord) => void state.resources.push(resource),
  editResource(state: State, resource: ResourceRecord) {
    const index = state.resources.findIndex(({ id }) => sameId(id, resource.id))
    if (index >= 0) state.resources[index] = resource
  },
}

/** The last list that a picker has read, whatever it is a list of. */
export default {
  namespaced: true,
  belongsTo: 'institution' as const,
  state: (): State => ({ resources: [] }),
  getters: { getAll: (state: State) => state.resources },
  mutations,
  actions: {
    fetchAll: fetchInto(
      mutations,
      'setResource',
      (data, { type }: Listing) => readResource({ data }, type),
      ({ type, path, params }: Listing) => [path ?? type, params],
    ),
  },
}
