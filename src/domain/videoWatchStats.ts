/** How a video is divided, in its player and in the reports about it: into excerpts of nearly equal length. */
export function planVideoExcerpts(videoDuration: number) {
  const minutes = videoDuration / 60
  const maxExcerptDuration = minutes <= 30 ? 15 : minutes <= 60 ? 30 : minutes <= 90 ? 45 : 60
  const excerptsTotal = Math.round(videoDuration / maxExcerptDuration) || 1
  const excerptDuration = Math.round(videoDuration / excerptsTotal)
  return {
    videoDuration,
    minutes,
    maxExcerptDuration,
    excerptsTotal,
    excerptDuration,
    minExcerptWatched: Math.round(excerptDuration / 2),
    excerptsTotalDuration: excerptsTotal * excerptDuration,
  }
}

/** "1m 37s (75%)" for a part of the excerpts; without them "1m 15s", for the seconds. */
export function formatWatchedTime(
  watched?: number | null,
  total?: number | null,
  duration?: number | null,
  seconds?: number | null,
): string | undefined {
  if (watched && total && duration) {
    const time = Math.floor((duration * watched) / total)
    return time ? `${writeTime(time)} (${Math.round((watched / total) * 100)}%)` : '-'
  }
  return seconds ? writeTime(Math.round(seconds * 100) / 100) : undefined
}

function writeTime(time: number): string {
  const hours = Math.floor(time / 3600)
  const seconds = Number((time % 60).toFixed(2))
  return [hours && `${hours}h`, `${Math.floor(time / 60) % 60}m`, seconds && `${seconds}s`]
    .filter(Boolean)
    .join(' ')
}

/** What a report says of somebody who has watched so many of its excerpts. */
export function describeWatching(watched?: number | null, total?: number | null) {
  const share = watched && total ? watched / total : 0
  if (share >= 1) return { text: 'finalizado', classes: 'green-status' }
  if (share > 0) return { text: 'incompleto', classes: 'yellow-status' }
  const isUnknown = typeof (watched ?? total) !== 'number'
  return { text: isUnknown ? 'não visualizou' : 'não visualizado', classes: 'red-status' }
}

export interface Watched {
  /** Seconds since the last save. */
  watchtime: number
  /** For each excerpt whether it counts as watched. */
  excerpts: boolean[]
}

/**
 * Hears the positions of a video of so many whole seconds while it plays. Each time another excerpt has been watched,
 * it saves what the server doesn't know yet: one save at a time, and what a failed one held goes with the next.
 */
export function recordWatching(duration: number, save: (watched: Watched) => Promise<unknown>) {
  const { excerptsTotal, excerptDuration, minExcerptWatched } = planVideoExcerpts(duration)
  const seconds = Array.from({ length: excerptsTotal }, () => new Set<number>())
  let savedSeconds = 0
  let toldExcerpts = 0
  let isSaving = false

  async function tell() {
    const excerpts = seconds.map(({ size }) => size >= minExcerptWatched)
    const watchedExcerpts = excerpts.filter(Boolean).length
    if (isSaving || watchedExcerpts === toldExcerpts) return
    const watchtime = seconds.reduce((sum, { size }) => sum + size, 0) - savedSeconds
    isSaving = true
    toldExcerpts = watchedExcerpts
    try {
      await save({ watchtime, excerpts })
      savedSeconds += watchtime
    } catch {
      // Nobody who watches a video is told.
    }
    isSaving = false
    void tell()
  }

  return (position: number) => {
    const second = Math.floor(position)
    if (second < 1 || second > duration) return
    const excerpt = Math.min(Math.ceil(second / excerptDuration), excerptsTotal) - 1
    seconds[excerpt].add(second)
    void tell()
  }
}
