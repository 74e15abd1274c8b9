/*
 * Runs the query helpers against the real router and browser history: a change shows in the
 * address at once, while the current route keeps its old query until the user goes back.
 */
import { beforeEach, expect, test } from 'vitest'
import { appRouter } from '.'
import { getSearchParam, removeHashQueryParam, setHashQueryParam } from './urlQueryHelpers'

// After a test the route still holds this query though the address has changed; without `force`
// the router would take the push for a duplicate and leave the address as it was.
beforeEach(() =>
  appRouter.push({ path: '/youtube-live', query: { cycleId: 4, filter: 'open' }, force: true }),
)

const steps = (change: () => void) => {
  const former = history.length
  change()
  return [location.hash, history.length - former]
}

test.each([
  ['cycleId', 5, '#/youtube-live?cycleId=5&filter=open', 1],
  ['cycleId', 4, '#/youtube-live?cycleId=4&filter=open', 0],
  ['courseId', 'a&b', '#/youtube-live?cycleId=4&filter=open&courseId=a%26b', 1],
])('sets %s to %s in the address', (name, value, address, added) => {
  const { query } = appRouter.currentRoute.value
  expect(steps(() => setHashQueryParam(name, value, query))).toEqual([address, added])
  expect(appRouter.currentRoute.value.query).toEqual({ cycleId: '4', filter: 'open' })
})

test('removes a value, and lets the user go back to it', async () => {
  expect(steps(() => removeHashQueryParam('filter'))).toEqual(['#/youtube-live?cycleId=4', 1])
  expect(steps(() => removeHashQueryParam('filter'))).toEqual(['#/youtube-live?cycleId=4', 0])
  removeHashQueryParam('cycleId')
  expect(location.hash).toBe('#/youtube-live')

  const arrival = new Promise<void>((resolve) => {
    const stop = appRouter.afterEach(() => {
      stop()
      resolve()
    })
  })
  // Going back completes asynchronously, so the one-time hook is registered first and awaited
  // before the route is read.
  history.back()
  await arrival
  expect(appRouter.currentRoute.value.query).toEqual({ cycleId: '4' })
})

test("the page's own query is another one", () => {
  expect(getSearchParam('filter')).toBe(false)
})
