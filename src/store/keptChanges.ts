import { storage } from '@/platform/storage'
import type { RootGetters } from './typing'

const KEY = 'morvish_pending_changes'

/** This page among all that the browser has open. */
export const pageId = `${Date.now()}${Math.random()}`
const lockOf = (page: string) => `${KEY}/${page}`

let isHeld = false
/** As long as the page is there, no other one takes up what it has kept. */
export function holdPage() {
  if (isHeld) return
  isHeld = true
  navigator.locks?.request(lockOf(pageId), () => new Promise(() => {})).catch(() => {})
}

/** All that lies under it goes when the user signs out, who is asked first. */
export const beginningOf = ({ getUser, getCurrentInstitution }: RootGetters, part: string) =>
  `${KEY}/${getUser.id}/${getCurrentInstitution.id}/${part}/`

/** Calls for what this page has left below `beginning`, and for what each other one has, as soon as that is gone. */
export function eachLeft(beginning: string, signal: AbortSignal, adopt: (key: string) => void) {
  for (const key of new Set([beginning + pageId, ...storage.keys(beginning)])) {
    const page = key.slice(beginning.length)
    const adoptNow = () => void (signal.aborted || adopt(key))
    // Pages without https and older web views know no locks.
    if (page === pageId || !navigator.locks) adoptNow()
    else navigator.locks.request(lockOf(page), { signal }, adoptNow).catch(() => {})
  }
}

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
    takeUp(signal: AbortSignal, take: (changes: Change[]) => void) {
      eachLeft(beginning, signal, (key) => {
        const changes = storage.get<Change[]>(key)
        if (!changes) return
        if (key !== own) {
          // This page can go before it writes down what it has taken.
          keep([...(storage.get<Change[]>(own) ?? []), ...changes])
          storage.remove(key)
        }
        take(changes)
      })
    },
  }
}

export const keysOf = (userId: number | string) => storage.keys(`${KEY}/${userId}/`)

export const forgetKeptChanges = (userId: number | string) => keysOf(userId).forEach(storage.remove)
