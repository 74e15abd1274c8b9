import { sameId } from '@/helpers/ids'
import { savingFlag } from '../../savingFlag'
import type { ModuleContext } from '../../typing'

type Context = Pick<ModuleContext, 'commit' | 'rootGetters'>

const saving = savingFlag()

/** Everything that is written of forms shows in one flag. */
export const write = <T>({ commit }: Pick<Context, 'commit'>, request: () => Promise<T>): Promise<T> =>
  saving((isSaving) => commit('rubrics/setSaving', isSaving, { root: true }), request)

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
