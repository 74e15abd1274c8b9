import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { autosave } from './autosave'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Each request takes a second; "?" is refused. */
function open() {
  const log: string[] = []
  const field = autosave(async (text: string) => {
    log.push(`${text} sent`)
    await new Promise((resolve) => setTimeout(resolve, 1000))
    log.push(`${text} answered`)
    if (text === '?') throw new Error('refused')
  }, 500)
  return { log, ...field }
}

test('sends the last text once the typing rests', async () => {
  const { log, change, hasUnsent } = open()
  for (const text of ['a', 'ab', 'abc']) {
    change(text)
    await vi.advanceTimersByTimeAsync(499)
  }
  expect([log, hasUnsent()]).toEqual([[], true])
  await vi.advanceTimersByTimeAsync(1)
  expect([log, hasUnsent()]).toEqual([['abc sent'], false])
})

test('what is typed during a request follows its answer', async () => {
  const { log, change, hasUnsent } = open()
  change('a')
  await vi.advanceTimersByTimeAsync(500)
  change('ab')
  await vi.advanceTimersByTimeAsync(999)
  expect([log, hasUnsent()]).toEqual([['a sent'], true])
  await vi.advanceTimersByTimeAsync(1001)
  expect(log).toEqual(['a sent', 'a answered', 'ab sent', 'ab answered'])
})

test('leaving sends at once what waits, and nothing twice; a refusal holds up nothing', async () => {
  const { log, change, flush } = open()
  change('?')
  const refused = expect(flush()).rejects.toThrow('refused')
  await vi.advanceTimersByTimeAsync(0)
  change('a')
  const saved = flush()
  await vi.advanceTimersByTimeAsync(2000)
  await Promise.all([refused, saved])
  await vi.advanceTimersByTimeAsync(2000)
  expect(log).toEqual(['? sent', '? answered', 'a sent', 'a answered'])
})
