import { path } from '@/helpers/path'

/** Each group stands for all below it, but for those that were taken out. */
interface Groups {
  selectedGroupIds: number[]
  unselectedGroupIds: number[]
}

/** What a report is narrowed down to. */
export interface ReportFilter {
  /** Days, as "2026-03-05". */
  start?: string | null
  end?: string | null
  groups?: Groups
}

function groupsQuery({ selectedGroupIds: ids, unselectedGroupIds: without }: Groups) {
  if (!ids.length) return {}
  return {
    'filter[groups.id][in]': ids.join(','),
    ...(without.length && { 'filter[groups.id][nin]': without.join(',') }),
  }
}

/** Whole days, by the clock of the user. What isn't set narrows nothing. */
export const reportQuery = (field: string, { start, end, groups }: ReportFilter) => ({
  ...(start && { [`filter[${field}][ge]`]: new Date(`${start}T00:00:00.000`).toISOString() }),
  ...(end && { [`filter[${field}][le]`]: new Date(`${end}T23:59:59.999`).toISOString() }),
  ...(groups && groupsQuery(groups)),
})

/** In percent, with two decimals. Of nothing there is no share. */
export const shareOf = (part = 0, total = 0) =>
  part > 0 && total > 0 ? Math.round((10_000 * part) / total) / 100 : 0

/** A tile of how many there are of one state, and of their share of all. */
export const shareTile = (key: string, title: string, value: number, total: number, color: string) => ({
  key,
  title,
  value,
  progressNumber: shareOf(value, total),
  progressColor: `text-${color}-900`,
})

/** Where the report on courses stands: on all of them, or on those of a cycle. */
export const coursesReportPath = (cycleId?: string | null) =>
  cycleId ? path`/reports/formations/${cycleId}/courses` : '/reports/courses'
