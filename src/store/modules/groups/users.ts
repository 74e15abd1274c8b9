import { path } from '@/helpers/path'
import type { Query } from '@/services/http'
import type { ResourceRecord } from '@/services/jsonApi'
import { fetchInto } from '../../fetchInto'

interface State {
  users: ResourceRecord[]
}

const mutations = {
  setUsers: (state: State, users: ResourceRecord[]) => void (state.users = users),
}

/** The people of one team. */
export default {
  namespaced: true,
  state: (): State => ({ users: [] }),
  getters: { all: (state: State) => state.users },
  mutations,
  actions: {
    list: fetchInto(
      mutations,
      'setUsers',
      'users',
      ({ group, params }: { group: { id: number | string }; params: Query }) => [
        path`groups/${group.id}/users`,
        params,
      ],
    ),
  },
}
