import { storage } from '@/platform/storage'
import type { RootGetters } from './typing'

const KEY = 'morvish_pending_changes'

/** This page among all that the browser has open. */
const pageId = `${Date.now()}${Math.random()}`
const lockOf = (page: string) => `${KEY}/${page}`

let isHeld = false
/** As long as the page is there, no other one takes up what it has kept. */
function holdPage() {
  if (isHeld) return
  isHeld = true
  navigator.locks?.request(lockOf(pageId), () => new Promise(() => {})).catch(() => {})
}

/** All that lies under it goes when the user signs out, who is asked first. */
export const beginningOf = ({ getUser, getCurrentInstitution }: RootGetters, part: string) =>
  `${KEY}/${getUser.id}/${getCurrentInstitution.id}/${part}/`

/** What waits for the server is kept on the device, by user and institution: phones drop pages from memory unasked. */
export function keptChanges<Change>(getters: RootGetters, part: string) {
  const beginning = beginningOf(getters, part)
  const own = beginning + pageId
  /** Tells whether all is kept. */
  function keep(changes: Change[]): boolean {
    if (!changes.length) {
      storage.remove(own)
      return true
    }
    holdPage()
    return storage.set(own, changes)
  }
  return {
    keep,
    /** Hands over what this page has left, and what each other one has, as soon as that is gone. */
    takeUp(signal: AbortSignal, take: (changes: Change[]) => void) {
      for (const key of storage.keys(beginning)) {
        const page = key.slice(beginning.length)
        const adopt = () => {
          const changes = signal.aborted ? undefined : storage.get<Change[]>(key)
          if (!changes) return
          if (page !== pageId) {
            // This page can go before it writes down what it has taken.
            keep([...(storage.get<Change[]>(own) ?? []), ...changes])
            storage.remove(key)
          }
          take(changes)
        }
        // Pages without https and older web views know no locks.
        if (page === pageId || !navigator.locks) adopt()
        else navigator.locks.request(lockOf(page), { signal }, adopt).catch(() => {})
      }
    },
  }
}

export const keysOf = (userId: number | string) => storage.keys(`${KEY}/${userId}/`)

export const forgetKeptChanges = (userId: number | string) => keysOf(userId).forEach(storage.remove)
