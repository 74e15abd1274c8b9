import { shallowReactive } from 'vue'
import { isOutage, type HttpResult } from '@/services/http'

interface Item {
  id: number
  text: string
}

/**
 * What an editor has added to a list in which others add, too: whatever is left without a text there goes with it, and
 * nothing else. That includes what was made though nobody heard of it: the next reading brings it.
 */
export function madeHere() {
  const ids = shallowReactive(new Set<number>())
  /** What was there before a creation that found no answer. */
  let before: number[] | undefined
  return {
    has: (id: number) => ids.has(id),
    /** Resolves with the id of the new one. */
    async make(known: readonly Item[], request: () => Promise<number>): Promise<number> {
      try {
        const id = await request()
        ids.add(id)
        return id
      } catch (failure) {
        if (isOutage(Object(failure) as HttpResult)) before = known.map(({ id }) => id)
        throw failure
      }
    },
    /** The list was read again. */
    follow(items: readonly Item[]) {
      const found = before && items.find(({ id, text }) => !before!.includes(id) && !text?.trim())
      if (found) ids.add(found.id)
      before = undefined
    },
    /** What is still without a text. */
    unused: (items: readonly Item[]) => items.filter(({ id, text }) => ids.has(id) && !text?.trim()),
  }
}
