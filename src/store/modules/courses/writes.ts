import type { Course } from '@/domain/courses'
import { latest } from '@/helpers/latest'
import { isOutage, type HttpResult } from '@/services/http'
import { savingFlag } from '../../savingFlag'
import { createOnce, isDeleted, itemDeleted, readOnceOnline } from '../../sharedRecords'
import type { ModuleContext } from '../../typing'

/** All that stands below a course. */
export const include =
  'course_mods,course_mods.course_cards,course_mods.course_cards.question,course_mods.course_cards.answers,course_mods.course_cards.media,course_mods.course_cards.question.choices,course_mods.course_cards.medium,course_mods.course_cards.course_card_evaluated'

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

/** Its types would go round in a circle: what actions resolve with comes from here. */
type Context = Pick<ModuleContext, 'commit' | 'rootGetters'> & { dispatch: unknown }

/** What is shown may be wrong: a write without an answer can have served, and somebody else can have deleted things. */
function readAgain({ dispatch, rootGetters }: Context, courseId: number) {
  reads.change()
  return readOnceOnline(`courses/${courseId}`, async () => {
    if (rootGetters['courses/get'].id === courseId)
      await (dispatch as ModuleContext['dispatch'])('courses/refresh', undefined, { root: true })
  })
}

/** Whatever an editor writes of courses shows in one flag. What comes of it is shown while that course is open. */
export async function write<Result extends HttpResult>(
  context: Context,
  courseId: number,
  request: () => Promise<Result>,
  show: (result: Result) => void = () => {},
  isAgain = false,
): Promise<Result> {
  const { commit, dispatch, rootGetters } = context
  try {
    const result = await saving((isSaving) => commit('courses/setSaving', isSaving, { root: true }), request)
    reads.change()
    if (rootGetters['courses/get'].id === courseId) {
      show(result)
      commit('courses/updateDate', new Date(), { root: true })
    }
    return result
  } catch (failure) {
    if (isOutage(Object(failure) as HttpResult) || isDeleted(failure)) void readAgain(context, courseId)
    if (!isDeleted(failure)) throw failure
    const follow = (dispatch as ModuleContext['dispatch'])('courses/follow', courseId, { root: true })
    const isThere = await follow.catch(() => {
      throw failure
    })
    if (!isThere) throw { ok: false, problem: 'CANCEL_ERROR' } satisfies HttpResult
    // What stands between us and the server can answer so, too. What is gone isn't found a second time either.
    if (isAgain) throw itemDeleted()
    return write(context, courseId, request, show, true)
  }
}

interface Creation<Item> {
  address: string
  /** What is there already, of what is made here. */
  list(course: Course): Item[] | undefined
  /** Looks as if this had made it. */
  isMade(item: Item): boolean
  make(): Promise<HttpResult>
  takeOver(id: number): Promise<HttpResult>
}

/** Makes something in a course, once. */
export const create = <Item extends { id: number }>(
  context: Pick<ModuleContext, 'dispatch' | 'rootGetters'>,
  { address, list, isMade, make, takeOver }: Creation<Item>,
): Promise<HttpResult> => {
  const items = () => list(context.rootGetters['courses/get']) ?? []
  return createOnce(context, {
    place: address,
    known: items(),
    async read() {
      await context.dispatch('courses/refresh', undefined, { root: true })
      return items()
    },
    isMade,
    make,
    takeOver: ({ id }) => takeOver(id),
  })
}
