/** Mentoring is reported by school or by mentor. */
export type MentoringKind = 'schools' | 'mentors'

/** Unlike other reports, this one knows days alone. */
export const mentoringPeriod = (start: string, end: string) => ({
  'filter[growth_processes.finished_at][ge]': start,
  'filter[growth_processes.finished_at][le]': end,
})

/** How many people were mentored once, twice, or more often, and how many mentorings that makes. */
interface MentoringCounts {
  category_one: number
  category_two: number
  category_three: number
  finished_count: number
}

export const mentoringCategories = [
  { key: 'category_one', label: '1 mentoria', shade: 300 },
  { key: 'category_two', label: '2 mentorias', shade: 600 },
  { key: 'category_three', label: '+ de 3 mentorias', shade: 900 },
] as const

const percentOf = (part: number, whole: number) =>
  whole > 0 ? Math.min(100, Math.max(0, Math.floor((100 * part) / whole))) : 0

/** Its width is a share of the longest bar, that of its sections a share of its own: all in percent. */
export function mentoringBar(row: MentoringCounts, longest = 0) {
  return {
    width: percentOf(row.finished_count, longest),
    sections: mentoringCategories.flatMap(({ key, ...category }) => {
      const count = row[key]
      return count > 0 ? [{ ...category, count, width: percentOf(count, row.finished_count) }] : []
    }),
  }
}
