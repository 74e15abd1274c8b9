/**
 * Runs what it is given, so many at once; the rest waits for its turn. Requests that queue in the browser would time out.
 *
 *     const inTurn = atMost(6)
 *     await Promise.all(ids.map((id) => inTurn(() => read(id))))
 */
export function atMost(limit: number) {
  const waiting: (() => void)[] = []
  let running = 0
  return async <T>(run: () => Promise<T>): Promise<T> => {
    if (running < limit) running++
    else await new Promise<void>((begin) => waiting.push(begin))
    try {
      return await run()
    } finally {
      const next = waiting.shift()
      if (next) next()
      else running--
    }
  }
}
