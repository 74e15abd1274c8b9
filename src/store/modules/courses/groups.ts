import type { CourseRole } from '@/domain/courses'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { HttpResult } from '@/services/http'
import { ask } from '../../send'
import type { ModuleContext } from '../../typing'

interface Place {
  courseId: number
  userRoleInCourse: CourseRole
}

const placeOf = ({ courseId, userRoleInCourse }: Place) =>
  path`courses/${courseId}/${userRoleInCourse}/relationships/groups`

/** Who takes part in a course, and who moderates it. Each answer tells how many there are by now. */
export default {
  namespaced: true,
  actions: {
    /** Adds groups in one role and takes others out; all others stay. */
    addGroupsToCourse(
      _: ModuleContext,
      {
        groupIds,
        excludedIds,
        ...place
      }: Place & { groupIds: readonly number[]; excludedIds: readonly number[] },
    ): Promise<HttpResult> {
      const data = groupIds.map((id) => ({ type: 'groups', id }))
      return ask(apiClient.put(placeOf(place), { data, excluded_ids: excludedIds.join(',') }))
    },

    /** Nobody is left in that role. */
    deleteGroupsToCourse: (_: ModuleContext, place: Place): Promise<HttpResult> =>
      ask(apiClient.delete(placeOf(place))),
  },
}
