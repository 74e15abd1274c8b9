// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { onReturn } from './returns'

test('the first sign of life after a rest tells that the user has come back, the next one does not', () => {
  vi.useFakeTimers()
  const follow = vi.fn()
  const stop = onReturn(follow)
  const move = (rest: number) => {
    vi.advanceTimersByTime(rest)
    document.dispatchEvent(new Event('pointermove'))
    return follow.mock.calls.length
  }
  expect([move(10_000), move(40_000), move(10_000)]).toEqual([0, 1, 1])
  stop()
  expect(move(40_000)).toBe(1)
  vi.useRealTimers()
})
