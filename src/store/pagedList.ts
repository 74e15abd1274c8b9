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

export interface Growth<Item> extends PagedList<Item> {
  list: PagedList<Item>
}

/** A mutation of each module that holds such lists. */
export const growList = <Item>(_: object, { list, items, hasMore }: Growth<Item>) =>
  void Object.assign(list, { items: [...list.items, ...items], hasMore })

/** The same for what is read again. */
export const renewList = <Item>(_: object, { list, items, hasMore }: Growth<Item>) =>
  void Object.assign(list, { items, hasMore })

type Reading<Item> = [
  size: number,
  request: (page: { size: number; number: number }) => Promise<HttpResult>,
  read: (result: { data: ApiDocument }) => Item[],
]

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
  ...[size, request, read]: Reading<Item>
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

/** The server hands out no more at once. */
const LARGEST_PAGE = 100

const hasAsMany = (held: readonly object[], now: readonly object[]) => now.length >= held.length

/**
 * Reads again what a list holds, in an action that is called like the one with `readOn`, and in as few pages as possible.
 * Until the answers are there it stays as it is. What nobody has read yet comes by itself. `isCovered` says that enough was
 * read: without it, as many as are held.
 */
export async function readAgain<Item extends { id: number }>(
  { commit }: { commit(mutation: 'renewList', growth: Growth<Item>): void },
  list: PagedList<Item>,
  ...[size, request, read, isCovered = hasAsMany]: [
    ...Reading<Item>,
    ((held: readonly Item[], now: readonly Item[]) => boolean)?,
  ]
): Promise<void> {
  while (list.items.length || !list.hasMore) {
    const held = list.items
    const now = startList<Item>()
    const context = { commit: (_: 'growList', growth: Growth<Item>) => growList({}, growth) }
    const pages = Math.min(Math.ceil(held.length / size), Math.floor(LARGEST_PAGE / size)) || 1
    do await readOn(context, now, pages * size, request, read)
    while (now.hasMore && !isCovered(held, now.items))
    // The answers know nothing of what was changed meanwhile.
    if (list.items === held) return commit('renewList', { list, ...now })
  }
}
