import { sent, type Item } from '@/domain/pendingChanges'
import { joinSaves, type Writer } from '@/helpers/autosave'
import type { HttpResult } from '@/services/http'

export interface Waiting extends Item {
  id: string
}

interface Office<I extends Waiting> {
  /** Its memory outlasts the session: nobody who signs out waits for it, or is told that something was lost. */
  isLasting?: boolean
  /** Where changes wait. It keeps what was settled, too, until the records are loaded again. */
  memory: {
    all(): I[]
    find(id: string): I | undefined
    keep(item: I): void
    forget(items: I[]): void
  }
  /**
   * Sends one. What it learns on the way, ids and times, is kept even when it fails in the end; `learn` throws once the item
   * was dropped.
   */
  deliver(item: I, learn: (news: Partial<I>) => void): Promise<unknown>
  /** Decides what becomes of an item that wasn't taken. */
  fail(item: I, failure: unknown): void
}

export type Sender<I extends Waiting> = ReturnType<typeof createSender<I>>

/**
 * Brings changes to the server, wherever the user is by then: side by side, but one request at a time for each item. What
 * fails goes again with the next change, and whenever all is flushed: when the page is hidden, the connection returns, the
 * user signs out or changes the institution.
 */
export function createSender<I extends Waiting>({ memory, deliver, fail, isLasting }: Office<I>) {
  /** What is being done for each item, with all that follows. */
  const turns = new Map<string, Promise<void>>()
  const pauses = new Map<string, ReturnType<typeof setTimeout>>()
  /** What was last sent of each item, unless it was dropped. */
  const wanted = new Map<string, I>()
  let leave = () => {}

  const isBusy = ({ id, mustSync }: I) => mustSync || turns.has(id)

  async function attempt(id: string) {
    const asked = memory.find(id)
    if (!asked?.mustSync) return
    wanted.set(id, asked)
    // What was dropped meanwhile stays forgotten.
    const isWanted = () => wanted.get(id) === asked && memory.find(id) !== undefined
    const learn = (news: Partial<I>) => {
      // Somebody else may have signed in since: no further request is made for it.
      if (!isWanted()) throw { ok: false, problem: 'CANCEL_ERROR' } satisfies HttpResult
      memory.keep({ ...memory.find(id)!, ...news })
    }
    try {
      await deliver(asked, learn)
      if (isWanted()) memory.keep(sent(memory.find(id)!, asked))
    } catch (failure) {
      if (isWanted()) fail(asked, failure)
      throw failure
    }
  }

  function send(id: string): Promise<void> {
    clearTimeout(pauses.get(id))
    pauses.delete(id)
    const retry = (failure: unknown) => {
      const item = memory.find(id)
      // It was put back: whoever waits for it has to know.
      if (!item?.mustSync || item.value === item.confirmed) throw failure
      return attempt(id)
    }
    const turn = (turns.get(id) ?? Promise.resolve()).then(() => attempt(id), retry)
    turns.set(id, turn)
    const end = () => {
      if (turns.get(id) === turn) turns.delete(id)
      if (!memory.all().some(isBusy)) leave()
    }
    turn.then(end, end)
    return turn
  }

  /** With it goes what has failed before. */
  function start(id: string) {
    for (const item of memory.all()) {
      // Whoever flushes hears of failures; `fail` has seen them.
      if (item.id === id || item.hasFailed) send(item.id).catch(() => {})
    }
  }

  /** Sends at once what waits, and rejects as long as anything of it isn't saved. */
  async function flush(isMeant: (item: I) => boolean = () => true): Promise<void> {
    const items = memory.all().filter((item) => isBusy(item) && isMeant(item))
    const ends = await Promise.allSettled(items.map(({ id }) => send(id)))
    const failed = ends.find(({ status }) => status === 'rejected')
    if (failed) throw (failed as PromiseRejectedResult).reason
  }

  /** Forgets what isn't saved. */
  function drop(isMeant: (item: I) => boolean = () => true) {
    const items = memory.all().filter((item) => isBusy(item) && isMeant(item))
    for (const { id } of items) {
      clearTimeout(pauses.get(id))
      pauses.delete(id)
      wanted.delete(id)
    }
    memory.forget(items)
    if (!memory.all().some(isBusy)) leave()
  }

  const writer: Writer = { flush: () => flush(), drop: () => drop() }

  return {
    /** Takes a change that was written into the memory: it is sent after a pause without another one. */
    take(id: string, pause = 0) {
      if (!isLasting) leave = joinSaves(writer)
      clearTimeout(pauses.get(id))
      if (pause)
        pauses.set(
          id,
          setTimeout(() => start(id), pause),
        )
      else start(id)
    },
    flush,
    drop,
  }
}
