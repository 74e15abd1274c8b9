import { loaded, undone, write } from '@/domain/pendingChanges'
import { isOutage, type HttpResult } from '@/services/http'
import { createSender, type Sender, type Waiting } from './pendingSender'
import type { ModuleContext } from './typing'

interface State<Change> {
  changes: Record<string, Change>
}

interface Context<Change> extends Pick<ModuleContext, 'dispatch' | 'rootGetters'> {
  state: State<Change>
  commit(mutation: never, payload: never): void
}

interface Office<Change extends Waiting> {
  /** Sends one, in whatever requests that takes. What it learns on the way, ids and times, is told at once. */
  deliver(change: Change, learn: (news: Partial<Change>) => void): Promise<unknown>
  /** Tells the user that one wasn't taken. */
  tell(change: Change, failure: HttpResult): void
}

/**
 * What a module holds of changes on their way to the server, item by item, over the records that it has read: state,
 * mutations and actions to be spread into it. A change shows at once. Texts that aren't taken stay, and go again; all else is
 * put back.
 */
export function pendingChanges<Change extends Waiting>(open: (context: Context<Change>) => Office<Change>) {
  let sender: Sender<Change> | undefined
  const mutations = {
    keepChange: (state: State<Change>, change: Change) => void (state.changes[change.id] = change),
    forgetChanges(state: State<Change>, changes: Change[]) {
      for (const { id } of changes) delete state.changes[id]
    },
  }

  function createOwn(context: Context<Change>) {
    const { state, commit } = context
    const keep = (change: Change) => commit('keepChange' as never, change as never)
    const { deliver, tell } = open(context)
    return createSender<Change>({
      memory: {
        all: () => Object.values(state.changes),
        find: (id) => state.changes[id],
        keep,
        forget: (changes) => commit('forgetChanges' as never, changes as never),
      },
      deliver,
      fail(asked, failure) {
        const item = state.changes[asked.id]
        const isText = typeof asked.value === 'string'
        keep(isText ? { ...item, hasFailed: true } : undone(item, asked, isOutage(Object(failure))))
        if (!isText || !item.hasFailed) tell(asked, Object(failure))
      },
    })
  }
  const senderOf = (context: Context<Change>) => (sender ??= createOwn(context))

  return {
    state: (): State<Change> => ({ changes: {} }),
    mutations,
    actions: {
      /** Shows a change at once and sends it, texts after a pause. */
      change(context: Context<Change>, { change, pause = 0 }: { change: Change; pause?: number }): void {
        const known = context.state.changes[change.id]
        context.commit('keepChange' as never, write({ ...change, ...known }, change.value) as never)
        senderOf(context).take(change.id, pause)
      },
      /** Sends at once what waits. Rejects as long as anything of it isn't saved. */
      flush: (context: Context<Change>, isMeant?: (change: Change) => boolean) =>
        senderOf(context).flush(isMeant),
      drop: (context: Context<Change>, isMeant?: (change: Change) => boolean) =>
        senderOf(context).drop(isMeant),
      /** Reads the records anew: what was settled before gives way to them. */
      async load<Result>(context: Context<Change>, read: () => Promise<Result>): Promise<Result> {
        const before = { ...context.state.changes }
        const result = await read()
        const settled = Object.values(context.state.changes).filter((one) => !loaded(one, before[one.id]))
        context.commit('forgetChanges' as never, settled as never)
        return result
      },
    },
  }
}
