const HOUR = 60 * 60 * 1000

// The institutions are in Brazil, wherever the server stands.

/** "2026-03-05" */
export const dayOf = (date: Date) => new Date(date.getTime() - 3 * HOUR).toISOString().slice(0, 10)

/** Its first moment. */
export const startOf = (day: string) => new Date(`${day}T00:00:00-03:00`)

/** Of nothing there is none. */
export const average = (values: readonly number[]) =>
  values.length ? values.reduce((sum, value) => sum + value, 0) / values.length : null

export function groupBy<Key, T>(items: readonly T[], keyOf: (item: T) => Key): Map<Key, T[]> {
  const groups = new Map<Key, T[]>()
  for (const item of items) {
    const key = keyOf(item)
    const group = groups.get(key)
    if (group) group.push(item)
    else groups.set(key, [item])
  }
  return groups
}

/** How often each value occurs. */
export function countEach<Value extends string>(values: readonly Value[]): Partial<Record<Value, number>> {
  const counts: Partial<Record<Value, number>> = {}
  for (const value of values) counts[value] = (counts[value] ?? 0) + 1
  return counts
}
