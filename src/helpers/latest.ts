export type Latest = ReturnType<typeof latest>

/**
 * Answers arrive in any order, and only the newest request counts:
 *
 *     const isCurrent = searches.begin()
 *     const result = await search(text)
 *     if (isCurrent()) this.results = result
 */
export function latest() {
  let newest = 0
  let writes = 0
  return {
    /** What is being read doesn't know of it. */
    change() {
      writes++
    },
    /** Reads again as long as something was changed meanwhile, and resolves with what counts, and whether it still does. */
    async read<Result>(request: () => Promise<Result>): Promise<[result: Result, isNewest: boolean]> {
      const isNewest = this.begin()
      for (;;) {
        const before = writes
        const result = await request()
        if (!isNewest() || writes === before) return [result, isNewest()]
      }
    },
    begin() {
      const ticket = ++newest
      return () => ticket === newest
    },
    /** Whatever is still on its way is no longer wanted. */
    drop() {
      newest++
    },
  }
}
