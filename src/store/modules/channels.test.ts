import { beforeEach, expect, test, vi } from 'vitest'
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
  await dispatch('removeChannelVideo', { channelSlug: living, mediumId: mediumId! })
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

test('a channel that a colleague has renamed is neither deleted nor said to be', async () => {
  await signIn('editora')
  await dispatch('fetchChannels')
  const { channels } = sample.world
  const [channel] = channels.where('slug', 'planejamento')
  channels.update(channel, { slug: 'planos' })
  await expect(dispatch('deleteChannel', 'planejamento')).rejects.toThrow('mudou de endereço')
  expect(channels.get(channel.id)).toBeDefined()
  // The list, which still had it there, begins anew.
  expect(getters.getChannels.items).toEqual([])
})
