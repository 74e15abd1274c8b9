import { countCycles } from '@/domain/rubrics'
import { sameId } from '@/helpers/ids'
import { latest } from '@/helpers/latest'
import { savingFlag } from '../../savingFlag'
import { editShared } from '../../sharedRecords'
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

export const edit = <T>(
  { dispatch, rootGetters }: EditContext,
  rubricId: number | string,
  request: Promise<T>,
): Promise<T> =>
  editShared(request, {
    isOpen: () => sameId(rootGetters['rubrics/getRubric'].id, rubricId),
    follow: () => dispatch('rubrics/followRubric', String(rubricId), { root: true }),
    lock: () =>
      countCycles(rootGetters['rubrics/getRubric']) > 0 &&
      'Este formulário de observação já está sendo utilizado em um processo de formação. Suas últimas alterações não foram salvas.',
  })

export const editBelow = <T>(
  context: EditContext,
  rubricId: number | string,
  request: () => Promise<T>,
  show: (result: T) => void,
): Promise<T> => edit(context, rubricId, writeBelow(context, rubricId, request, show))
