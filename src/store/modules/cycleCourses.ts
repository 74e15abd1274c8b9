import type { ListedCourse } from '@/domain/courses'
import { path } from '@/helpers/path'
import type { Query } from '@/services/http'
import { fetchInto } from '../fetchInto'

/** Courses for all who take part in a cycle, or for one result of its questionnaire. */
interface CourseSet {
  id: number
  $courses?: ListedCourse[]
  $levelingFormRule?: { id: number }
}

interface State {
  cycleCourses: CourseSet[]
}

const mutations = {
  setCycleCourses: (state: State, sets: CourseSet[]) => void (state.cycleCourses = sets),
}

/** What a cycle has its participants study. */
export default {
  namespaced: true,
  belongsTo: 'institution' as const,
  state: (): State => ({ cycleCourses: [] }),
  getters: { getAll: (state: State) => state.cycleCourses },
  mutations,
  actions: {
    fetchAll: fetchInto(
      mutations,
      'setCycleCourses',
      'cycle_courses',
      ({ cycleId, params }: { cycleId: number | string; params?: Query }) => [
        path`cycles/${cycleId}/cycle_courses`,
        params,
      ],
    ),
  },
}
