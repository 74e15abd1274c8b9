import type { Versions } from '@/helpers/joinTexts'
import { isSame, joinOwn, mustRead, settle, type Late, type Settled } from './late'

/** Something that is changed here and kept by the server. */
export interface Item<V = unknown> {
  value: V
  /** Waits for the server. */
  mustSync?: boolean
  /** The last try to send it failed. */
  hasFailed?: boolean
  /** When it was written here: tells an answer whether it speaks of what stands here now. */
  updatedAt?: string
  /** What the server had when it was last heard of. */
  confirmed?: V
  /** What was sent since without an answer: the server may have any of it. */
  tried?: V[]
  /** When a choice was made, or when that was read which a text goes on with. What has failed has none. */
  since?: number
}

let last = 0

/** Two changes in one millisecond must differ. */
const now = () => new Date((last = Math.max(last + 1, Date.now()))).toISOString()

const isText = (value: unknown): value is string => typeof value === 'string'

/** Every change comes here first, with or without a connection. `readAt` is when that was read which it changes. */
export function write<I extends Item>(item: I, value: I['value'], readAt?: number): I {
  const begun = item.mustSync ? item.since : Math.max(item.since ?? 0, readAt ?? 0) || undefined
  const since = isText(value) ? begun : Date.now()
  return { ...item, value, since, mustSync: true, updatedAt: now() }
}

/** It is on its way: from now on the server may have it. */
export const trying = <I extends Item>(item: I): I => ({
  ...item,
  tried: [...(item.tried ?? []), item.value],
})

/** After its answer: what was changed meanwhile goes on waiting. */
export const sent = <I extends Item>(item: I, asked: I): I => ({
  ...item,
  confirmed: asked.value,
  tried: undefined,
  mustSync: item.updatedAt !== asked.updatedAt,
  hasFailed: false,
})

/** It goes again, and what the server has is read first. */
export const failed = <I extends Item>(item: I): I => ({ ...item, hasFailed: true, since: undefined })

/**
 * Puts back what the server didn't take, unless it was changed meanwhile. Where it may have arrived all the same, the server
 * is asked what it has, and that is shown.
 */
export const undone = <I extends Item>(item: I, asked: I, mayHaveArrived: boolean): I =>
  item.updatedAt === asked.updatedAt
    ? {
        ...item,
        value: item.confirmed,
        tried: undefined,
        since: undefined,
        mustSync: mayHaveArrived,
        hasFailed: mayHaveArrived,
      }
    : item

/** Nothing of it is to be sent: only what the server has isn't known. */
export const isUndone = ({ mustSync, value, confirmed, tried }: Item): boolean =>
  Boolean(mustSync) && !tried?.length && isSame(value, confirmed)

type Join = (text: string, versions: Versions) => string

/** A text that isn't there is an empty one. */
function joinText({ was, mine, tried = [] }: Late<unknown>, theirs: unknown, join: Join): Settled<unknown> {
  const [before, own, now, ...sent] = [was, mine, theirs, ...tried].map((text) => (text ?? '') as string)
  const { value } = settle({ was: before, mine: own, tried: sent }, now, joinOwn(join))
  return { value: value === now ? theirs : value || mine }
}

/**
 * What has waited, once it is known what the server has: a newer choice of another device stays, and both texts of one writer
 * are joined.
 */
export function compared<I extends Item>(item: I, theirs: I['value'], readAt: number, join?: Join): I {
  const next: I = { ...item, confirmed: theirs, tried: undefined }
  // What was chosen since is newer than what was read. Texts lose nothing by a look, even if the clock was set back meanwhile.
  if (!join && !mustRead(item.since, readAt)) return next
  const { value: mine, confirmed: was = theirs, tried } = item
  const late = { was, mine, tried }
  const { value } = join ? joinText(late, theirs, join) : settle(late, theirs)
  const mustSync = !isSame(value, theirs)
  const updatedAt = isSame(value, mine) ? item.updatedAt : now()
  return { ...next, value, mustSync, updatedAt, since: readAt, hasFailed: false }
}

/**
 * After a load: the records that it brought take the place of what was settled, or put back, before it began. What waits
 * stays, and so does what was settled since, for the answer can be older.
 */
export const loaded = <I extends Item>(item: I, atItsBegin: I | undefined): I | undefined =>
  item === atItsBegin && (!item.mustSync || isUndone(item)) ? undefined : item
