import { mustRead } from '@/domain/late'
import { compared, failed, isUndone, sent, trying, type Item } from '@/domain/pendingChanges'
import { joinSaves, type Writer } from '@/helpers/autosave'
import type { joinTexts } from '@/helpers/joinTexts'
import { isPageGoing, lastReturn } from '@/helpers/returns'
import { ErrorForUser, isCancelled } from '@/services/failures'
import { isOutage, type HttpResult } from '@/services/http'

export interface Waiting extends Item {
  id: string
  /** Why it has to wait, as its writer was told. */
  hold?: string
}

export interface Office<I extends Waiting> {
  /** Its memory outlasts the session: nobody who signs out waits for it, or is told that something was lost. */
  isLasting?: boolean
  /** Its texts can be written on another device meanwhile: before each save of one the server is read. */
  hasDrafts?: boolean
  /** Where changes wait. It keeps what was settled, too, until the records are loaded again. */
  memory: {
    all(): I[]
    find(id: string): I | undefined
    keep(item: I): void
    forget(items: I[]): void
  }
  /** What the server has of one, and what else was learnt with it. */
  read(item: I): Promise<Partial<I> & Pick<I, 'value'>>
  /** How two texts of one writer become one. Choices have nothing of it. */
  joinOf(item: I): typeof joinTexts | undefined
  /**
   * Sends one. What it learns on the way, ids and times, is kept even when it fails in the end; `learn` throws once the item
   * was dropped.
   */
  deliver(item: I, learn: (news: Partial<I>) => void): Promise<unknown>
  /** Decides what becomes of an item that wasn't taken. */
  fail(item: I, failure: unknown): void
  /** Keeps on the device what waits, and tells whether that holds it. */
  keepWaiting?(items: I[]): boolean
}

export type Sender<I extends Waiting> = ReturnType<typeof createSender<I>>

/** Whoever presses on must have seen it. */
const overtaken = 'Uma resposta foi alterada em outro dispositivo. Confira antes de continuar.'

/**
 * Brings changes to the server, wherever the user is by then: side by side, but one request at a time for each item. What
 * fails goes again with the next change, and whenever all is flushed: when the page is hidden, the connection returns, the
 * user signs out or changes the institution. What has waited, or was begun before the user came back, is compared with what
 * the server has by then.
 */
export function createSender<I extends Waiting>(office: Office<I>) {
  const { memory, read, joinOf, deliver, fail, keepWaiting, isLasting, hasDrafts } = office
  /** What is being done for each item, with all that follows. */
  const turns = new Map<string, Promise<void>>()
  const pauses = new Map<string, ReturnType<typeof setTimeout>>()
  /** The last try of each item, unless it was dropped. */
  const wanted = new Map<string, symbol>()
  let leave = () => {}

  let isKept = false
  let noting: ReturnType<typeof setTimeout> | undefined
  function writeDown() {
    clearTimeout(noting)
    noting = undefined
    isKept = keepWaiting?.(memory.all().filter(({ mustSync }) => mustSync)) ?? false
  }
  /** Pages are dropped from memory unasked, but not while somebody types in them. */
  function note() {
    if (!keepWaiting) return
    noting ??= setTimeout(writeDown, 100)
    if (document.hidden) writeDown()
  }
  const writeRest = () => {
    if (noting) writeDown()
  }
  function keep(item: I) {
    memory.keep(item)
    note()
  }

  const isBusy = ({ id, mustSync }: I) => mustSync || turns.has(id)

  async function attempt(id: string) {
    if (!memory.find(id)?.mustSync) return
    const turn = Symbol()
    wanted.set(id, turn)
    // What was dropped meanwhile stays forgotten.
    const isWanted = () => wanted.get(id) === turn && memory.find(id) !== undefined
    const learn = (news: Partial<I>) => {
      // Somebody else may have signed in since: no further request is made for it.
      if (!isWanted()) throw { ok: false, problem: 'CANCEL_ERROR' } satisfies HttpResult
      keep({ ...memory.find(id)!, ...news })
    }

    let asked = memory.find(id)!
    let isOvertaken: boolean | undefined
    const isDraft = hasDrafts && joinOf(asked) && !isPageGoing()
    if (isDraft || mustRead(asked.since, lastReturn())) {
      const readAt = Date.now()
      try {
        const { value, ...news } = await read(asked)
        learn(news as Partial<I>)
        const before = memory.find(id)!
        const join = joinOf(before)
        const item = compared(before, value, readAt, join)
        keep(item)
        isOvertaken = (hasDrafts || !join) && item.value !== before.value
      } catch (failure) {
        const item = isWanted() && memory.find(id)
        // A choice that nobody has refused goes on waiting. Whoever writes learns that a text does.
        if (item && item.mustSync) {
          if (joinOf(item) || !(isOutage(Object(failure)) || isCancelled(failure))) fail(asked, failure)
          else keep(failed(item))
        }
        throw failure
      }
      asked = memory.find(id)!
      if (!asked.mustSync && isOvertaken) throw new ErrorForUser(overtaken)
      if (!asked.mustSync) return
    }

    keep(trying(asked))
    asked = memory.find(id)!
    try {
      await deliver(asked, learn)
      if (isWanted()) keep(sent(memory.find(id)!, asked))
    } catch (failure) {
      if (isWanted()) {
        fail(asked, failure)
        note()
        // What the server has of it shows as soon as that is known.
        if (isUndone(memory.find(id)!)) void turns.get(id)?.catch(() => send(id).catch(() => {}))
      }
      throw failure
    }
    if (isOvertaken) throw new ErrorForUser(overtaken)
  }

  function send(id: string): Promise<void> {
    clearTimeout(pauses.get(id))
    pauses.delete(id)
    const retry = (failure: unknown) => {
      const item = memory.find(id)
      // It was put back: whoever waits for it has to know.
      if (!item?.mustSync || isUndone(item)) throw failure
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
      if (item.id === id || (item.hasFailed && item.mustSync)) send(item.id).catch(() => {})
    }
  }

  /** Sends at once what waits, and rejects as long as anything of it isn't saved. */
  async function flush(isMeant: (item: I) => boolean = () => true): Promise<void> {
    const items = memory.all().filter((item) => isBusy(item) && isMeant(item))
    const ends = await Promise.allSettled(items.map(({ id }) => send(id)))
    const failed = ends.find(({ status }) => status === 'rejected')
    if (failed) throw (failed as PromiseRejectedResult).reason
  }

  function forget(items: I[]) {
    for (const { id } of items) {
      clearTimeout(pauses.get(id))
      pauses.delete(id)
      wanted.delete(id)
    }
    memory.forget(items)
    if (!memory.all().some(isBusy)) leave()
  }

  /** Forgets what isn't saved. */
  function drop(isMeant: (item: I) => boolean = () => true) {
    const items = memory.all().filter((item) => isBusy(item) && isMeant(item))
    if (!items.length) return
    forget(items)
    note()
  }

  const writer: Writer = {
    // What was left on the device meanwhile stays there.
    flush: () => flush().finally(writeRest),
    // The user leaves, and finds it on the device again.
    drop() {
      writeDown()
      forget(memory.all().filter(isBusy))
    },
    isKept() {
      writeRest()
      return isKept
    },
  }

  return {
    /** Takes a change that was written into the memory: it is sent after a pause without another one. */
    take(id: string, pause = 0) {
      if (!isLasting) leave = joinSaves(writer)
      note()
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
