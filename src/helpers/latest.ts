/**
 * Answers arrive in any order, and only the newest request counts:
 *
 *     const isCurrent = searches.begin()
 *     const result = await search(text)
 *     if (isCurrent()) this.results = result
 */
export function latest() {
  let newest = 0
  return {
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
