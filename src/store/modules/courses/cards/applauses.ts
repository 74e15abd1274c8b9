import type { Person } from '@/domain/people'
import { apiClient } from '@/services/clients'
import type { ApiDocument } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { growList, readOn, startList, type PagedList } from '../../../pagedList'
import { ask } from '../../../send'
import type { ModuleContext } from '../../../typing'
import { cardPath, type About } from './comments'

/** Somebody who has applauded an activity, and how often. */
export interface Applauder extends Person {
  meta: { totalApplauses: number }
}

interface State {
  /** The activity whose applause is shown. */
  place: string
  users: PagedList<Applauder>
}

const mutations = {
  growList,
  /** Shows that of another activity, or all anew. */
  resetUsers: (state: State, about: About) =>
    void Object.assign(state, { place: cardPath(about), users: startList() }),
  setApplause({ place, users }: State, { about, user }: { about: About; user: Applauder }) {
    if (place === cardPath(about)) users.items = [user, ...users.items.filter(({ id }) => id !== user.id)]
  },
}

type Context = ModuleContext<State, object, typeof mutations>

const readAll = (result: { data: ApiDocument }) => readResource<Applauder[]>(result, 'users')!

/** Who applauds an activity. */
export default {
  namespaced: true,
  state: (): State => ({ place: '', users: startList() }),
  getters: { getUsers: (state: State) => state.users },
  mutations,

  actions: {
    /** Resolves with how often the user has applauded it by now. */
    async create({ commit, rootGetters }: Context, about: About): Promise<number> {
      const result = await ask(apiClient.post(`${cardPath(about)}/applauses`))
      const { times } = readResource<{ times: number }>(result, 'applauses')!
      const { id, name, email, thumbUrl } = rootGetters.getUser
      const user = { id: Number(id), name, email, thumbUrl, meta: { totalApplauses: times } }
      commit('setApplause', { about, user })
      return times
    },

    fetchUsers: (context: Context, about: About) =>
      readOn(
        context,
        context.state.users,
        5,
        (page) => apiClient.get(`${cardPath(about)}/users`, { sort: '-_total_applauses', page }),
        readAll,
      ),
  },
}
