import { findCard, type Course, type CourseCard } from '@/domain/courses'
import { isInProgress, type UploadQueueItem } from '@/domain/uploads'
import { sameId } from '@/helpers/ids'
import { path } from '@/helpers/path'
import { persist } from '@/platform/connection'
import { apiClient, atInstitution } from '@/services/clients'
import { ErrorForUser } from '@/services/failures'
import type { HttpResult } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { ask, send } from '../../../send'
import { isDeleted, itemDeleted, sendRemoval } from '../../../sharedRecords'
import type { ModuleContext, RootGetters } from '../../../typing'
import { attachActions, type Attachment } from '../../videoUpload/attachVideos'
import type { ViewRecord } from '../recordView'
import { create, include as wholeCourse, reads, whileSending, write, writeOnce } from '../writes'
import applauses from './applauses'
import comments, { cardPath, type About } from './comments'

interface InMod {
  courseId: number
  modId: number
}
interface Place extends InMod {
  cardId: number
}
/** With the names of the server. */
type Params = Record<string, unknown>

/** What every answer about a card brings along. */
const include = '?include=question,question.choices,medium'

const cardsOf = ({ courseId, modId }: InMod) => path`courses/${courseId}/course_mods/${modId}/course_cards`
const placeOf = (card: Place) => cardsOf(card) + path`/${card.cardId}`

/** Puts the card of an answer into the course that is open by now. */
const take =
  ({ commit }: ModuleContext, modId: number) =>
  (result: HttpResult) =>
    commit(
      'courses/putCard',
      { modId, card: readResource<CourseCard>(result, 'course_cards')! },
      { root: true },
    )

attachActions['courses/cards/saveVideo'] = (dispatch, attachment) =>
  dispatch('courses/cards/saveVideo', attachment)

/** Ends with the session. */
let leaving = new AbortController()

/** How long a learner looks at what ends by itself. */
const GLANCE = 5000

/** That counts, whatever the line is like, and wherever the learner is by then. */
async function complete({ dispatch, rootGetters }: ModuleContext, cardId: number, time: number) {
  const { signal } = leaving
  try {
    const open = () => dispatch('courses/cards/open', cardId, { root: true })
    const { id: recordViewId } = await persist(signal, open)
    await new Promise((resolve) => setTimeout(resolve, time))
    if (findCard(rootGetters['courses/get'], cardId)?.finished) return
    await persist(signal, () => dispatch('courses/cards/finish', { cardId, recordViewId }, { root: true }))
  } catch (failure) {
    if (!signal.aborted) throw failure
  }
}

const uploadsOf = ({ getVideoUploadQueue }: RootGetters) =>
  getVideoUploadQueue.filter(
    (item) => item.relationship?.type === 'course' && (isInProgress(item) || item.status === 'transcoding'),
  )

/** The activities of a course. */
export default {
  namespaced: true as const,
  modules: { applauses, comments },
  /** Whoever has signed out sees nothing more. */
  stop() {
    leaving.abort()
    leaving = new AbortController()
  },

  getters: {
    getCardUpload:
      (_: object, __: object, ___: object, rootGetters: RootGetters) =>
      (cardId: number): UploadQueueItem | undefined =>
        uploadsOf(rootGetters).find(({ relationship }) => sameId(relationship!.id, cardId)),
    totalUploads: (_: object, __: object, ___: object, rootGetters: RootGetters): number =>
      uploadsOf(rootGetters).length,
  },

  actions: {
    create: (context: ModuleContext, { params, ...mod }: InMod & { params: Params }): Promise<HttpResult> =>
      create(context, {
        address: cardsOf(mod),
        list: ({ $courseMods }) => $courseMods.find(({ id }) => id === mod.modId)?.$courseCards,
        isMade: ({ cardType, title, $question }) => cardType === params.card_type && !title && !$question,
        make: () =>
          write(
            context,
            mod.courseId,
            () => ask(apiClient.post(cardsOf(mod) + include, { data: { attributes: params } })),
            take(context, mod.modId),
          ),
        takeOver: (cardId) =>
          context.dispatch('courses/cards/update', { ...mod, cardId, params }, { root: true }),
      }),

    update: (context: ModuleContext, { params, ...card }: Place & { params: Params }) =>
      write(
        context,
        card.courseId,
        () => ask(apiClient.patch(placeOf(card) + include, { data: { attributes: params } })),
        take(context, card.modId),
      ),

    delete: (context: ModuleContext, card: Place) =>
      write(
        context,
        card.courseId,
        () => sendRemoval(apiClient.delete(placeOf(card))),
        () => context.commit('courses/removeCard', card.cardId, { root: true }),
      ),

    /** Removes one that was just made, unless somebody else `isIn` it by now. Resolves with whether it stays. */
    async discard(
      { commit, dispatch }: ModuleContext,
      { isIn, ...place }: Place & { isIn: (card: CourseCard) => boolean },
    ): Promise<boolean> {
      // Another course can be open by now.
      const request = ask(apiClient.get(path`courses/${place.courseId}`, { include: wholeCourse }))
      const result = await request.catch((failure) => {
        if (!isDeleted(failure)) throw failure
      })
      // It is gone with its course.
      if (!result) return false
      const card = findCard(readResource<Course>(result, 'courses')!, place.cardId)
      if (card && isIn(card)) {
        commit('courses/putCard', { modId: place.modId, card }, { root: true })
        return true
      }
      await dispatch('courses/cards/delete', place, { root: true })
      return false
    },

    reorder: (
      context: ModuleContext,
      { params, ...mod }: InMod & { params: { sorted_ids_array: number[] } },
    ) =>
      write(
        context,
        mod.courseId,
        () => send(apiClient.put(`${cardsOf(mod)}/reorder`, { data: { attributes: params } })),
        () =>
          context.commit(
            'courses/setCardsOrder',
            { modId: mod.modId, ids: params.sorted_ids_array },
            { root: true },
          ),
      ),

    /** An upload can end long after its course was closed: it says itself where it belongs. */
    async saveVideo(
      context: ModuleContext,
      { relationshipId, newRelationship, data, institutionId }: Attachment,
    ): Promise<HttpResult> {
      const cardId = Number(relationshipId)
      const open = context.rootGetters['courses/get']
      const courseId = Number(data?.courseId ?? open.id)
      const holder = open.$courseMods.find(({ $courseCards }) => $courseCards.some(({ id }) => id === cardId))
      const modId = Number(data?.modId ?? holder?.id)
      if (!courseId || !modId) throw new ErrorForUser('Não foi possível identificar o módulo deste card.')
      const [{ id }] = [newRelationship].flat()
      const address = `${placeOf({ courseId, modId, cardId })}/relationships/videos${include}`
      const body = { data: { type: 'video', id } }
      const request = () => ask(apiClient.patch(address, body, atInstitution(institutionId!)))
      // An upload tries for ever what is merely cancelled: it has to hear that its place is gone.
      return writeOnce(context, courseId, request, take(context, modId)).catch((failure) => {
        throw isDeleted(failure) ? itemDeleted() : failure
      })
    },

    /** Those of the user's groups who have opened it. */
    fellowGroupViewers: (_: object, card: Place) =>
      ask(apiClient.get(`${placeOf(card)}/fellow_group_viewers`)),

    /** How often it was applauded and commented on. */
    fetchStats: (_: object, about: About) => ask(apiClient.get(`${cardPath(about)}/stats`)),

    /** A learner opens one. Resolves with what the server keeps of that. */
    async open({ commit, dispatch }: ModuleContext, cardId: number) {
      const { view } = await dispatch('courses/recordView/fetch', cardId, { root: true })
      commit('courses/setAttempts', { cardId, attempts: view.$record?.recurrency ?? 0 }, { root: true })
      return view
    },

    /** It was played to its end. */
    end: (context: ModuleContext, cardId: number): Promise<void> => complete(context, cardId, 0),

    /** A learner opens what is done a moment later. */
    glance: (context: ModuleContext, cardId: number): Promise<void> => complete(context, cardId, GLANCE),

    /**
     * A learner has played it to its end, or sends his answers: those on their way go first. `isRepeated` says that the same
     * ones were sent before, without an answer: they can have arrived, and cost no further attempt then.
     */
    finish: (
      context: ModuleContext,
      { cardId, isRepeated, ...view }: { cardId: number; recordViewId?: number; isRepeated?: boolean },
    ): Promise<ViewRecord> =>
      whileSending(context, [cardId], async () => {
        const { commit, dispatch, rootGetters } = context
        const root = { root: true } as const
        const recordViewId = view.recordViewId ?? (await dispatch('courses/cards/open', cardId, root)).id
        await dispatch('courses/sendAnswers', [cardId], root)
        const known = findCard(rootGetters['courses/get'], cardId)?.attempts ?? 0
        const former = isRepeated && (await dispatch('courses/recordView/fetch', cardId, root)).view.$record
        const hasArrived = former && (former.recurrency ?? 0) > known
        const record = hasArrived
          ? former
          : (await dispatch('courses/recordView/finish', { recordViewId }, root)).record
        reads.change()
        commit('courses/takeResult', { cardId, record }, root)
        return record
      }),
  },
}
