import { monthAndYear, monthsBetween } from '@/helpers/dates'
import { stageTypes } from './processes'
import { stagesOfReport } from './stageReports'
import { formatWatchedTime, planVideoExcerpts } from './videoWatchStats'

// What the charts of reports show, worked out of the server's answers.

/** How many activities were done on each day. */
export function activitiesByDay(days: readonly { date: string; finished: number }[]) {
  const sorted = [...days].sort((a, b) => (a.date < b.date ? -1 : 1))
  return {
    labels: sorted.map(({ date }) => date.split('-').reverse().join('/')),
    data: sorted.map(({ finished }) => finished),
  }
}

export interface ReachedActivity {
  position: number
  meta: { courseModPosition: number; courseModName: string; totalUsers: number }
}

/** How many people have come to each activity of a course. The first one of a module bears its name. */
export function usersByActivity(cards: readonly ReachedActivity[]) {
  // Each is read once: what the store watches is slow to compare.
  const sorted = cards
    .map(({ position, meta: { courseModPosition, courseModName, totalUsers } }) => {
      return { position, courseModPosition, courseModName, totalUsers }
    })
    .sort((a, b) => a.courseModPosition - b.courseModPosition || a.position - b.position)
  return {
    mods: sorted.map(({ courseModName }) => courseModName),
    labels: sorted.map(({ courseModPosition, courseModName }, index) =>
      courseModPosition === sorted[index - 1]?.courseModPosition ? '' : courseModName,
    ),
    data: sorted.map(({ totalUsers }) => totalUsers),
  }
}

/**
 * How many people have watched each excerpt of a video, at its end. The curve begins on the level of the first one.
 * Excerpts count from 1; what nobody has watched may be missing.
 */
export function viewersByExcerpt(duration: number, watched: Readonly<Record<string, number>>) {
  const { excerptsTotal, excerptDuration } = planVideoExcerpts(duration)
  const counts = Array.from({ length: excerptsTotal }, (_, index) => watched[index + 1] ?? 0)
  const ends = counts.map((_, index) =>
    index + 1 < excerptsTotal ? (index + 1) * excerptDuration : duration,
  )
  return {
    labels: ['0s', ...ends.map((end) => formatWatchedTime(null, null, null, end) ?? '')],
    data: [counts[0], ...counts],
  }
}

interface Month {
  month: string
  value?: number | null
}

/**
 * Several series over the same months: all of a period, or those that one of them has. Where a month has nothing, its line
 * has a gap; `none` says otherwise.
 */
export function overMonths(
  series: readonly (readonly Month[])[],
  { period, none = null }: { period?: { start: string; end: string }; none?: number | null } = {},
) {
  const months = period
    ? monthsBetween(period.start, period.end)
    : [...new Set(series.flat().map(({ month }) => month))].sort()
  return {
    labels: months.map(monthAndYear),
    data: series.map((points) =>
      months.map((month) => points.find((point) => point.month === month)?.value ?? none),
    ),
  }
}

interface CycleCounts {
  header_section?: { started: number; finished: number }
  overall_section?: Record<string, { finished: number }>
}

/** How many have finished each stage, out of those who had come to it. */
export function finishedByStage({ header_section: all, overall_section: stages }: CycleCounts) {
  const shown = stagesOfReport(stages)
  // People go through them in another order than reports have.
  const path = Object.keys(stageTypes).flatMap((type) => shown.filter((stage) => stage.type === type))
  const begun = (all?.started ?? 0) + (all?.finished ?? 0)
  return {
    labels: shown.map(({ label }) => label),
    data: shown.map(({ part }) => part.finished),
    bases: shown.map((stage) => path[path.indexOf(stage) - 1]?.part.finished ?? begun),
  }
}
