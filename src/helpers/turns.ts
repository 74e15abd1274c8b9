/**
 * Lets so many work at once; the others wait in their order.
 *
 *     const inTurn = createTurns(2)
 *     await inTurn(signal, () => send(file))
 */
export function createTurns(places: number) {
  const waiting = new Set<() => void>()

  function leave() {
    const [next] = waiting
    if (!next) return void places++
    waiting.delete(next)
    next()
  }

  return async <T>(signal: AbortSignal, work: () => Promise<T>): Promise<T> => {
    signal.throwIfAborted()
    if (places) places--
    else {
      await new Promise<void>((resolve, reject) => {
        waiting.add(resolve)
        signal.addEventListener('abort', () => waiting.delete(resolve) && reject(signal.reason))
      })
    }
    try {
      signal.throwIfAborted()
      return await work()
    } finally {
      leave()
    }
  }
}
