import type { ListedCourse } from '@/domain/courses'
import { path } from '@/helpers/path'
import { fetchInto } from '../fetchInto'
import { ofProcess } from '../ofProcess'

interface State {
  courses: ListedCourse[]
}

const mutations = {
  setCourses: (state: State, courses: ListedCourse[]) => void (state.courses = courses),
}

/** The courses that the open process brings along, with what its participant has made of them. `courses` opens them. */
export default {
  namespaced: true,
  belongsTo: 'process' as const,
  state: (): State => ({ courses: [] }),
  getters: { getAll: (state: State) => state.courses },
  mutations,
  actions: {
    'courses/fetchAll': ofProcess(
      fetchInto(mutations, 'setCourses', 'courses', (stageId: number | string) => [
        path`course_stages/${stageId}/courses`,
      ]),
    ),
  },
}
