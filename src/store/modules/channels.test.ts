import { beforeEach, expect, test, vi } from 'vitest'
import { formOfChannel } from '@/domain/channels'
import { createUploadItem } from '@/domain/uploads'
import type { VideoRecord } from '@/domain/videos'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'

const { commit, dispatch, getters } = rootStore
const living = 'sala-de-aula-viva'
const timeline = (slug = living) => getters.getChannelTimelineBySlug(slug)
const preview = () => getters.getChannelPreview(living)
const titles = (videos: readonly VideoRecord[]) => videos.map(({ title }) => title)
const play = (videoDetails: VideoRecord) =>
  dispatch('setVideoDetailsFrom', { videoFrom: 'channel', videoDetails })

beforeEach(() => signIn('professor'))

test('a video has the neighbours that it has in the list where it was opened', async () => {
  await Promise.all([
    dispatch('fetchChannelTimeline', living),
    dispatch('fetchChannelTimelinePreview', living),
  ])
  expect([timeline().length, preview().length]).toEqual([12, 4])
  const neighbours = () => {
    const { previousVideo, nextVideo } = getters.getVideoDetails
    return [previousVideo?.title, nextVideo?.title]
  }
  await play(timeline()[3])
  expect(neighbours()).toEqual([timeline()[2].title, timeline()[4].title])
  await play(preview()[3])
  expect(neighbours()).toEqual([preview()[2].title, undefined])
  await dispatch('setVideoDetailsFrom', { videoFrom: 'evidence', videoDetails: timeline()[3] })
  expect(neighbours()).toEqual([undefined, undefined])
})

test('a heart, new texts and a removal show wherever the video is, whatever was asked for before', async () => {
  await signIn('patricia.lacerda')
  await Promise.all([
    dispatch('fetchChannelTimeline', living),
    dispatch('fetchChannelTimelinePreview', living),
  ])
  const [circle, , , , fifth] = timeline()
  await play(circle)
  await dispatch('favoriteVideoCard', circle)
  expect([timeline()[0], preview()[0], getters.getVideoDetails].map(({ favorite }) => favorite)).toEqual([
    true,
    true,
    true,
  ])

  let answer = () => {}
  sample.next({ path: /timeline$/ }, { until: new Promise<void>((done) => (answer = done)) })
  const late = dispatch('fetchChannelTimeline', living)
  await new Promise((resolve) => setTimeout(resolve, 100))
  const { mediumId, title } = timeline()[1]
  await dispatch('saveVideo', { id: mediumId!, title: 'Chamada', description: '' })
  commit('editMediaFromTimeline', { mediumId: mediumId!, title: 'Chamada', description: '' })
  expect([title, timeline()[1].title, preview()[1].title]).toEqual(['Chamada cantada', 'Chamada', 'Chamada'])
  await dispatch('removeChannelVideo', { channel: { slug: living }, mediumId: mediumId! })
  answer()
  await late
  expect(timeline()).toHaveLength(11)
  expect([titles(timeline()), titles(preview())].flat()).not.toContain('Chamada')
  expect(preview()[3].title).toBe(fifth.title)
})

test('the videos of one channel never hold up those of another', async () => {
  sample.next({ path: /timeline$/ }, { delay: 200 })
  await Promise.all([
    dispatch('fetchChannelTimeline', living),
    dispatch('fetchChannelTimeline', 'planejamento'),
  ])
  expect([timeline().length, timeline('planejamento').length]).toEqual([12, 10])
})

test('what is added shows at once, but not in the namesake of another institution', async () => {
  const { world, requests } = sample
  await signIn('rede')
  await dispatch('changeInstitution', { institutionId: 1 })
  const slug = 'boas-vindas'
  const namesake = world.channels.add({
    ...world.channels.where('slug', slug)[0],
    id: undefined,
    institutionId: 2,
  })
  await dispatch('fetchChannelTimeline', slug)
  const add = (institutionId: number) => {
    const [own] = world.videos.where('userId', getters.getUser.id!)
    const newRelationship = world.videos.add({ ...own, id: undefined, institutionId, title: 'Chegada' })
    return dispatch('saveChannelVideos', { relationshipId: slug, newRelationship, institutionId })
  }
  const readings = () => requests.filter(({ path }) => path.endsWith('/timeline')).length
  const before = readings()
  await add(2)
  expect(world.channelVideos.where('channelId', namesake.id)).toHaveLength(1)
  await add(1)
  await vi.waitFor(() => expect(timeline(slug)[0].title).toBe('Chegada'))
  expect([timeline(slug).length, readings() - before]).toEqual([5, 1])
})

test('that a channel had turned a video away is forgotten once it is there', async () => {
  const item = createUploadItem(
    { name: 'pizza.mp4', size: 1, type: 'video/mp4' },
    {
      relationship: { id: 'aulas-do-rafael', type: 'channel', action: 'saveChannelVideos' },
      institutionId: 1,
    },
  )
  const [{ id: videoId }] = sample.world.videos.where('title', 'Frações com pizza')
  commit('saveNewUploadItem', { ...item, videoId, status: 'finished', isTurnedAway: true })
  await dispatch('fetchChannelTimeline', 'planejamento')
  expect(getters.howManyUploadsFinished).toBe(1)
  await dispatch('fetchChannelTimeline', 'aulas-do-rafael')
  expect(getters.howManyUploadsFinished).toBe(0)
})

/** A colleague renames a channel, and makes another one that takes over its name and its address. */
function replace(slug: string) {
  const { channels, channelVideos } = sample.world
  const [former] = channels.where('slug', slug)
  const { id, name } = former
  channels.update(former, { slug: `${slug}-2026`, name: `${name} 2026` })
  const namesake = channels.add({ ...former, id: undefined, slug, name })
  const [{ videoId }] = channelVideos.where('channelId', id)
  channelVideos.add({ channelId: namesake.id, videoId, createdAt: new Date() })
  return { known: { id, slug }, namesake, videoId }
}

test('nothing that was meant for a channel reaches the one that has its address by now', async () => {
  await signIn('editora')
  await Promise.all([dispatch('fetchChannels'), dispatch('fetchChannelDetail', 'planejamento')])
  const { known, namesake, videoId } = replace('planejamento')
  const { world, requests } = sample
  const before = requests.length
  const video = { channelId: known.id, slug: known.slug, mediumId: videoId }
  commit('videoComments/write', { video, text: 'Ficou ótimo!' })
  const writes: Record<string, () => Promise<unknown>> = {
    delete: () => dispatch('deleteChannel', known),
    edit: () => dispatch('readChannel', known),
    follow: () => dispatch('followChannel', known),
    unfollow: () => dispatch('unfollowChannel', known),
    'remove a video': () => dispatch('removeChannelVideo', { channel: known, mediumId: videoId }),
    'add a video': () =>
      dispatch('saveChannelVideos', {
        relationshipId: known.slug,
        newRelationship: { id: videoId },
        data: { channelId: known.id },
        institutionId: 1,
      }),
    comment: () => dispatch('videoComments/sendDraft', video),
    'delete a comment': () => dispatch('videoComments/delete', { ...video, id: 1 }),
  }
  for (const [name, write] of Object.entries(writes))
    await expect(write(), name).rejects.toThrow('mudou de endereço')
  expect(requests.slice(before).filter(({ method }) => method !== 'GET')).toEqual([])
  expect(world.channels.get(namesake.id)).toBeDefined()
  expect(getters.getChannelDetail?.isLost).toBe(true)
  // The text is found again under the new address.
  const moved = { ...video, slug: 'planejamento-2026' }
  expect(getters['videoComments/getDraft'](moved).text).toBe('Ficou ótimo!')
  // The list keeps its place, and shows both.
  const names = () => getters.getChannels.items.map(({ name }) => name)
  await vi.waitFor(() => expect(names()).toContain('Planejamento'))
  expect(names()).toHaveLength(8)
})

test('a list that is read anew keeps its length, and what was changed here meanwhile', async () => {
  await dispatch('fetchChannels')
  await dispatch('fetchChannels')
  const { items, hasMore } = getters.getChannels
  const [followed] = items.filter(({ following }) => !following)
  let answer = () => {}
  sample.next({ path: /channels$/ }, { until: new Promise<void>((done) => (answer = done)) })
  const reading = dispatch('refreshChannels')
  await dispatch('followChannel', followed)
  answer()
  await reading
  expect(getters.getChannels).toMatchObject({ hasMore })
  expect(getters.getChannels.items.map(({ id }) => id)).toEqual(items.map(({ id }) => id))
  expect(getters.getChannels.items.find(({ id }) => id === followed.id)).toMatchObject({ following: true })
})

test('whoever closes a channel to themselves hears of it', async () => {
  await signIn('editora')
  await dispatch('fetchChannels')
  const [{ id, slug }] = sample.world.channels.where('slug', 'planejamento')
  const channel = await dispatch('readChannel', { slug })
  sample.world.channels.update(sample.world.channels.get(id), { makerId: 1 })
  const form = { ...formOfChannel(channel), accessType: 'invitees', adminType: 'me', invitees: [] } as const
  const change = { id, oldSlug: slug, form: { ...form, admins: [], invitees: [] } }
  expect(await dispatch('updateChannel', change)).toBe(false)
  expect(getters.getChannels.items.some((one) => one.id === id)).toBe(false)
})
