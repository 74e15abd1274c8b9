import type { CourseMod } from '@/domain/courses'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { HttpResult } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { ask, send } from '../../send'
import { sendRemoval } from '../../sharedRecords'
import type { ModuleContext } from '../../typing'
import { create, reads, whileSending, write } from './writes'

interface InCourse {
  courseId: number
}
interface Place extends InCourse {
  modId: number
}

const modsOf = ({ courseId }: InCourse) => path`courses/${courseId}/course_mods`
const placeOf = ({ modId, ...course }: Place) => modsOf(course) + path`/${modId}`

const read = (result: HttpResult) => readResource<CourseMod>(result, 'course_mods')!

/** The modules of a course. */
export default {
  namespaced: true,
  actions: {
    create(
      context: ModuleContext,
      { courseId, modData }: InCourse & { modData: Pick<CourseMod, 'name' | 'description'> },
    ) {
      const { name, description } = modData
      const data = { attributes: { name, description } }
      const address = modsOf({ courseId })
      return create(context, {
        address,
        list: ({ $courseMods }) => $courseMods,
        isMade: (mod) => mod.name === name && !mod.$courseCards.length,
        make: () =>
          write(
            context,
            courseId,
            () => ask(apiClient.post(address, { data })),
            (result) => {
              context.commit('courses/setMod', read(result), { root: true })
              context.commit('courses/addMod', read(result), { root: true })
            },
          ),
        takeOver: (id) =>
          context.dispatch(
            'courses/mods/update',
            { courseId, modData: { id, name, description } },
            { root: true },
          ),
      })
    },

    update(
      context: ModuleContext,
      { courseId, modData }: InCourse & { modData: Pick<CourseMod, 'id'> & Partial<CourseMod> },
    ) {
      const { id: modId, name, description, published } = modData
      const data = { attributes: { name, description, published } }
      return write(
        context,
        courseId,
        () => ask(apiClient.put(placeOf({ courseId, modId }), { data })),
        (result) => {
          context.commit('courses/setMod', read(result), { root: true })
          context.commit('courses/editMod', read(result), { root: true })
        },
      )
    },

    delete: (context: ModuleContext, place: Place) =>
      write(
        context,
        place.courseId,
        () => sendRemoval(apiClient.delete(placeOf(place))),
        () => context.commit('courses/removeMod', place.modId, { root: true }),
      ),

    reorder(context: ModuleContext, { courseId, sortedIds }: InCourse & { sortedIds: number[] }) {
      const data = { attributes: { sorted_ids_array: sortedIds } }
      return write(
        context,
        courseId,
        () => send(apiClient.put(`${modsOf({ courseId })}/reorder`, { data })),
        () => context.commit('courses/setModsOrder', sortedIds, { root: true }),
      )
    },

    /** A learner sends the answers of a module. Nothing of it can change after that: what is on its way goes first. */
    finish(context: ModuleContext, place: Place): Promise<HttpResult> {
      const { commit, dispatch, rootGetters } = context
      const mod = rootGetters['courses/get'].$courseMods.find(({ id }) => id === place.modId)
      const cardIds = mod?.$courseCards.map(({ id }) => id) ?? []
      return whileSending(context, cardIds, async () => {
        await dispatch('courses/sendAnswers', cardIds, { root: true })
        const result = await send(apiClient.put(`${placeOf(place)}/finish`))
        reads.change()
        commit('courses/finishMod', place.modId, { root: true })
        return result
      })
    },
  },
}
