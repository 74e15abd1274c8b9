import type { ApiDocument, HttpResult } from '@/services/http'
import { ask } from './send'

/**
 * A list of the server that grows page by page. It begins anew as another one: what still arrives for the former shows
 * nowhere. Whatever else changes it replaces its `items`.
 */
export interface PagedList<Item> {
  items: Item[]
  /** Before the first page has come, nobody knows. */
  hasMore: boolean
}

export const startList = <Item>(hasMore = true): PagedList<Item> => ({ items: [], hasMore })

interface Growth<Item> extends PagedList<Item> {
  list: PagedList<Item>
}

/** A mutation of each module that holds such lists. */
export const growList = <Item>(_: object, { list, items, hasMore }: Growth<Item>) =>
  void Object.assign(list, { items: [...list.items, ...items], hasMore })

/**
 * Adds the next page to a list, in an action:
 *
 *     readOn(context, state.comments, 10, (page) => apiClient.get(place, { page }), readComments)
 *
 * What was added here or elsewhere pushes the records of the server back, what was removed pulls them forward. So the page
 * is counted by what is held, what is held already is left out, and a page without anything new leads on to the next one.
 */
export async function readOn<Item extends { id: number }>(
  { commit }: { commit(mutation: 'growList', growth: Growth<Item>): void },
  list: PagedList<Item>,
  size: number,
  request: (page: { size: number; number: number }) => Promise<HttpResult>,
  read: (result: { data: ApiDocument }) => Item[],
): Promise<Item[]> {
  let passed = 0
  for (;;) {
    const held = list.items
    const number = Math.floor(held.length / size) + 1 + passed
    const result = await ask(request({ size, number }))
    if (list.items !== held) {
      // The answer knows nothing of what was changed meanwhile.
      passed = 0
      continue
    }
    const items = read(result).filter(({ id }) => !held.some((known) => known.id === id))
    // Some answers lead to the next page, others count them.
    const { links, meta } = result.data
    const hasMore = Boolean(links?.next) || number < Number(meta?.total_pages ?? 0)
    if (items.length || !hasMore) {
      commit('growList', { list, items, hasMore })
      return items
    }
    passed++
  }
}
