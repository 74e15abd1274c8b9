/*
 * Pins down how a video is cut into excerpts, how watched time is worded and when watching is
 * saved. The tables test pure functions; the last two tests drive `recordWatching` through
 * `watch`, whose saves stay open until the test answers them, so that waiting and failing saves
 * can be staged in a fixed order.
 */
import { expect, test } from 'vitest'
import {
  describeWatching,
  formatWatchedTime,
  planVideoExcerpts,
  recordWatching,
  type Watched,
} from './videoWatchStats'

// 1801 seconds are just over half an hour, so the limit rises to 30: 1801 / 30 rounds to 60
// excerpts, and 1801 / 60 to 30 seconds each.
test.each([
  [0, 1, 0],
  [7, 1, 7],
  [52, 3, 17],
  [600, 40, 15],
  [1800, 120, 15],
  [1801, 60, 30],
  [4500, 100, 45],
  [6000, 100, 60],
])('a video of %i seconds has %i excerpts of %i', (duration, excerptsTotal, excerptDuration) => {
  expect(planVideoExcerpts(duration)).toMatchObject({ excerptsTotal, excerptDuration })
})

test.each([
  [[3, 4, 130], '1m 37s (75%)'],
  [[1, 2, 120], '1m (50%)'],
  [[1, 2, 9000], '1h 15m (50%)'],
  [[1, 100, 50], '-'],
  [[0, 4, 130], undefined],
  [[undefined, undefined, undefined, 75], '1m 15s'],
  [[null, null, null, 120], '2m'],
  [[0, 0, 0, 3605.257], '1h 0m 5.26s'],
])('the watched time of %j is written as %s', (values, text) => {
  expect(formatWatchedTime(...values)).toBe(text)
})

test.each([
  [undefined, undefined, 'não visualizou'],
  [0, 3, 'não visualizado'],
  [2, null, 'não visualizado'],
  [1, 3, 'incompleto'],
  [3, 3, 'finalizado'],
  // The video was cut after somebody had watched it.
  [4, 3, 'finalizado'],
])('whoever has watched %s of %s excerpts reads as "%s"', (watched, total, text) => {
  expect(describeWatching(watched, total).text).toBe(text)
})

/** Each save waits until it is answered. */
function watch(duration: number) {
  const saves: { watched: Watched; succeed: () => void; fail: () => void }[] = []
  const hear = recordWatching(
    duration,
    (watched) => new Promise<void>((succeed, fail) => saves.push({ watched, succeed, fail })),
  )
  return {
    saves,
    play(from: number, to: number) {
      // Quarter steps name a whole second up to four times, and it must still count once.
      for (let position = from; position <= to; position += 0.25) hear(position)
    },
  }
}
/**
 * A timer fires after the pending promise callbacks, so the recorder has dealt with the answer by
 * then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))

test('an excerpt is saved once half of its seconds were watched, and none of them twice', async () => {
  const { saves, play } = watch(600)
  play(0, 7.75)
  expect(saves).toHaveLength(0)
  play(8, 20)
  expect(saves).toHaveLength(1)
  const { watchtime, excerpts } = saves[0].watched
  expect([watchtime, excerpts.length, excerpts.indexOf(true), excerpts.lastIndexOf(true)]).toEqual([
    8, 40, 0, 0,
  ])
  saves[0].succeed()
  await settled()
  play(0, 20)
  // Jumped over: 21 to 99.
  play(100, 104)
  expect(saves).toHaveLength(1)
  // Second 105 is only the sixth one watched of excerpt 7; 106 to 113 are eight of excerpt 8,
  // which sets off the save.
  play(105, 113)
  expect(saves[1].watched.watchtime).toBe(12 + 14)
})

test('what a failed save held goes with the next, which waits for the one on its way', async () => {
  const { saves, play } = watch(52)
  play(0, 9)
  saves[0].fail()
  await settled()
  // A failure alone brings no retry: the excerpt counts as told, so the next save waits for
  // another one.
  expect(saves).toHaveLength(1)
  play(9.25, 26)
  play(26.25, 52.9)
  expect(saves.map(({ watched }) => watched)).toEqual([
    { watchtime: 9, excerpts: [true, false, false] },
    { watchtime: 26, excerpts: [true, true, false] },
  ])
  saves[1].succeed()
  await settled()
  // The last second lies beyond the three excerpts of 17.
  expect(saves[2].watched).toEqual({ watchtime: 26, excerpts: [true, true, true] })
  saves[2].succeed()
  await settled()
  expect(saves).toHaveLength(3)
})
