import { findCourseSet, type CourseSet, type CourseSetPlace } from '@/domain/cycleWizard'
import { addRecord } from '@/helpers/ids'
import { latest } from '@/helpers/latest'
import { path } from '@/helpers/path'
import { createTurns } from '@/helpers/turns'
import { apiClient } from '@/services/clients'
import type { HttpResult, Query } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { fetchInto } from '../fetchInto'
import { ask } from '../send'
import type { ModuleContext } from '../typing'

interface State {
  cycleCourses: CourseSet[]
}

type Context = ModuleContext<State, object, typeof mutations>

interface Addition {
  cycleId: number | string
  courseIds: number[]
  /** None for everybody. */
  levelingFormRuleId?: number | null
  /** Written into the path as it is. */
  params?: string
}

/** What is written meanwhile, they don't know of. */
export const reads = latest()

const turns = new Map<string, ReturnType<typeof createTurns>>()
let leaving = new AbortController()

/** One request at a time for each list: the next one has to know what the last has made of it. */
function inTurn<Result>({ cycleId, ruleId }: CourseSetPlace, write: () => Promise<Result>): Promise<Result> {
  const key = `${cycleId}/${ruleId}`
  if (!turns.has(key)) turns.set(key, createTurns(1))
  return turns.get(key)!(leaving.signal, write)
}

const mutations = {
  setCycleCourses: (state: State, sets: CourseSet[]) => void (state.cycleCourses = sets),
  addCycleCourses: (state: State, set: CourseSet) =>
    void (state.cycleCourses = addRecord(state.cycleCourses, set)),
}

/** What a cycle has its participants study. */
export default {
  namespaced: true as const,
  belongsTo: 'institution' as const,
  state: (): State => ({ cycleCourses: [] }),
  /** What still waits would go to the wrong place. */
  stop() {
    leaving.abort({ ok: false, problem: 'CANCEL_ERROR' } satisfies HttpResult)
    leaving = new AbortController()
    turns.clear()
  },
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
      reads,
    ),

    /** Begins a list. */
    async create(
      { commit }: Context,
      { cycleId, courseIds, levelingFormRuleId = null, params = '' }: Addition,
    ): Promise<HttpResult> {
      const relationships = {
        courses: { data: courseIds.map((id) => ({ type: 'courses', id })) },
        leveling_form_rule: { data: { type: 'leveling_form_rules', id: levelingFormRuleId } },
      }
      const place = path`cycles/${cycleId}/cycle_courses` + params
      const result = await ask(apiClient.post(place, { data: { relationships } }))
      reads.change()
      commit('addCycleCourses', readResource<CourseSet>(result, 'cycle_courses')!)
      return result
    },

    /** Adds courses to a list, which may have to be begun. */
    add(
      { state, dispatch }: Context,
      { courseIds, ...place }: CourseSetPlace & { courseIds: number[] },
    ): Promise<HttpResult> {
      const { cycleId, ruleId } = place
      return inTurn(place, () => {
        const cycleCourse = findCourseSet(state.cycleCourses, place)
        if (cycleCourse) {
          const addition = { cycleId, cycleCourse, courseIds }
          return dispatch('cycleRelationshipsCourses/create', addition, { root: true })
        }
        const params = '?include=courses,cycle,leveling_form_rule'
        const list = { cycleId, courseIds, levelingFormRuleId: ruleId, params }
        return dispatch('cycleCourses/create', list, { root: true })
      })
    },

    async remove(
      { state, dispatch }: Context,
      { courseIds, ...place }: CourseSetPlace & { courseIds: number[] },
    ): Promise<void> {
      await inTurn(place, async () => {
        const cycleCourse = findCourseSet(state.cycleCourses, place)
        const removal = { cycleId: place.cycleId, cycleCourse: cycleCourse!, courseIds }
        if (cycleCourse) await dispatch('cycleRelationshipsCourses/delete', removal, { root: true })
      })
    },
  },
}
