import { isCancelled } from '@/services/failures'
import { isOutage, type HttpResult } from '@/services/http'

/** After this time, or at once when the device is online again. Rejects when there is nothing to wait for any more. */
export function pause(time: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(end, time)
    function end() {
      clearTimeout(timer)
      window.removeEventListener('online', end)
      signal.removeEventListener('abort', end)
      if (signal.aborted) reject(signal.reason)
      else resolve()
    }
    window.addEventListener('online', end)
    signal.addEventListener('abort', end)
    if (signal.aborted) end()
  })
}

/** How long what is being sent may neither move nor be answered. The storage takes minutes to put a file together. */
const PATIENCE = 5 * 60 * 1000

export function watchStandstill(giveUp: () => void) {
  let timer = setTimeout(giveUp, PATIENCE)
  return {
    moved() {
      clearTimeout(timer)
      timer = setTimeout(giveUp, PATIENCE)
    },
    end: () => clearTimeout(timer),
  }
}

/**
 * A token that is refused ends the session, and what waits with it, unless another tab has brought a newer one. And a
 * line may be too slow for whatever stands between us and the server.
 */
const PASSING = [401, 408]

/** Nothing was refused: the line or the server failed. What throws an `Error` would do so again. */
function isPassing(failure: unknown): boolean {
  if (failure instanceof Error) return false
  const result = Object(failure) as HttpResult
  return isCancelled(result) || isOutage(result) || PASSING.includes(result.status!)
}

/** Repeats what finds no answer until it is done, refused, or no longer wanted. */
export async function persist<T>(signal: AbortSignal, attempt: () => Promise<T>): Promise<T> {
  for (;;) {
    signal.throwIfAborted()
    try {
      const result = await attempt()
      signal.throwIfAborted()
      return result
    } catch (failure) {
      signal.throwIfAborted()
      if (!isPassing(failure)) throw failure
    }
    await pause(5000 + 5000 * Math.random(), signal)
  }
}
