/*
 * Checks the channel reports against each other and against views posted during the test. Reports
 * are fetched through `read`, which signs in as admin, while ids come straight from the tables of
 * the running sample. Figures are compared as triples of viewed, unfinished and finished, in that
 * order. The world is reset before each test, since views that are posted change the figures.
 */
import { afterAll, beforeEach, expect, test } from 'vitest'
import { startSample } from './server'
import { signIn } from './testClient'

const sample = await startSample({ quiet: true })

beforeEach(() => sample.reset())
afterAll(() => sample.close())

const reports = 'institutions/1/reports/channels'
const idOf = (table: 'channels' | 'videos', key: string, value: string) =>
  sample.world[table].all.find((row) => row[key as 'id'] === (value as never))!.id

/**
 * `rows` is empty when an answer has no `data`; an answer about a single record puts that object
 * there instead of a list.
 */
async function read(path: string) {
  const { status, body } = await (await signIn(sample, 'admin')).list(reports + path)
  return { status, ...body, rows: (body.data ?? []) as unknown as { id: string; meta: Counts }[] }
}
type Counts = Record<string, number>

const countsOf = ({ viewed, unfinished, finished }: Counts) => [viewed, unfinished, finished]
/**
 * Adds column by column: rows of 3, 1, 2 and 2, 2, 0 give [5, 3, 2].
 */
const sum = (rows: { meta: Counts }[]) =>
  ['viewed', 'unfinished', 'finished'].map((key) => rows.reduce((total, { meta }) => total + meta[key], 0))

/** That of a video in a channel. */
function pathOf(slug: string, title: string) {
  const channelId = idOf('channels', 'slug', slug)
  const videoId = idOf('videos', 'title', title)
  const [{ id: placeId }] = sample.world.channelVideos
    .where('channelId', channelId)
    .filter((place) => place.videoId === videoId)
  return { path: `/${channelId}/videos/${videoId}`, videos: `/${channelId}/videos`, placeId, videoId }
}

test('all channels, each channel and each video come to the same figures', async () => {
  const { meta } = await read('/stats')
  const channels = await read('?sort=channelName')
  expect(channels.data.map(({ attributes }) => attributes.name).slice(0, 2)).toEqual([
    'Aulas do Rafael',
    'Boas-vindas',
  ])
  expect(countsOf(meta as Counts)).toEqual(sum(channels.rows))
  // Keeps the sums from agreeing merely because a column is zero throughout.
  expect(channels.rows.some(({ meta }) => meta.unfinished && meta.finished)).toBe(true)
  for (const { id, meta } of channels.rows)
    expect(sum((await read(`/${id}/videos`)).rows)).toEqual(countsOf(meta))
})

test('whoever goes on with a video has watched what all their views hold', async () => {
  const { path, videos, placeId, videoId } = pathOf('sala-de-aula-viva', 'Rodas de conversa com os pequenos')
  const { send } = await signIn(sample, 'professor')
  const watch = (...excerpts: boolean[]) =>
    send('POST', `institutions/1/medium_mediumables/${placeId}/video_views`, {
      data: { attributes: { watchtime: 15, excerpts } },
    })
  const look = async () => {
    const { meta } = await read(`${path}/stats`)
    const { rows } = await read(videos)
    expect(countsOf(meta as Counts)).toEqual(countsOf(rows.find(({ id }) => id === String(videoId))!.meta))
    const excerpts = (await read(`${path}/watched_excerpts`)).meta.watched_excerpts as Counts
    // `%25` is an encoded percent sign, so the pattern reads `%professor@%`.
    const own = await read(`${path}/users?filter[name,email][like]=%25professor@%25`)
    return { counts: countsOf(meta as Counts), excerpts, own: own.rows[0].meta.total_watched_excerpts }
  }
  const before = await look()
  const [viewed, unfinished, finished] = before.counts
  expect(before.own).toBe(0)
  await watch(true, false, false)
  expect(await look()).toMatchObject({ counts: [viewed + 1, unfinished + 1, finished], own: 1 })
  // Joined with the first view this makes three of three, so the person moves from unfinished to
  // finished: viewed stays at one more, and unfinished falls back to where it began.
  await watch(false, true, true)
  const after = await look()
  expect(after).toMatchObject({ counts: [viewed + 1, unfinished, finished + 1], own: 3 })
  expect(after.excerpts).toEqual({
    1: before.excerpts[1] + 1,
    2: before.excerpts[2] + 1,
    3: before.excerpts[3] + 1,
  })
})

test('the people of each state are as many as the figures say, and sorted by what they did', async () => {
  const { path } = pathOf('sala-de-aula-viva', 'Rodas de conversa com os pequenos')
  const { meta } = await read(`${path}/stats`)
  const { total_participants, viewed, unfinished, finished } = meta as Counts
  const count = async (...tests: string[]) => {
    const query = tests.map((test) => `with[_total_watched_excerpts]${test}`).join('&')
    return (await read(`${path}/users?page[size]=10&${query}`)).meta.total_count
  }
  // Of three excerpts, none watched means a participant who isn't among the viewed, one or two
  // means unfinished, and three means finished. `total_count` is compared because a page holds ten
  // people at most.
  expect([await count('[eq]=0'), await count('[gt]=0', '[lt]=3'), await count('[eq]=3')]).toEqual([
    total_participants - viewed,
    unfinished,
    finished,
  ])
  const { rows } = await read(`${path}/users?sort=-_total_comments`)
  expect(rows[0].meta.total_comments).toBe(Math.max(...rows.map(({ meta }) => meta.total_comments)))
  // A maximum of 0 or 1 could be a mere tie and would say little about the order.
  expect(rows[0].meta.total_comments).toBeGreaterThan(1)
})

test('a live video has no excerpts, and is reported all the same', async () => {
  const { path } = pathOf('sala-de-aula-viva', 'Ao vivo: a horta na escola')
  expect(await read(`${path}/watched_excerpts`)).toMatchObject({
    status: 200,
    meta: { watched_excerpts: {} },
  })
  expect(await read(path)).toMatchObject({ status: 200, data: { attributes: { number_of_excerpts: null } } })
  // This video exists, but in another channel; swapped into the path as the last number, it must
  // not be found.
  const other = pathOf('planejamento', 'Como planejar uma sequência didática')
  expect((await read(path.replace(/\d+$/, String(other.videoId)))).status).toBe(404)
})
