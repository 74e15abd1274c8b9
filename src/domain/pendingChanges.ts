/** Something that is changed here and kept by the server. */
export interface Item<V = unknown> {
  value: V
  /** Waits for the server. */
  mustSync?: boolean
  /** The last try to send it failed. */
  hasFailed?: boolean
  /** When it was written here: tells an answer whether it speaks of what stands here now. */
  updatedAt?: string
  /** What the server confirmed last. */
  confirmed?: V
}

let last = 0

/** Two changes in one millisecond must differ. */
const now = () => new Date((last = Math.max(last + 1, Date.now()))).toISOString()

/** Every change comes here first, with or without a connection. */
export const write = <I extends Item>(item: I, value: I['value']): I => ({
  ...item,
  value,
  mustSync: true,
  updatedAt: now(),
})

/** After its answer: what was changed meanwhile goes on waiting. */
export const sent = <I extends Item>(item: I, asked: I): I => ({
  ...item,
  confirmed: asked.value,
  mustSync: item.updatedAt !== asked.updatedAt,
  hasFailed: false,
})

/**
 * Puts back what the server didn't take, unless it was changed meanwhile. Where it may have arrived all the same, the
 * former value is sent anew: what the server has is what is shown.
 */
export const undone = <I extends Item>(item: I, asked: I, mayHaveArrived: boolean): I =>
  item.updatedAt === asked.updatedAt
    ? { ...item, value: item.confirmed, mustSync: mayHaveArrived, hasFailed: mayHaveArrived }
    : item

/**
 * After a load: the records that it brought take the place of what was settled before it began. What waits stays, and so
 * does what was settled since, for the answer can be older.
 */
export const loaded = <I extends Item>(item: I, atItsBegin: I | undefined): I | undefined =>
  item === atItsBegin && !item.mustSync ? undefined : item
