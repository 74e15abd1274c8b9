import { html } from '@/helpers/html'
import { persist } from '@/platform/connection'
import { ErrorForUser, isCancelled } from '@/services/failures'
import { isOutage, type HttpResult } from '@/services/http'
import type { ModuleContext } from './typing'

// Several people edit the same records: one may be gone, or in use, by the time that somebody else saves it.

/** Somebody else has deleted what is still shown here. */
export const isDeleted = (failure: unknown) => (Object(failure) as HttpResult).status === 404

/** What the user reads then. */
export const deletionAlert = (name: string) => ({
  context: 'warning' as const,
  html: html`${name} foi excluído por outra pessoa.`,
})

/** The server has refused it for this reason. */
export const isRefusedAs = (reason: string, failure: unknown): boolean =>
  Boolean((Object(failure) as HttpResult).data?.errors?.some(({ code }) => code === reason))

/** It is there already: somebody was faster, or the answer to the first try was lost. */
export const isTaken = (failure: unknown): boolean => isRefusedAs('taken', failure)

/** A removal: whoever comes second finds it done. */
export async function sendRemoval(request: Promise<HttpResult>): Promise<HttpResult> {
  const result = await request
  if (!result.ok && !isDeleted(result)) throw result
  return result
}

interface Creation<Item, Result> {
  /** Names the place, and what is made there. */
  place: string
  /** What is there already, as far as this page knows. */
  known: readonly Item[]
  /** Reads what is there now. */
  read(): Promise<readonly Item[]>
  /** Looks as if this had made it. */
  isMade(item: Item): boolean
  make(): Promise<Result>
  /** It was made by an earlier try. */
  takeOver(item: Item): Promise<Result> | Result
}

/** By place: what was there before a creation whose answer was lost. The server may have carried it out. */
const unanswered = new Map<string, unknown[]>()

/** Makes something once: the next try takes over what the last one has made without an answer. */
export async function createOnce<Item extends { id?: unknown }, Result>(
  { rootGetters }: Pick<ModuleContext, 'rootGetters'>,
  { place, known, read, isMade, make, takeOver }: Creation<Item, Result>,
): Promise<Result> {
  const idsOf = (items: readonly Item[]) => items.map(({ id }) => String(id))
  const key = [rootGetters.getUser.id, rootGetters.getCurrentInstitution.id, place].join('/')
  let before = unanswered.get(key) ?? idsOf(known)
  if (unanswered.has(key)) {
    const there = await read()
    unanswered.delete(key)
    const made = there.find((item) => !before.includes(String(item.id)) && isMade(item))
    if (made) return takeOver(made)
    before = idsOf(there)
  }
  try {
    return await make()
  } catch (failure) {
    if (isOutage(Object(failure) as HttpResult)) unanswered.set(key, before)
    throw failure
  }
}

/** What is still to be read again. */
const unsure = new Set<string>()

/** The server may have carried out a write that found no answer: what has come of it is read as soon as there is a line. */
export async function readOnceOnline(place: string, read: () => Promise<unknown>) {
  if (unsure.has(place)) return
  unsure.add(place)
  await persist(new AbortController().signal, async () => void (await read())).catch(() => {})
  unsure.delete(place)
}

interface SharedRecord {
  /** Names it: "rubrics/7". */
  place: string
  /** The editor still shows it. */
  isOpen(): boolean
  /** Reads it again, and resolves with whether it is still there. If it isn't, the user has been told. */
  follow(): Promise<unknown>
  /** Why it can't change any more, as it was just read. */
  lock(): string | false
}

/** What the user reads of whatever stood below a record that is still there. */
export const itemDeleted = () =>
  Object.assign(new ErrorForUser(deletionAlert('Este item').html), { status: 404 })

/**
 * Whatever an editor writes of a record. Refused, the record is read again, and the failure says why. Without an answer it is
 * read again in the background.
 */
export async function editShared<T>(
  request: () => Promise<T>,
  record: SharedRecord,
  isAgain = false,
): Promise<T> {
  const { place, isOpen, follow, lock } = record
  try {
    return await request()
  } catch (failure) {
    const { status } = Object(failure) as HttpResult
    if (!isCancelled(failure) && isOutage(Object(failure) as HttpResult))
      void readOnceOnline(place, async () => isOpen() && (await follow()))
    if ((status !== 404 && status !== 422) || !isOpen()) throw failure
    const isThere = await follow().catch(() => {
      throw failure
    })
    if (!isThere) throw { ok: false, status, problem: 'CANCEL_ERROR' } satisfies HttpResult
    const reason = lock()
    if (reason) throw Object.assign(new ErrorForUser(reason), { status })
    if (status === 422) throw failure
    // What stands between us and the server can answer so, too. What is gone isn't found a second time either.
    if (isAgain) throw itemDeleted()
    return editShared(request, record, true)
  }
}
