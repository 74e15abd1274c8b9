import { latest } from '@/helpers/latest'
import { editShared } from '../../sharedRecords'
import type { ModuleContext } from '../../typing'

/** Reads of the open questionnaire. What is written meanwhile, they don't know of. */
export const reads = latest()

/** Without the results, which are those of the very actions that are wrapped. */
type Context = Pick<ModuleContext, 'rootGetters'> & {
  dispatch: (type: 'levelingForms/follow', id: number, options: { root: true }) => Promise<unknown>
}

/** Actions that change the open questionnaire. After a refusal they say why. */
export function edits<Actions extends Record<string, (context: never, payload: never) => Promise<unknown>>>(
  actions: Actions,
): Actions {
  const wrap = (act: Actions[string]) => (context: Context, payload: never) => {
    const open = () => context.rootGetters['levelingForms/get']
    const { id } = open()
    const request = act(context as never, payload).then((result) => {
      reads.change()
      return result
    })
    return editShared(request, {
      isOpen: () => open().id === id,
      follow: () => context.dispatch('levelingForms/follow', id, { root: true }),
      lock: () =>
        Boolean(open().$cycles?.length) &&
        'Este nivelamento já está sendo utilizado em um processo de formação. Suas últimas alterações não foram salvas.',
    })
  }
  return Object.fromEntries(Object.entries(actions).map(([name, act]) => [name, wrap(act as never)])) as never
}
