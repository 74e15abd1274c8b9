import type { Leveling } from '@/domain/levelings'
import { latest } from '@/helpers/latest'
import { path } from '@/helpers/path'
import { createOnce, editShared } from '../../sharedRecords'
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
    return editShared(() => act(context as never, payload).finally(reads.change), {
      place: path`leveling_forms/${id}`,
      isOpen: () => open().id === id,
      follow: () => context.dispatch('levelingForms/follow', id, { root: true }),
      lock: () =>
        Boolean(open().$cycles?.length) &&
        'Este nivelamento já está sendo utilizado em um processo de formação. Suas últimas alterações não foram salvas.',
    })
  }
  return Object.fromEntries(Object.entries(actions).map(([name, act]) => [name, wrap(act as never)])) as never
}

interface Creation<Item> {
  /** Names the place, and what is made there. */
  place: string
  /** What is there already, of what is made here. */
  list(leveling: Leveling): readonly Item[] | undefined
  /** Looks as if this had made it. */
  isMade(item: Item): boolean
  make(): Promise<Item>
}

/** Makes something in the open questionnaire, once. Resolves with its id. */
export function create<Item extends { id: number }>(
  context: Context,
  { place, list, isMade, make }: Creation<Item>,
): Promise<number> {
  const open = () => context.rootGetters['levelingForms/get']
  const { id } = open()
  const items = () => list(open()) ?? []
  return createOnce(context, {
    place,
    known: items(),
    async read() {
      await context.dispatch('levelingForms/follow', id, { root: true })
      return items()
    },
    isMade,
    make: async () => (await make()).id,
    takeOver: (made) => made.id,
  })
}
