const noteKinds = ['positive', 'observation', 'negative'] as const
export type NoteKind = (typeof noteKinds)[number]

/** "03-2026" */
export const monthOf = (date: string) => date.split('-', 2).reverse().join('-')

/** How many notes of each kind there are in each month, from the first on. */
export function notesByMonth(
  entries: readonly { cycle_date: string; comment_type: string; count: number }[],
) {
  const dates = [...new Set(entries.map((entry) => entry.cycle_date))].sort()
  const counts = new Map(entries.map((entry) => [`${entry.cycle_date} ${entry.comment_type}`, entry.count]))
  return {
    months: dates.map(monthOf),
    counts: noteKinds.map((kind) => dates.map((date) => counts.get(`${date} ${kind}`) ?? 0)),
  }
}
