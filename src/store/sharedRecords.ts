import { html } from '@/helpers/html'
import { ErrorForUser } from '@/services/failures'
import type { HttpResult } from '@/services/http'

// Several people edit the same records: one may be gone, or in use, by the time that somebody else saves it.

/** Somebody else has deleted what is still shown here. */
export const isDeleted = (failure: unknown) => (Object(failure) as HttpResult).status === 404

/** What the user reads then. */
export const deletionAlert = (name: string) => ({
  context: 'warning' as const,
  html: html`${name} foi excluído por outra pessoa.`,
})

/** It is there already: somebody was faster, or the answer to the first try was lost. */
export const isTaken = (failure: unknown): boolean =>
  Boolean((Object(failure) as HttpResult).data?.errors?.some(({ code }) => code === 'taken'))

/** A removal: whoever comes second finds it done. */
export async function sendRemoval(request: Promise<HttpResult>): Promise<HttpResult> {
  const result = await request
  if (!result.ok && !isDeleted(result)) throw result
  return result
}

interface SharedRecord {
  /** The editor still shows it. */
  isOpen(): boolean
  /** Reads it again, and resolves with whether it is still there. If it isn't, the user has been told. */
  follow(): Promise<unknown>
  /** Why it can't change any more, as it was just read. */
  lock(): string | false
}

/** Whatever an editor writes of a record. Refused, the record is read again, and the failure says why. */
export async function editShared<T>(request: Promise<T>, { isOpen, follow, lock }: SharedRecord): Promise<T> {
  try {
    return await request
  } catch (failure) {
    const { status } = Object(failure) as HttpResult
    if ((status !== 404 && status !== 422) || !isOpen()) throw failure
    const isThere = await follow().catch(() => true)
    if (!isThere) throw { ok: false, status, problem: 'CANCEL_ERROR' } satisfies HttpResult
    const reason = lock() || (status === 404 && 'Este item foi excluído por outra pessoa.')
    throw reason ? Object.assign(new ErrorForUser(reason), { status }) : failure
  }
}
