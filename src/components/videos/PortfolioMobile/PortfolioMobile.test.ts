import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { createUploadItem } from '@/domain/uploads'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../testing/setup'
import PortfolioMobile from './index.vue'

const finished = { status: 'finished', uploadId: 1, title: 'Horta' } as never

const relationship = { id: 7, type: 'evidence', action: 'evidence/saveVideos' } as const

async function open(props: Partial<InstanceType<typeof PortfolioMobile>['$props']> = {}) {
  await signIn('aline.cardoso')
  const list = mount(PortfolioMobile, { props })
  await vi.waitFor(() => expect(list.findAll('article')).toHaveLength(4))
  return list
}

test('a tap on the blank part of a card or on its box chooses the video, one on the rest plays it', async () => {
  const list = await open({ type: 'dialog-add-video', showAddMediaBtn: false })
  const [first, second] = list.findAll('article')
  const chosen = () => (list.emitted('selectedVideos')?.at(-1)?.[0] as { id: number }[]).map(({ id }) => id)
  const [{ id: firstId }, { id: secondId }] = rootStore.getters.getVideos

  await first.trigger('click')
  await second.get('[role=checkbox]').trigger('click')
  expect(chosen()).toEqual([firstId, secondId])

  // What was chosen stays so when the list is loaded anew.
  sample.world.videos.remove(sample.world.videos.where('title', 'Roda de conversa')[0])
  rootStore.commit('saveNewUploadItem', finished)
  await vi.waitFor(() => expect(list.findAll('article')).toHaveLength(3))
  expect(list.findAll('[role=checkbox][aria-checked=true]')).toHaveLength(2)

  await first.trigger('click')
  expect(chosen()).toEqual([secondId])
  for (const part of ['button', 'h2', 'time']) await second.get(part).trigger('click')
  expect(list.emitted('openVideoPlayer')).toHaveLength(3)
  expect(rootStore.getters.getVideoDetails.id).toBe(secondId)
  expect(chosen()).toEqual([secondId])
})

test('the card of an upload stays until the list has its video, and opens no player', async () => {
  const list = await open()
  sample.next({ path: /\/videos$/ }, { status: 500 })
  rootStore.commit('saveNewUploadItem', finished)
  await vi.waitFor(() => expect(list.findAll('article')).toHaveLength(5))
  const upload = list.findAll('article')[0]
  expect(upload.text()).toContain('Upload concluído')
  await upload.trigger('click')
  expect(list.emitted('openVideoPlayer')).toBeUndefined()

  await vi.waitFor(() => {
    window.dispatchEvent(new Event('online'))
    expect(list.findAll('article')).toHaveLength(4)
  })
})

test('a picker without new videos says so, and shows what will join them', async () => {
  const picker = await open({ type: 'dialog-add-video', showAddMediaBtn: false, relationship })
  const held = rootStore.getters.getVideos.map(({ id }) => [id, { id, attributes: {} }])
  rootStore.commit('evidence/setVideos', { videos: Object.fromEntries(held) })
  await vi.waitFor(() => expect(picker.text()).toContain('Não há novos vídeos no seu portfólio'))

  const file = { name: 'horta.mp4', size: 1, type: 'video/mp4' }
  rootStore.commit('saveNewUploadItem', createUploadItem(file, {}))
  rootStore.commit('saveNewUploadItem', createUploadItem(file, { relationship }))
  await vi.waitFor(() => expect(picker.findAll('article')).toHaveLength(1))
  expect(picker.text()).not.toContain('Não há novos')
  expect(picker.text()).toContain('Adicionar mídia')
})
