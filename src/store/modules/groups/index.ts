import { normalizeDocument, type NormalizedIndex, type NormalizedRecord } from '@/services/jsonApi'
import { fetchInto } from '../../fetchInto'
import type { Query } from '@/services/http'
import { findTeachers, recordsOf } from '../../normalizedLists'
import type { RootGetters } from '../../typing'
import users from './users'

interface State {
  /** The last list, by type and id. */
  normalizedGroups: NormalizedIndex
}

const valuesOf = (type: string) => (state: State) => recordsOf(state.normalizedGroups, type)

const mutations = {
  setNormalizedGroups: (state: State, groups: NormalizedIndex) => void (state.normalizedGroups = groups),
}

/** Groups that a page asks for by any filter, with what comes along. */
export default {
  namespaced: true,
  belongsTo: 'institution' as const,
  modules: { users },
  state: (): State => ({ normalizedGroups: {} }),
  getters: {
    all: (state: State) => [...valuesOf('nodeGroups')(state), ...valuesOf('teamGroups')(state)],
    nodeGroups: valuesOf('nodeGroups'),
    teamGroups: valuesOf('teamGroups'),
    users: valuesOf('users'),
    cycles: valuesOf('cycles'),
    roles: valuesOf('roles'),
    /** The people who take part in the current institution. */
    teachers: (state: State, _: unknown, __: unknown, rootGetters: RootGetters): NormalizedRecord[] =>
      findTeachers(state.normalizedGroups, rootGetters.getCurrentInstitution.id),
  },
  mutations,
  actions: {
    list: fetchInto(mutations, 'setNormalizedGroups', normalizeDocument, (params?: Query) => [
      'groups',
      params,
    ]),
  },
}
