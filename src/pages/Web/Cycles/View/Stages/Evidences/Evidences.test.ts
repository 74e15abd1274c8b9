import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../../../../testing/setup'
import DialogAddEditComment from './DialogAddEditComment.vue'
import Evidences from './index.vue'

const { commit, dispatch, getters } = rootStore

test('a comment stays with the video on which it was begun, whatever arrives meanwhile', async () => {
  await signIn('professor')
  await dispatch('requestGrowthProcess', 4)
  const { id } = getters.getGrowthStages[0]
  const relationship = { id, type: 'evidence' as const, action: 'evidence/saveVideos' }
  const attach = (...titles: string[]) =>
    dispatch('attachVideos', {
      relationship,
      videos: titles.map((title) => sample.world.videos.where('title', title)[0]),
    })
  await attach('Ditado de rimas', 'Leitura em roda')

  const provide = { processPage: {}, selectFile() {} }
  const page = mount(Evidences, { global: { provide } })
  const heading = () => page.find('article h2').text()
  await vi.waitFor(() => expect(heading()).toBe('Ditado de rimas'))
  await page.find('[aria-label="Leitura em roda"]').trigger('click')
  page.vm.addComment(3.0004)
  await attach('Frações com pizza')
  expect(heading()).toBe('Leitura em roda')

  const dialog = page.findComponent(DialogAddEditComment)
  await vi.waitFor(() => expect(dialog.props('dialogStatus')).toBe(true))
  await dialog.setData({ text: '<p>Sem pressa.</p>', kind: 'neutral' })
  await dialog.vm.save()
  const [comment] = sample.world.evidenceComments.where('text', '<p>Sem pressa.</p>')
  const { videoId } = sample.world.evidenceVideos.get(comment.evidenceVideoId)
  expect(sample.world.videos.get(videoId).title).toBe('Leitura em roda')
  expect(comment.commentedAt).toBe(3000)

  await attach('Mapa do bairro')
  await vi.waitFor(() => expect(heading()).toBe('Ditado de rimas'))
  page.unmount()
  commit('resetGrowthProcess')
})

test('a comment that was left keeps its moment, and one that is begun in its place has its own', async () => {
  await signIn('mentora')
  const openAt = (commentAt: number) =>
    mount(DialogAddEditComment, { props: { dialogStatus: true, evidenceId: 1, videoId: 1, commentAt } })
  const former = openAt(3000)
  await former.setData({ text: '<p>Sem pressa.</p>' })
  former.unmount()

  const form = openAt(9000)
  await vi.waitFor(() => expect(form.vm.text).toBe('<p>Sem pressa.</p>'))
  await form.setData({ text: '<p>Com calma.</p>' })
  expect(form.vm.moment).toBe(3000)
  await form.setData({ text: '' })
  await form.setData({ text: '<p>Todos falaram.</p>' })
  expect(form.vm.moment).toBe(9000)
  form.vm.close()
  form.unmount()
})
