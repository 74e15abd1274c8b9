import { beforeEach, expect, test } from 'vitest'
import { createUploadItem } from '@/domain/uploads'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'

const { commit, dispatch, getters } = rootStore
const titles = () => getters.getVideos.map(({ title }) => title)

beforeEach(() => signIn('professor'))

test('the portfolio never stands for the favourites', async () => {
  sample.next({ path: /videos$/ }, { delay: 300 })
  await Promise.all([dispatch('fetchVideos'), dispatch('fetchFavoriteVideos')])
  expect(titles()).toContain('Horta da turma')
  await dispatch('fetchVideos')
  expect(titles()).toHaveLength(8)
  expect([titles()[0], getters.getVideos[0].$publisher?.name]).toEqual([
    'Frações com pizza',
    'Rafael Tavares',
  ])

  sample.next({ path: /favorites$/ }, { status: 500 })
  await expect(dispatch('fetchFavoriteVideos')).rejects.toMatchObject({ status: 500 })
  expect(titles()).toEqual([])
})

test('a video is renamed and deleted once the server agrees', async () => {
  await dispatch('fetchVideos')
  const [first, second] = getters.getVideos
  await dispatch('saveVideo', { id: first.id, mediumId: undefined, title: 'Frações', description: '' })
  await dispatch('deleteVideo', second)
  const used = getters.getVideos.find(({ title }) => title === 'Sarau do 5º ano')!
  await expect(dispatch('deleteVideo', used)).rejects.toMatchObject({
    data: { errors: [{ code: 'video_in_active_cicle' }] },
  })
  const shown = titles()
  await dispatch('fetchVideos')
  expect([shown.length, shown[0], titles()]).toEqual([7, 'Frações', shown])
})

test('a list that was asked for before a change undoes nothing', async () => {
  await dispatch('fetchVideos')
  const [first, second, third] = getters.getVideos
  let answer = () => {}
  sample.next({ method: 'GET', path: /videos$/ }, { until: new Promise<void>((done) => (answer = done)) })
  const late = dispatch('fetchVideos')
  await new Promise((resolve) => setTimeout(resolve, 100))
  await dispatch('saveVideo', { id: first.id, title: 'Frações', description: '' })
  await dispatch('deleteVideo', second)
  answer()
  await late
  expect(titles().slice(0, 2)).toEqual(['Frações', third.title])
})

test('a video is known by its own id where the record is its place in a channel', async () => {
  await dispatch('fetchVideos')
  const [{ id }, other] = getters.getVideos
  commit('setVideos', [
    { ...other, id, mediumId: other.id },
    { ...other, id: 9000, mediumId: id },
  ])
  commit('updateVideoDetailsFromList', { videoId: id, title: 'Frações', description: '' })
  expect(titles()).toEqual([other.title, 'Frações'])
  await dispatch('deleteVideo', { id })
  expect(titles()).toEqual([other.title])
})

test('a video that was deleted elsewhere leaves the list, and its upload the panel', async () => {
  await dispatch('fetchVideos')
  const [{ id, title }] = getters.getVideos
  const upload = createUploadItem({ name: 'aula.mp4', size: 1, type: 'video/mp4' }, {})
  commit('saveNewUploadItem', { ...upload, status: 'finished', videoId: id })
  sample.next({ method: 'DELETE', path: /videos/ }, { status: 404 })
  await dispatch('deleteVideo', { id })
  expect(titles()).not.toContain(title)
  expect(getters.howManyUploadsFinished).toBe(0)
})
