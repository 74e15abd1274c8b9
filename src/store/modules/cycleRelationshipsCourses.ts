import type { ListedCourse } from '@/domain/courses'
import type { CourseSet } from '@/domain/cycleWizard'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { HttpResult } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { ask } from '../send'
import { setProperty } from '../setProperty'
import { sendRemoval } from '../sharedRecords'
import type { ModuleContext } from '../typing'
import { reads } from './cycleCourses'
import { explainBegun } from './settingsCycles'

type Context = ModuleContext<object, object, typeof mutations>

interface Change {
  cycleId: number | string
  cycleCourse: CourseSet
  courseIds: number[]
}

const mutations = { setProperty }

const placeOf = ({ cycleId, cycleCourse }: Change) =>
  path`cycles/${cycleId}/cycle_courses/${cycleCourse.id}/relationships/courses`

const linksTo = ({ courseIds }: Change) => courseIds.map((id) => ({ type: 'courses', id }))

/** The list can have been read again since the request was sent. */
function show(
  { commit, rootGetters }: Context,
  { cycleCourse }: Change,
  change: (courses: ListedCourse[]) => ListedCourse[],
) {
  reads.change()
  const object = rootGetters['cycleCourses/getAll'].find(({ id }) => id === cycleCourse.id) ?? cycleCourse
  commit('setProperty', { object, key: '$courses', value: change(object.$courses ?? []) })
}

/** Which courses belong to one list of a cycle. */
export default {
  namespaced: true as const,
  mutations,
  actions: {
    async create(context: Context, change: Change): Promise<HttpResult> {
      const result = await ask(apiClient.post(placeOf(change), { data: linksTo(change) }))
      show(context, change, () => readResource<ListedCourse[]>(result, 'courses')!)
      return result
    },

    async delete(context: Context, change: Change): Promise<HttpResult> {
      const data = linksTo(change).map((link) => JSON.stringify(link))
      const result = await sendRemoval(apiClient.delete(placeOf(change), { data })).catch(explainBegun)
      show(context, change, (courses) => courses.filter(({ id }) => !change.courseIds.includes(id)))
      return result
    },
  },
}
