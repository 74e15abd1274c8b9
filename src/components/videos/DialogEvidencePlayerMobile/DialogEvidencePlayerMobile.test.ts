import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import VideoPlayer from '@/components/videos/VideoPlayer/index.vue'
import { rootStore } from '@/store'
import DialogEvidencePlayerMobile from './index.vue'

const video = { id: 7, title: 'Horta da turma', url: 'https://videos.example/7.mp4' }

async function open() {
  rootStore.commit('setVideoDetails', video)
  const dialog = mount(DialogEvidencePlayerMobile, { props: { visible: false } })
  await dialog.setProps({ visible: true })
  return dialog
}

test('its player is within reach, and the open video is forgotten when the dialog closes or goes', async () => {
  const dialog = await open()
  const player = dialog.vm.$refs.morvishPlayer as InstanceType<typeof VideoPlayer>
  expect(player.url).toBe(video.url)
  expect(document.querySelector('.dialog-evidence-player main')!.contains(player.$el)).toBe(true)

  await dialog.setProps({ visible: false })
  expect(dialog.findComponent(VideoPlayer).exists()).toBe(false)
  expect(rootStore.getters.getVideoDetails).toEqual({ from: '' })
  dialog.unmount()

  const other = await open()
  other.unmount()
  expect(rootStore.getters.getVideoDetails).toEqual({ from: '' })
})
