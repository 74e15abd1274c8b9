import type { NormalizedRecord } from '@/services/jsonApi'
import type { ModuleContext } from '../../typing'
import type { CycleRecord } from '../cycles'

interface State {
  cycles: CycleRecord[]
  groups: NormalizedRecord[]
  teachers: NormalizedRecord[]
}

const mutations = {
  setCycles: (state: State, cycles: CycleRecord[]) => void (state.cycles = cycles),
  setGroups: (state: State, groups: NormalizedRecord[]) => void (state.groups = groups),
  setTeachers: (state: State, teachers: NormalizedRecord[]) => void (state.teachers = teachers),
}

type Context = ModuleContext<State, object, typeof mutations>

const groupsOf = ({ relationships }: NormalizedRecord) => [relationships?.groups?.data ?? []].flat()

/** What a report can be narrowed down to. */
export default {
  namespaced: true as const,
  state: (): State => ({ cycles: [], groups: [], teachers: [] }),
  getters: {
    cycles: (state: State) => state.cycles,
    groups: (state: State) => state.groups,
    teachers: (state: State) => state.teachers,
  },
  mutations,
  actions: {
    build({ commit }: Context, { cycles, groups, teachers }: State) {
      commit('setCycles', cycles)
      commit('setGroups', groups)
      commit('setTeachers', teachers)
    },
    /** Without a group, all of them. */
    changeTeachersByGroups(
      { commit }: Context,
      {
        teamGroupIds,
        teachers,
      }: { teamGroupIds: readonly (number | string)[]; teachers: NormalizedRecord[] },
    ) {
      const ids = new Set(teamGroupIds.map(String))
      const isIn = (teacher: NormalizedRecord) => groupsOf(teacher).some(({ id }) => ids.has(id))
      commit('setTeachers', ids.size ? teachers.filter(isIn) : [...teachers])
    },
  },
}
