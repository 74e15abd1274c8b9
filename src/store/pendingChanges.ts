import { failed, loaded, undone, write, type Item } from '@/domain/pendingChanges'
import type { joinTexts } from '@/helpers/joinTexts'
import { ErrorForUser } from '@/services/failures'
import { isOutage, type HttpResult } from '@/services/http'
import { keptChanges } from './keptChanges'
import { createSender, type Office as SenderOffice, type Sender, type Waiting } from './pendingSender'
import type { ModuleContext } from './typing'

interface State<Change> {
  changes: Record<string, Change>
}

interface Context<Change> extends Pick<ModuleContext, 'dispatch' | 'rootGetters'> {
  state: State<Change>
  commit(mutation: never, payload: never): void
}

interface Office<Change extends Waiting> extends Pick<
  SenderOffice<Change>,
  'hasDrafts' | 'read' | 'joinOf' | 'deliver'
> {
  /** Tells the user that one wasn't taken. */
  tell(change: Change, failure: HttpResult): void
}

/** What becomes of a change that wasn't taken: texts stay, and go again; all else is put back. */
export const unsaved = <I extends Item>(item: I, asked: I, failure: HttpResult): I =>
  typeof asked.value === 'string' ? failed(item) : undone(item, asked, isOutage(failure))

/** What was left on the device, here or by a page that is gone. What was changed meanwhile is newer; two texts are joined. */
export function goOn<Change extends Waiting>(
  left: Change,
  known: Change | undefined,
  join: typeof joinTexts | undefined,
): Change {
  if (!known?.mustSync) return failed(left)
  if (!join) return known
  const [text, before, now] = [known.value, left.confirmed, left.value].map((value) => String(value ?? ''))
  return { ...known, value: join(text, { before: [before], now }) }
}

/**
 * What a module holds of changes on their way to the server, item by item, over the records that it has read: state,
 * mutations and actions to be spread into it. A change shows at once. Texts that aren't taken stay, and go again; all else is
 * put back.
 */
export function pendingChanges<Change extends Waiting>(
  /** Names them among what the device keeps. */
  name: string,
  open: (context: Context<Change>) => Office<Change>,
) {
  let sender: Sender<Change> | undefined
  let device: ReturnType<typeof keptChanges<Change>> | undefined
  let session = new AbortController()
  const mutations = {
    keepChange: (state: State<Change>, change: Change) => void (state.changes[change.id] = change),
    forgetChanges(state: State<Change>, changes: Change[]) {
      for (const { id } of changes) delete state.changes[id]
    },
  }

  const memoryOf = ({ state, commit }: Context<Change>) => ({
    all: () => Object.values(state.changes),
    find: (id: string) => state.changes[id] as Change | undefined,
    keep: (change: Change) => commit('keepChange' as never, change as never),
    forget: (changes: Change[]) => commit('forgetChanges' as never, changes as never),
  })

  function createOwn(context: Context<Change>) {
    const { tell, ...office } = open(context)
    const memory = memoryOf(context)
    return createSender<Change>({
      ...office,
      memory,
      keepWaiting: (changes) => device?.keep(changes) ?? false,
      fail(asked, failure) {
        const item = memory.find(asked.id)!
        const next = unsaved(item, asked, Object(failure))
        const hold = failure instanceof ErrorForUser ? failure.message : undefined
        memory.keep({ ...next, hold })
        const isKnown = typeof asked.value === 'string' && item.hasFailed && (!hold || hold === item.hold)
        if (!isKnown) tell(asked, Object(failure))
      },
    })
  }
  const senderOf = (context: Context<Change>) => (sender ??= createOwn(context))
  /** By the time that they are left, somebody else can be there. */
  const deviceOf = ({ rootGetters }: Context<Change>) => (device = keptChanges<Change>(rootGetters, name))

  return {
    state: (): State<Change> => ({ changes: {} }),
    mutations,
    /** What is left on the device waits for the next session. */
    stop: () => session.abort(),
    actions: {
      /** Shows a change at once and sends it, texts after a pause. `readAt` is when that was read which it changes. */
      change(
        context: Context<Change>,
        { change, pause = 0, readAt }: { change: Change; pause?: number; readAt?: number },
      ): void {
        const known = context.state.changes[change.id]
        deviceOf(context)
        context.commit('keepChange' as never, write({ ...change, ...known }, change.value, readAt) as never)
        senderOf(context).take(change.id, pause)
      },
      /** Goes on with what the device has kept since the page was last there. */
      takeUp(context: Context<Change>): void {
        const { joinOf } = open(context)
        const { find, keep } = memoryOf(context)
        session.abort()
        session = new AbortController()
        deviceOf(context).takeUp(session.signal, (left) => {
          for (const change of left) {
            keep(goOn(change, find(change.id), joinOf(change)))
            senderOf(context).take(change.id)
          }
        })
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
