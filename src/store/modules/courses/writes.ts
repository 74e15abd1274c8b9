import type { Course } from '@/domain/courses'
import { latest } from '@/helpers/latest'
import { persist } from '@/platform/connection'
import { isOutage, type HttpResult } from '@/services/http'
import { savingFlag } from '../../savingFlag'
import type { ModuleContext } from '../../typing'

/** Reads of the open course. What is written meanwhile, they don't know of. */
export const reads = latest()

const saving = savingFlag()

/** While answers are being sent, whatever else is said of them would be too late. */
export async function whileSending<Result>(
  { commit }: Pick<ModuleContext, 'commit'>,
  cardIds: number[],
  request: () => Promise<Result>,
): Promise<Result> {
  commit('courses/addSending', cardIds, { root: true })
  try {
    return await request()
  } finally {
    commit('courses/removeSending', cardIds, { root: true })
  }
}

/** Whatever an editor writes of courses shows in one flag. What comes of it is shown while that course is open. */
export async function write<Result extends HttpResult>(
  { commit, rootGetters }: Pick<ModuleContext, 'commit' | 'rootGetters'>,
  courseId: number,
  request: () => Promise<Result>,
  show: (result: Result) => void = () => {},
): Promise<Result> {
  const result = await saving((isSaving) => commit('courses/setSaving', isSaving, { root: true }), request)
  reads.change()
  if (rootGetters['courses/get'].id === courseId) {
    show(result)
    commit('courses/updateDate', new Date(), { root: true })
  }
  return result
}

/** The creation whose answer was lost last, and what was there before it. The server may have carried it out. */
let unanswered: { address: string; known: number[] } | undefined

interface Creation<Item> {
  courseId: number
  address: string
  /** What is there already, of what is made here. */
  list(course: Course): Item[] | undefined
  /** Looks as if this had made it. */
  isMade(item: Item): boolean
  make(): Promise<HttpResult>
  takeOver(id: number): Promise<HttpResult>
}

/**
 * Makes something in a course, once. When no answer comes, the course is read again as soon as that works, so that nothing
 * stands there unseen; and the next try takes over what the last one has made.
 */
export async function create<Item extends { id: number }>(
  { dispatch, rootGetters }: Pick<ModuleContext, 'dispatch' | 'rootGetters'>,
  { courseId, address, list, isMade, make, takeOver }: Creation<Item>,
): Promise<HttpResult> {
  const items = () => list(rootGetters['courses/get']) ?? []
  const refresh = async () => {
    if (rootGetters['courses/get'].id === courseId)
      await dispatch('courses/refresh', undefined, { root: true })
  }
  if (unanswered?.address === address) {
    const { known } = unanswered
    await refresh()
    unanswered = undefined
    const made = items().find((item) => !known.includes(item.id) && isMade(item))
    if (made) return takeOver(made.id)
  }
  const known = items().map(({ id }) => id)
  try {
    return await make()
  } catch (failure) {
    if (isOutage(failure as HttpResult)) {
      unanswered = { address, known }
      void persist(new AbortController().signal, refresh).catch(() => {})
    }
    throw failure
  }
}
