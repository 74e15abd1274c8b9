import type { PhoneFile } from '@/domain/uploads'

/** What an entry of the queue has beside the store. */
interface Run {
  /** Aborted once it is cancelled, done, or its user has left: late answers count for nothing then. */
  over: AbortController
  /** Aborted to pause what is being sent. */
  transfer?: AbortController
  /** Only this page has the file. */
  file?: File | PhoneFile
  isRegistering?: boolean
  isFollowed?: boolean
  /** Its first place was no longer known; a second time would be a refusal. */
  isRenewed?: boolean
}

export const createRun = (): Run => ({ over: new AbortController() })

/** By the positions of their entries, which never change. */
let runs: Run[] = []

export const runOf = (index: number) => (runs[index] ??= createRun())

export const setRun = (index: number, run: Run) => void (runs[index] = run)

export function endRun({ transfer, over }: Run) {
  transfer?.abort()
  over.abort()
}

export function endAllRuns() {
  runs.forEach(endRun)
  runs = []
}

const lockOf = (uploadId: number | string | null) => `morvish_upload/${uploadId}`

/** Whether a tab works on an upload. */
export async function isHeld(uploadId: number | string | null): Promise<boolean> {
  const locks = await navigator.locks?.query()
  return locks?.held?.some(({ name }) => name === lockOf(uploadId)) ?? false
}

/**
 * Keeps an upload for this tab until its run is over. False when another tab has it. Pages without https and older web
 * views know no locks; there every tab takes what it finds.
 */
export async function hold({ over }: Run, uploadId: number | string | null): Promise<boolean> {
  if (!navigator.locks) return true
  return new Promise((resolve) => {
    navigator.locks
      .request(lockOf(uploadId), { ifAvailable: true }, (lock) => {
        resolve(lock !== null)
        if (!lock || over.signal.aborted) return
        return new Promise((end) => over.signal.addEventListener('abort', end))
      })
      .catch(() => resolve(true))
  })
}
