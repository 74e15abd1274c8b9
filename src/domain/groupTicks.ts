/** A group with those below it that are known. `path` holds the ids from the top down to its own. */
export interface TickedGroup {
  id: number
  path: number[]
  children: TickedGroup[]
  /** There are children that aren't known yet. */
  hasMore?: boolean
  /** What the server says: all of it takes part, or some. */
  selected?: boolean
  indeterminate?: boolean
}

export interface Tick {
  path: number[]
  /** Null where those below speak for themselves. */
  on: boolean | null
  /** It was so before anybody ticked here. */
  isOld?: boolean
  /** Nobody has ticked the group itself: its children were all ticked one by one, and it stands for them. */
  children?: Tick[]
}

/** The groups about which somebody has decided. All others go with the nearest decision above them. */
export type Ticks = ReadonlyMap<number, Tick>

export type Mark = 'on' | 'off' | 'part'

export function isTicked(ticks: Ticks, path: number[]): boolean {
  for (let index = path.length; index--;) {
    const on = ticks.get(path[index])?.on
    if (typeof on === 'boolean') return on
  }
  return false
}

/** What every known group shows. Where children are missing, other decisions about them make it half ticked. */
export function markGroups(ticks: Ticks, groups: Iterable<TickedGroup>): Map<number, Mark> {
  const marks = new Map<number, Mark>()
  const partly = partlyTicked(ticks)

  function mark(group: TickedGroup): Mark {
    const { id, path, children, hasMore } = group
    const known = marks.get(id)
    if (known) return known
    const shown = new Set<Mark>(children.map(mark))
    if (hasMore || !children.length) {
      const own = isTicked(ticks, path) ? 'on' : 'off'
      shown.add(isStillPart(ticks, path) || partly.has(`${id} ${own}`) ? 'part' : own)
    }
    const [first] = shown
    const result = shown.size > 1 ? 'part' : first
    marks.set(id, result)
    return result
  }

  for (const group of groups) mark(group)
  return marks
}

/** What the server has half ticked stays so until somebody decides about it, or about a group above it. */
function isStillPart(ticks: Ticks, path: number[]): boolean {
  return ticks.get(path.at(-1)!)?.on === null && path.every((id) => !ticks.has(id) || ticks.get(id)!.isOld)
}

/** "12 on" where the group 12 would be ticked but for a decision below it. */
function partlyTicked(ticks: Ticks): Set<string> {
  const found = new Set<string>()
  for (const { path, on } of ticks.values()) {
    if (on === null) continue
    for (const id of path.slice(0, -1)) found.add(`${id} ${on ? 'off' : 'on'}`)
  }
  return found
}

/**
 * Somebody ticks or unticks groups: each decides for all below it. Unticked, its known children are named, too: hosts take
 * them away one by one. Children that are all alike speak for their group, if that is among the `known` ones.
 */
export function tickGroups(
  ticks: Ticks,
  groups: readonly TickedGroup[],
  on: boolean,
  known: ReadonlyMap<number, TickedGroup> = new Map(),
): Ticks {
  const ids = new Set(groups.map(({ id }) => id))
  const next = new Map([...ticks].filter(([, { path }]) => !path.some((id) => ids.has(id))))
  for (const group of groups) {
    next.set(group.id, { path: group.path, on })
    if (!on) for (const { id, path } of group.children) next.set(id, { path, on })
  }

  const above = [...new Set(groups.flatMap(({ path }) => path.slice(0, -1)))].flatMap(
    (id) => known.get(id) ?? [],
  )
  const marks = markGroups(next, above)
  for (const { id, path, children } of above.sort((one, other) => other.path.length - one.path.length)) {
    if (marks.get(id) === 'on') {
      const ticked = children.map((child) => next.get(child.id) ?? { path: child.path, on: true })
      for (const child of children) next.delete(child.id)
      if (!next.get(id)?.on) next.set(id, { path, on: true, children: ticked })
    } else if (marks.get(id) === 'off' && next.get(id)?.on !== false) next.set(id, { path, on: null })
  }
  return next
}

/** Groups have arrived: the server's own ticks count where nobody has unticked them, and ids get their place in the tree. */
export function takeUpGroups(ticks: Ticks, groups: readonly TickedGroup[]): Ticks {
  const next = new Map(ticks)
  for (const { id, path, selected, indeterminate } of groups) {
    const known = next.get(id)
    if (known) next.set(id, { ...known, path })
    else if (indeterminate) next.set(id, { path, on: null, isOld: true })
    else if (selected && !path.some((above) => ticks.get(above)?.on === false)) {
      next.set(id, { path, on: true, isOld: true })
    }
  }
  return next
}

/** Those that came before have been read again. */
export const renewGroups = (ticks: Ticks, groups: readonly TickedGroup[]): Ticks => {
  const ids = new Set(groups.map(({ id }) => id))
  return takeUpGroups(new Map([...ticks].filter(([id]) => !ids.has(id))), groups)
}

export const tickedIds = (ticks: Ticks, on: boolean): number[] =>
  [...ticks].flatMap(([id, tick]) => (tick.on === on ? id : []))

// What was `stored` when a picker opened or was saved last tells what a save changes.

/** The ticks that a save has stored. What was only half ticked because of those below it is off. */
export const storeTicks = (ticks: Ticks): Ticks =>
  new Map(
    [...ticks].map(([id, tick]) => {
      const on = tick.on === null && !tick.isOld ? false : tick.on
      return [id, { path: tick.path, on, isOld: true }]
    }),
  )

const isHalfTicked = (ticks: Ticks, path: number[]) => ticks.get(path.at(-1)!)?.on === null

/** The groups about which somebody has decided otherwise than before, by their ids. Those that only follow another one may be among them. */
function newTicks(ticks: Ticks, stored: Ticks): Map<number, { path: number[]; on: boolean }> {
  const found = new Map<number, { path: number[]; on: boolean }>()
  for (const [id, { path }] of new Map([...stored, ...ticks])) {
    if (isHalfTicked(ticks, path)) continue
    const on = isTicked(ticks, path)
    if (isHalfTicked(stored, path) || isTicked(stored, path) !== on) found.set(id, { path, on })
  }
  return found
}

const isBelowAny = (ids: ReadonlyMap<number, unknown>, path: number[]) =>
  path.slice(0, -1).some((id) => ids.has(id))

export const hasNewTicks = (ticks: Ticks, stored: Ticks): boolean => newTicks(ticks, stored).size > 0

/** Groups that stand for their children make way for them where some took part before: others may have taken those out. */
function spreadTicks(ticks: Ticks, stored: Ticks): Ticks {
  const spread = new Map<number, Tick>()
  const add = (tick: Tick) => {
    const { path, children = [] } = tick
    const isOlder = children.some((child) => isHalfTicked(stored, child.path) || isTicked(stored, child.path))
    spread.set(path.at(-1)!, isOlder ? { path, on: null } : tick)
    if (isOlder) children.filter((child) => !ticks.has(child.path.at(-1)!)).forEach(add)
  }
  ticks.forEach(add)
  return spread
}

/**
 * What a save sends: what was decided here, and nothing that others may have changed since. For the server each group decides
 * about all below it, so what is ticked and unticked there goes along.
 */
export function changedTicks(all: Ticks, stored: Ticks): Ticks {
  const ticks = spreadTicks(all, stored)
  const changed = newTicks(ticks, stored)
  const sent = new Map<number, Tick>([...changed].filter(([, { path }]) => !isBelowAny(changed, path)))
  for (const [id, tick] of ticks) if (isBelowAny(sent, tick.path)) sent.set(id, tick)
  return sent
}

/** The groups that a save takes out, all or in part: the topmost of each branch. */
export function leavingGroups(ticks: Ticks, stored: Ticks): number[] {
  const leaving = new Map([...newTicks(ticks, stored)].filter(([, { on }]) => !on))
  return [...leaving].flatMap(([id, { path }]) => (isBelowAny(leaving, path) ? [] : id))
}

/** Puts a group back as it was stored, with all below it. */
export function restoreGroup(ticks: Ticks, stored: Ticks, id: number): Ticks {
  const isBelow = ({ path }: Tick) => path.includes(id)
  const { path = [id] } = ticks.get(id) ?? stored.get(id) ?? {}
  const next = new Map([...ticks].filter(([, tick]) => !isBelow(tick)))
  next.set(id, { path, on: isTicked(stored, path), isOld: true })
  for (const [each, tick] of stored) if (isBelow(tick)) next.set(each, tick)
  // Those above it may have gone off with it.
  for (const above of path) {
    const former = stored.get(above)
    if (next.get(above)?.on === null && former?.on === null) next.set(above, former)
  }
  return next
}
