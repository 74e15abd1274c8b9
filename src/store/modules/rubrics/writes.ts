import { countCycles, type Rubric } from '@/domain/rubrics'
import { sameId } from '@/helpers/ids'
import { latest } from '@/helpers/latest'
import { path } from '@/helpers/path'
import { savingFlag } from '../../savingFlag'
import { createOnce, editShared } from '../../sharedRecords'
import type { ModuleContext } from '../../typing'

type Context = Pick<ModuleContext, 'commit' | 'rootGetters'>
/** Without the results, which are those of the very actions that call this. */
type EditContext = Context & {
  dispatch: (type: 'rubrics/followRubric', id: string, options: { root: true }) => Promise<unknown>
}

const saving = savingFlag()

/** Reads of the open form. What is written meanwhile, they don't know of. */
export const reads = latest()
/** The same for the list. */
export const lists = latest()

/** Everything that is written of forms shows in one flag. */
export async function write<T>({ commit }: Pick<Context, 'commit'>, request: () => Promise<T>): Promise<T> {
  const show = (isSaving: boolean) => commit('rubrics/setSaving', isSaving, { root: true })
  return saving(show, request).finally(() => {
    reads.change()
    lists.change()
  })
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
  request: () => Promise<T>,
): Promise<T> =>
  editShared(request, {
    place: path`rubrics/${rubricId}`,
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
): Promise<T> => edit(context, rubricId, () => writeBelow(context, rubricId, request, show))

interface Creation<T> {
  rubricId: number | string
  address: string
  text?: string
  /** What is there already, of what is made here. */
  list(rubric: Rubric): readonly { id: number; text: string | null }[] | undefined
  request(): Promise<T>
  show(result: T): void
}

/** Makes a question or one of its items, once: the form as it is read before a second try has what the first one has made. */
export const createBelow = <T>(
  context: EditContext,
  { rubricId, address, text = '', list, request, show }: Creation<T>,
): Promise<unknown> => {
  const items = () => list(context.rootGetters['rubrics/getRubric']) ?? []
  return createOnce(context, {
    place: `${address} ${text}`,
    known: items(),
    async read() {
      await context.dispatch('rubrics/followRubric', String(rubricId), { root: true })
      return items()
    },
    isMade: (item) => item.text?.trim() === text.trim(),
    make: () => editBelow(context, rubricId, request, show) as Promise<unknown>,
    takeOver: () => {},
  })
}
