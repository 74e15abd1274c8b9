/** JSON values in the browser's own storage. Where it is full, locked or broken, nothing is kept and nothing fails. */
const storageIn = (open: () => Storage) => ({
  get<T>(key: string): T | undefined {
    try {
      return JSON.parse(open().getItem(key) ?? 'null') ?? undefined
    } catch {
      return undefined
    }
  },

  /** All that begin so. */
  keys(beginning: string): string[] {
    try {
      return Object.keys(open()).filter((key) => key.startsWith(beginning))
    } catch {
      return []
    }
  },

  /** Tells whether it is kept. What stood there before stays otherwise. */
  set(key: string, value: unknown): boolean {
    try {
      open().setItem(key, JSON.stringify(value))
      return true
    } catch (error) {
      console.warn(error)
      return false
    }
  },

  remove(key: string) {
    try {
      open().removeItem(key)
    } catch (error) {
      console.warn(error)
    }
  },
})

export const storage = storageIn(() => localStorage)

/** Of this page alone. It outlives a reload. */
export const pageStorage = storageIn(() => sessionStorage)
