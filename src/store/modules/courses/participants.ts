import type { CourseEvaluation, ParticipantFigures } from '@/domain/grading'
import type { Person } from '@/domain/people'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { ApiDocument, Query } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { growList, readAgain, readOn, renewList, startList, type PagedList } from '../../pagedList'
import { ask } from '../../send'
import type { ModuleContext } from '../../typing'

/** Somebody who takes a course, with how far they and their moderator are. */
export interface CourseParticipant extends Person {
  status?: string | null
  meta: ParticipantFigures
  /** The first one says who has taken them on. */
  $courseEvaluations?: CourseEvaluation[]
}

interface State {
  /** What is narrowed down how: of another list nothing is left. */
  query: Query
  participants: PagedList<CourseParticipant>
}

const mutations = {
  growList,
  renewList,
  restart: (state: State, query: Query) => void Object.assign(state, { query, participants: startList() }),
  /** Somebody has changed, or is gone from the list. */
  replace({ participants }: State, { id, now }: { id: number; now?: CourseParticipant }) {
    participants.items = participants.items.flatMap((one) => (one.id === id ? (now ?? []) : one))
  },
}

const request = (courseId: number, query: Query) =>
  apiClient.get(path`courses/${courseId}/participants`, { ...query, include: 'course_evaluations' })
const read = (result: { data: ApiDocument }) => readResource<CourseParticipant[]>(result, 'users')!

type Context = ModuleContext<State, object, typeof mutations>

/** How the list is read. */
const reading = (courseId: number, query: Query) =>
  [
    10,
    (page: { size: number; number: number }) => request(courseId, { sort: 'name', ...query, page }),
    read,
  ] as const

/** Those who take a course, for its moderators: a page at a time for tables, and as one list that grows. */
export default {
  namespaced: true,
  state: (): State => ({ query: {}, participants: startList() }),
  getters: { getParticipants: ({ participants }: State) => participants },
  mutations,
  actions: {
    async requestParticipants(_: object, { courseId, params }: { courseId: number; params: Query }) {
      const result = await ask(request(courseId, params))
      return { ...result, records: read(result) }
    },

    fetchMore(context: Context, courseId: number): Promise<CourseParticipant[]> {
      const { query, participants } = context.state
      return readOn(context, participants, ...reading(courseId, query))
    },
    /** All that is held. */
    refreshAll(context: Context, courseId: number): Promise<void> {
      const { query, participants } = context.state
      return readAgain(context, participants, ...reading(courseId, query))
    },

    /** The user has graded somebody on the list, who may not belong there any more. */
    async refresh(
      { commit, state }: Context,
      { courseId, participant: { id, name, email } }: { courseId: number; participant: CourseParticipant },
    ): Promise<void> {
      const { query, participants } = state
      const about = { 'filter[name,email][like]': `%${email ?? name}%`, page: { number: 1, size: 100 } }
      const result = await ask(request(courseId, { ...query, ...about }))
      if (state.participants === participants)
        commit('replace', { id, now: read(result).find((one) => one.id === id) })
    },
  },
}
