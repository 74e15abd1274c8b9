import { joinSaves } from '@/helpers/autosave'
import { storage } from '@/platform/storage'
import { eachLeft, holdPage, pageId } from './keptChanges'

/** How long somebody rests before it is written down. */
const PAUSE = 500

/** Those on this page that have taken up theirs: what is left there is being shown, and goes to no other. */
const open = new Set<string>()

/**
 * What is typed into one form, kept on the device as it is typed. `findPlace` names the form, its user and the institution;
 * once they have gone, nothing is changed there.
 */
export function keptDraft<Kept>(findPlace: () => string) {
  const place = findPlace()
  const own = place + pageId
  const session = new AbortController()
  let next: { kept?: Kept } | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let hasRoom = true
  let isShown = false

  function write() {
    clearTimeout(timer)
    const { kept } = next ?? {}
    if (next && findPlace() === place) {
      if (kept) holdPage()
      else storage.remove(own)
      hasRoom = !kept || storage.set(own, kept)
    }
    next = undefined
  }
  /** Where there is no room, what was written before stays. */
  const isKept = () => !next && hasRoom
  const leave = joinSaves({ flush: async () => write(), keep: write, drop() {}, isKept })

  return {
    isKept,
    /** Without anything to keep, it is forgotten at once. */
    change(kept?: Kept) {
      next = { kept }
      clearTimeout(timer)
      if (kept) timer = setTimeout(write, PAUSE)
      else write()
    },
    /**
     * Hands over what this page has left there, or another one as soon as that is gone. What comes while the form `isFree` no
     * more waits until it is opened again.
     */
    takeUp(isFree: () => boolean, take: (kept: Kept) => void) {
      if (open.has(place)) return
      open.add(place)
      isShown = true
      eachLeft(place, session.signal, (key) => {
        const kept = storage.get<Kept>(key)
        if (!kept || !isFree()) return
        holdPage()
        if (key !== own && storage.set(own, kept)) storage.remove(key)
        take(kept)
      })
    },
    close() {
      write()
      leave()
      session.abort()
      if (isShown) open.delete(place)
    },
  }
}
