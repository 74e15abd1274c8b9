import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../testing/setup'
import PortfolioMobile from './index.vue'

const finished = { status: 'finished', uploadId: 1, title: 'Horta' } as never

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
