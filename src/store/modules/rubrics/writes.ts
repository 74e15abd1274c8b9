import { countCycles } from '@/domain/rubrics'
import { sameId } from '@/helpers/ids'
import { latest } from '@/helpers/latest'
import { ErrorForUser } from '@/services/failures'
import type { HttpResult } from '@/services/http'
import { isDeleted } from '../../deleted'
import { savingFlag } from '../../savingFlag'
import type { ModuleContext } from '../../typing'

type Context = Pick<ModuleContext, 'commit' | 'rootGetters'>
/** Without the results, which are those of the very actions that call this. */
type EditContext = Context & {
  dispatch: (type: 'rubrics/followRubric', id: string, options: { root: true }) => Promise<unknown>
}

const saving = savingFlag()

/** Reads of the open form. What is written meanwhile, they don't know of. */
export const reads = latest()

/** Everything that is written of forms shows in one flag. */
export async function write<T>({ commit }: Pick<Context, 'commit'>, request: () => Promise<T>): Promise<T> {
  const result = await saving((isSaving) => commit('rubrics/setSaving', isSaving, { root: true }), request)
  reads.change()
  return result
}

/** Writes something below a form. What comes of it is shown as long as that form is. */
export async function writeBelow<T>(
  context: Context,
  rubricId: number | string,
  request: () => Promise<T>,
  show: (result: T) => void,
): Promise<T> {
  const result = await write(context, request)
  if (sameId(context.rootGetters['rubrics/getRubric'].id, rubricId)) {
    show(result)
    context.commit('rubrics/updateDate', new Date(), { root: true })
  }
  return result
}

/**
 * Whatever an editor writes of a form. Refused, the form is read again: a cycle may have taken it meanwhile, or a colleague
 * deleted something in it. Then the failure says so.
 */
export async function edit<T>(
  { dispatch, rootGetters }: EditContext,
  rubricId: number | string,
  request: Promise<T>,
): Promise<T> {
  try {
    return await request
  } catch (failure) {
    const { status } = failure as HttpResult
    const open = () => rootGetters['rubrics/getRubric']
    if ((status !== 404 && status !== 422) || !sameId(open().id, rubricId)) throw failure
    const follow = dispatch('rubrics/followRubric', String(rubricId), { root: true })
    const isThere = await follow.catch(() => true)
    // That has been told.
    if (!isThere) throw { ok: false, status, problem: 'CANCEL_ERROR' } satisfies HttpResult
    const reason = countCycles(open())
      ? 'Este formulário de observação já está sendo utilizado em um processo de formação. Suas últimas alterações não foram salvas.'
      : isDeleted(failure) && 'Este item foi excluído por outra pessoa.'
    throw reason ? Object.assign(new ErrorForUser(reason), { status }) : failure
  }
}

export const editBelow = <T>(
  context: EditContext,
  rubricId: number | string,
  request: () => Promise<T>,
  show: (result: T) => void,
): Promise<T> => edit(context, rubricId, writeBelow(context, rubricId, request, show))
