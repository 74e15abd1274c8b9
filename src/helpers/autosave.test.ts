// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { autosave, dropSaves, settleSaves } from './autosave'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  dropSaves()
  vi.useRealTimers()
})

/** Each request takes a second; "?" is refused as long as the server is down. */
function open() {
  const log: string[] = []
  const server = { isDown: true, log }
  const save = async ({ text }: { id: number; text: string }) => {
    log.push(`${text} sent`)
    await new Promise((resolve) => setTimeout(resolve, 1000))
    if (text.startsWith('?') && server.isDown) throw new Error('refused')
    log.push(`${text} saved`)
  }
  const { change, ...field } = autosave(save, 500, () => void log.push('told'))
  return { server, log, change, type: (text: string, id = 1) => change({ id, text }), ...field }
}

test('sends the last text once the typing rests', async () => {
  const { log, type, hasUnsent } = open()
  for (const text of ['a', 'ab', 'abc']) {
    type(text)
    await vi.advanceTimersByTimeAsync(499)
  }
  expect([log, hasUnsent(1)]).toEqual([[], true])
  await vi.advanceTimersByTimeAsync(1)
  expect([log, hasUnsent(1)]).toEqual([['abc sent'], false])
})

test('what is typed during a request follows its answer', async () => {
  const { log, type, hasUnsent } = open()
  type('a')
  await vi.advanceTimersByTimeAsync(500)
  type('ab')
  await vi.advanceTimersByTimeAsync(999)
  expect([log, hasUnsent(1)]).toEqual([['a sent'], true])
  await vi.advanceTimersByTimeAsync(1001)
  expect(log).toEqual(['a sent', 'a saved', 'ab sent', 'ab saved'])
})

test('each record keeps its own last text', async () => {
  const { log, type } = open()
  type('a', 1)
  type('b', 2)
  type('ab', 1)
  await vi.advanceTimersByTimeAsync(3000)
  expect(log).toEqual(['ab sent', 'ab saved', 'b sent', 'b saved'])
})

test('leaving sends at once what waits, and nothing twice', async () => {
  const { log, type, flush } = open()
  type('a')
  void flush()
  await vi.advanceTimersByTimeAsync(3000)
  expect(log).toEqual(['a sent', 'a saved'])
})

test('what failed is told once, holds up nothing, and goes with the next chance', async () => {
  const { server, log, type, flush } = open()
  type('?a', 1)
  type('b', 2)
  await vi.advanceTimersByTimeAsync(3000)
  expect(log.splice(0)).toEqual(['?a sent', 'b sent', 'b saved', 'told'])

  const refused = expect(flush()).rejects.toThrow('refused')
  await vi.advanceTimersByTimeAsync(1000)
  await refused
  expect(log.splice(0)).toEqual(['?a sent'])

  server.isDown = false
  void settleSaves()
  await vi.advanceTimersByTimeAsync(1000)
  await flush()
  expect(log).toEqual(['?a sent', '?a saved'])
  expect(dropSaves()).toBe(false)
})

test('the browser asks before a failed text goes with the page, and not before one that is only on its way', async () => {
  const { server, type, flush } = open()
  const isAsked = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }))
  type('?a')
  expect(isAsked()).toBe(false)
  await vi.advanceTimersByTimeAsync(2000)
  expect(isAsked()).toBe(true)
  server.isDown = false
  void flush()
  await vi.advanceTimersByTimeAsync(1000)
  expect(isAsked()).toBe(false)
})

test('whoever must go on waits for a while, and drops the rest', async () => {
  const { log, type } = open()
  for (const id of [1, 2, 3, 4, 5, 6, 7]) type(`${id}`, id)
  const isSettled = vi.fn()
  void settleSaves(5000).then(isSettled)
  await vi.advanceTimersByTimeAsync(4999)
  expect(isSettled).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect([isSettled.mock.calls.length, dropSaves()]).toEqual([1, true])
  const sent = log.length
  await vi.advanceTimersByTimeAsync(5000)
  expect(log.slice(sent).filter((line) => line.endsWith('sent'))).toEqual([])
})

test('a text waits while its record is being removed, and goes with it', async () => {
  const { log, type, follow, flush } = open()
  const answer = (isRemoved: boolean) =>
    new Promise((resolve, reject) => setTimeout(isRemoved ? resolve : reject, 2000))
  type('a')
  follow(answer(false))
  await vi.advanceTimersByTimeAsync(1999)
  expect(log).toEqual([])
  await vi.advanceTimersByTimeAsync(1001)
  expect(log.splice(0)).toEqual(['a sent', 'a saved'])

  type('b')
  follow(answer(true))
  await vi.advanceTimersByTimeAsync(3000)
  await flush()
  expect(log).toEqual([])
})

test("what isn't ready waits until it is, or somebody has it sent", async () => {
  const { log, change, flush } = open()
  change({ id: 1, text: 'a' })
  change({ id: 1, text: '' }, false)
  await vi.advanceTimersByTimeAsync(5000)
  expect(log).toEqual([])
  change({ id: 1, text: 'b' })
  await vi.advanceTimersByTimeAsync(500)
  expect(log).toEqual(['b sent'])
  change({ id: 1, text: 'c' }, false)
  void flush()
  await vi.advanceTimersByTimeAsync(2000)
  expect(log).toEqual(['b sent', 'b saved', 'c sent', 'c saved'])
})
