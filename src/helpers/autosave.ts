import { shallowReactive } from 'vue'

type Id = number | string | null | undefined

export interface Writer {
  flush(): Promise<unknown>
  drop(): void
  /** Sends nothing while the record is being removed, and forgets the rest once it is gone. */
  follow?(removal: Promise<unknown>): void
  /** It holds what whoever asks before leaving can't see for themselves. */
  isUnsaved?(): boolean
  /** Hands what it has to a writer that keeps it on the device. */
  keep?(): void
  /** All that waits is kept on the device, and outlasts the page. */
  isKept?(): boolean
  /** Something that is kept nowhere else couldn't be saved. */
  hasFailed?(): boolean
}

/** What was typed, beside what the server has of it. */
export type Typed = [now?: object, saved?: object]

/** What takes part in the saves of an editor. Whatever has a button of its own only tells what was typed. */
export interface Member extends Partial<Writer> {
  typed?(): Typed
}

/** Whoever holds something that the server doesn't have yet. */
const writers = new Set<Writer>()

/** Before the page or the session goes: what can outlast them does. */
export function keepSaves() {
  for (const { keep } of writers) keep?.()
}

/** What can't be sent as the page goes, or wasn't taken before, would be lost: the browser asks first. */
function warn(event: BeforeUnloadEvent) {
  keepSaves()
  const isLost = (writer: Writer) => !writer.isKept?.() && (!navigator.onLine || writer.hasFailed?.())
  if ([...writers].some(isLost)) event.preventDefault()
}

function leave(writer: Writer) {
  writers.delete(writer)
  if (!writers.size) window.removeEventListener('beforeunload', warn)
}

/** Takes part in what follows until the function that it hands back is called. */
export function joinSaves(writer: Writer): () => void {
  writers.add(writer)
  window.addEventListener('beforeunload', warn)
  return () => leave(writer)
}

/**
 * Has everything sent that waits, and gives up waiting after a while: whoever must go on then drops the rest. It is also
 * how a failed text gets another chance, when the connection returns or the page is about to go.
 */
export async function settleSaves(patience = 5000): Promise<void> {
  if (!writers.size) return
  const settled = Promise.allSettled([...writers].map(({ flush }) => flush()))
  await Promise.race([settled, new Promise((resolve) => setTimeout(resolve, patience))])
}

/** Something would be lost with the page. */
export const hasUnsavedTexts = () => [...writers].some(({ isKept }) => !isKept?.())

/** Forgets what isn't saved, and tells whether there was anything. */
export function dropSaves(): boolean {
  const isLost = hasUnsavedTexts()
  for (const { drop } of writers) drop()
  return isLost
}

/**
 * Saves what is written once the writer pauses, one request at a time. A value names its record: the last one of each
 * waits until the server has it. `tell` hears of a failure once, however often the value is sent again.
 *
 *     data() { return { names: autosave((group: Group) => this.editGroup(group), 2000, this.tellUnsaved) } }
 *     onInput(name: string) { this.names.change({ id: this.id, name }) }
 *     beforeUnmount() { void this.names.flush() }
 */
export function autosave<T extends { id?: Id }>(
  save: (value: T) => Promise<unknown>,
  pause: number,
  tell: (failure: unknown) => void,
) {
  const unsaved = new Map<Id, T>()
  const failed = new Set<Id>()
  let sending: T | undefined
  let writing: Promise<unknown> = Promise.resolve()
  let timer: ReturnType<typeof setTimeout> | undefined
  let removal: Promise<unknown> | undefined

  async function write() {
    await removal
    const failures: unknown[] = []
    const untold: unknown[] = []
    for (const id of [...unsaved.keys()]) {
      sending = unsaved.get(id)
      if (!sending) continue
      try {
        await save(sending)
        failed.delete(id)
        if (unsaved.get(id) === sending) unsaved.delete(id)
      } catch (failure) {
        if (!unsaved.has(id)) continue
        failures.push(failure)
        if (!failed.has(id)) untold.push(failure)
        failed.add(id)
      }
    }
    sending = undefined
    if (!unsaved.size) leave(writer)
    if (untold.length) tell(untold[0])
    if (failures.length) throw failures[0]
  }

  const writer = {
    flush() {
      clearTimeout(timer)
      writing = writing.then(write, write)
      // The failure has been told: who doesn't wait for the end needn't catch it again.
      writing.catch(() => {})
      return writing
    },
    drop() {
      clearTimeout(timer)
      unsaved.clear()
      failed.clear()
      leave(writer)
    },
    follow(answer: Promise<unknown>) {
      removal = answer.then(writer.drop, () => {}).finally(() => (removal = undefined))
    },
    hasFailed: () => failed.size > 0,
  }

  return {
    /** As long as it isn't ready, only a `flush` sends it. */
    change(value: T, isReady = true) {
      unsaved.set(value.id, value)
      joinSaves(writer)
      clearTimeout(timer)
      if (isReady) timer = setTimeout(writer.flush, pause)
    },
    /** Sends at once what waits for the pause. Rejects as long as anything isn't saved. */
    flush: writer.flush,
    /** Forgets what isn't saved; nothing of it is sent again. */
    drop: writer.drop,
    follow: writer.follow,
    /** Something newer than the last request has been written: its answer mustn't replace that. */
    hasUnsent: (id?: Id) => unsaved.has(id) && unsaved.get(id) !== sending,
  }
}

/**
 * The fields of one editor, which save each for itself, are sent and forgotten together. The editor provides it, and each
 * field takes part while it is there: `onUnmounted(saves.add(writer))`.
 */
export function saveGroup() {
  const members = new Set<Member>()
  const coming = shallowReactive(new Set<Promise<unknown>>())

  /** One thing can lead to the next. */
  async function settle() {
    const ends: PromiseSettledResult<unknown>[] = []
    while (coming.size) ends.push(...(await Promise.allSettled(coming)))
    return ends
  }

  return {
    add(member: Member) {
      members.add(member)
      return () => void members.delete(member)
    },
    /** What is on its way by itself, a removal or a picture: `flush` waits for it, for it can change what is sent then. */
    wait(request: Promise<unknown>) {
      coming.add(request)
      const leave = () => void coming.delete(request)
      request.then(leave, leave)
    },
    /** Waits for what is on its way, and sends nothing. */
    settle,
    isWaiting: () => coming.size > 0,
    isUnsaved: () => coming.size > 0 || [...members].some((member) => member.isUnsaved?.()),
    /** Waits for all of them. Rejects as long as anything isn't saved. */
    async flush() {
      const ends = await settle()
      ends.push(...(await Promise.allSettled([...members].map(({ flush }) => flush?.()))))
      const failed = ends.find(({ status }) => status === 'rejected')
      if (failed) throw (failed as PromiseRejectedResult).reason
    },
    typed: () => [...members].map((member): Typed => member.typed?.() ?? []),
    drop: () => members.forEach(({ drop }) => drop?.()),
    follow: (removal: Promise<unknown>) => members.forEach(({ follow }) => follow?.(removal)),
  }
}
export type SaveGroup = ReturnType<typeof saveGroup>
