import { storage } from '@/platform/storage'
import { beginningOf, eachLeft, holdPage, pageId } from './keptChanges'
import type { RootGetters } from './typing'

/** "Sair" shows its text before it is removed. */
export interface KeptForm {
  draft: string | { text: string }
}

export interface KeptDraft<Form extends KeptForm = KeptForm> {
  /** What its writer calls it. */
  title: string
  form: Form
}

/** All that are kept below a `name`, whatever page of the browser has written them. */
export const findDrafts = <Form extends KeptForm>(getters: RootGetters, name: string) =>
  storage
    .keys(beginningOf(getters, 'drafts') + name)
    .map((key) => storage.get<KeptDraft<Form>>(key))
    .filter((kept) => kept !== undefined)

/** Those on this page that have taken up theirs: what is left there is being shown, and goes to no other. */
const open = new Set<string>()

/**
 * What is typed into one form, kept on the device as it is typed. `findName` names the form; once that, its user or the
 * institution has gone, nothing is changed there.
 */
export function keptDraft<Form extends KeptForm>(getters: RootGetters, findName: () => string) {
  const findPlace = () => `${beginningOf(getters, 'drafts')}${findName()}/`
  const place = findPlace()
  const own = place + pageId
  const session = new AbortController()
  let hasRoom = true
  let isShown = false

  return {
    /** Where there is no room, what was written before stays. */
    isKept: () => hasRoom,
    keep(kept: KeptDraft<Form>) {
      if (findPlace() !== place) return
      holdPage()
      hasRoom = storage.set(own, kept)
    },
    forget() {
      if (findPlace() === place) storage.remove(own)
    },
    /**
     * Hands over what this page has left there, or another one as soon as that is gone. What comes while the form `isFree` no
     * more waits until it is opened again. A page that isn't on screen takes nothing until it is: the other one can be reloading.
     * The `signal` tells `take` when the form has gone.
     */
    takeUp(isFree: () => boolean, take: (form: Form, signal: AbortSignal) => void) {
      if (open.has(place)) return
      open.add(place)
      isShown = true
      const { signal } = session
      const ask = () =>
        eachLeft(place, signal, (key) => {
          if (document.hidden)
            return document.addEventListener('visibilitychange', ask, { once: true, signal })
          const kept = storage.get<KeptDraft<Form>>(key)
          if (!kept || !isFree()) return
          holdPage()
          if (key !== own && storage.set(own, kept)) storage.remove(key)
          take(kept.form, signal)
        })
      ask()
    },
    close() {
      session.abort()
      if (isShown) open.delete(place)
    },
  }
}
