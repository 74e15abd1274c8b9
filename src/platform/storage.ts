/** JSON values in the browser's own storage. Where it is full, locked or broken, nothing is kept and nothing fails. */
export const storage = {
  get<T>(key: string): T | undefined {
    try {
      return JSON.parse(localStorage.getItem(key) ?? 'null') ?? undefined
    } catch {
      return undefined
    }
  },

  /** All that begin so. */
  keys(beginning: string): string[] {
    try {
      return Object.keys(localStorage).filter((key) => key.startsWith(beginning))
    } catch {
      return []
    }
  },

  set(key: string, value: unknown) {
    try {
      localStorage.setItem(key, JSON.stringify(value))
    } catch (error) {
      console.warn(error)
    }
  },

  remove(key: string) {
    try {
      localStorage.removeItem(key)
    } catch (error) {
      console.warn(error)
    }
  },
}
