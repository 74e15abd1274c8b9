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
  on: boolean
  /** It was so before anybody ticked here. */
  isOld?: boolean
}

/** The groups about which somebody has decided. All others go with the nearest decision above them. */
export type Ticks = ReadonlyMap<number, Tick>

export type Mark = 'on' | 'off' | 'part'

export function isTicked(ticks: Ticks, path: number[]): boolean {
  for (let index = path.length; index--;) {
    const tick = ticks.get(path[index])
    if (tick) return tick.on
  }
  return false
}

/** What every known group shows. Closed groups are half ticked when there are other decisions below them. */
export function markGroups(ticks: Ticks, groups: readonly TickedGroup[]): Map<number, Mark> {
  const marks = new Map<number, Mark>()
  const partly = partlyTicked(ticks)

  function mark(group: TickedGroup): Mark {
    const { id, path, children, hasMore } = group
    const own = isTicked(ticks, path) ? 'on' : 'off'
    const below = new Set<Mark>(children.map(mark))
    if (hasMore && children.length) below.add(own)
    const isPart = children.length
      ? below.size > 1 || below.has('part')
      : isStillPart(ticks, group) || partly.has(`${id} ${own}`)
    const shown = isPart ? 'part' : children.length ? [...below][0] : own
    marks.set(id, shown)
    return shown
  }

  groups.forEach(mark)
  return marks
}

/** What the server knows of a closed group holds until somebody decides about it, or about a group above it. */
function isStillPart(ticks: Ticks, { indeterminate, path }: TickedGroup): boolean {
  return Boolean(indeterminate) && path.every((id) => !ticks.has(id) || ticks.get(id)!.isOld)
}

/** "12 on" where the group 12 would be ticked but for a decision below it. */
function partlyTicked(ticks: Ticks): Set<string> {
  const found = new Set<string>()
  for (const { path, on } of ticks.values()) {
    for (const id of path.slice(0, -1)) found.add(`${id} ${on ? 'off' : 'on'}`)
  }
  return found
}

/**
 * Somebody ticks or unticks a group: it decides for all below it. Unticked, its known children are named, too: hosts take
 * them away one by one. Children that are all alike speak for their group; `ancestors` are those above, from the top.
 */
export function tickGroup(
  ticks: Ticks,
  group: TickedGroup,
  on: boolean,
  ancestors: readonly TickedGroup[] = [],
): Ticks {
  const next = new Map([...ticks].filter(([, { path }]) => !path.includes(group.id)))
  next.set(group.id, { path: group.path, on })
  if (!on) for (const { id, path } of group.children) next.set(id, { path, on })

  for (const parent of [...ancestors].reverse()) {
    const marks = markGroups(next, parent.children)
    const shown = new Set(parent.children.map(({ id }) => marks.get(id)))
    if (parent.hasMore || shown.size > 1 || shown.has('part')) break
    if (shown.has('on')) {
      for (const { id } of parent.children) next.delete(id)
      next.set(parent.id, { path: parent.path, on: true })
    } else if (next.get(parent.id)?.on) next.delete(parent.id)
  }
  return next
}

/** Groups have arrived: the server's own ticks count where nobody has unticked them, and ids get their place in the tree. */
export function takeUpGroups(ticks: Ticks, groups: readonly TickedGroup[]): Ticks {
  const next = new Map(ticks)
  for (const { id, path, selected, indeterminate } of groups) {
    const known = next.get(id)
    if (known) next.set(id, { ...known, path })
    else if (selected && !indeterminate && !path.some((above) => ticks.get(above)?.on === false)) {
      next.set(id, { path, on: true, isOld: true })
    }
  }
  return next
}

export const tickedIds = (ticks: Ticks, on: boolean): number[] =>
  [...ticks].flatMap(([id, tick]) => (tick.on === on ? id : []))
