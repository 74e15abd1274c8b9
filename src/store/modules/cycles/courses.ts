import type { ListedCourse } from '@/domain/courses'
import { path } from '@/helpers/path'
import { fetchInto } from '../../fetchInto'

interface State {
  courses: ListedCourse[]
}

const mutations = {
  setCourses: (state: State, courses: ListedCourse[]) => void (state.courses = courses),
}

/** The courses of a cycle, with what waits in them for its mentor. */
export default {
  namespaced: true as const,
  state: (): State => ({ courses: [] }),
  getters: { getAll: (state: State) => state.courses },
  mutations,
  actions: {
    fetchAll: fetchInto(mutations, 'setCourses', 'courses', (cycleId: number | string) => [
      path`cycles/${cycleId}/mentor/courses`,
    ]),
  },
}
