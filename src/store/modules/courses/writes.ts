import { latest } from '@/helpers/latest'
import type { HttpResult } from '@/services/http'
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
