import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createUploadItem, type UploadRelationship } from '@/domain/uploads'
import { rootStore } from '@/store'
import { attachActions } from '@/store/modules/videoUpload/attachVideos'
import { sample, signIn } from '../../../../testing/setup'
import DialogAddEditVideoFromGallery from './index.vue'

const relationship: UploadRelationship = {
  id: 3,
  type: 'course',
  action: 'courses/cards/saveVideo',
  data: { modId: 9 },
}
const attach = vi.fn()
const path = /videos$/

const find = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)]
const titles = () => find('.video-card h3').map((title) => title.textContent)
const choice = (title: string) => find(`[aria-label="Selecionar ${title}"]`)[0]
const chosen = () => find('[aria-checked=true]').map((control) => control.ariaLabel)
const press = (text: string) =>
  find('button')
    .find((button) => button.textContent.includes(text))!
    .click()

let picker: ReturnType<typeof open>
const open = (props: object = {}) =>
  mount(DialogAddEditVideoFromGallery, { props: { dialogStatus: true, relationship, ...props } })

beforeEach(async () => {
  attachActions[relationship.action] = (_, attachment) => attach(attachment)
  attach.mockReset()
  await signIn('admin')
})

afterEach(() => {
  picker.unmount()
  delete attachActions[relationship.action]
})

test('one video goes to its place, with all that the place needs', async () => {
  picker = open({ singleSelection: true })
  await vi.waitFor(() => expect(titles()).toHaveLength(4))
  choice('Jogos de lógica').click()
  await vi.waitFor(() => expect(chosen()).toEqual(['Selecionar Jogos de lógica']))
  choice('Canto coral no recreio').click()
  await vi.waitFor(() => expect(chosen()).toEqual(['Selecionar Canto coral no recreio']))

  press('Adicionar')
  await vi.waitFor(() => expect(picker.emitted('closeDialog')).toHaveLength(1))
  const [{ id }] = sample.world.videos.where('title', 'Canto coral no recreio')
  expect(attach).toHaveBeenCalledWith({
    relationshipId: 3,
    newRelationship: { id },
    data: { modId: 9 },
    institutionId: 1,
  })
})

test('a video that was sent meanwhile joins the others, and the choice stays', async () => {
  picker = open()
  await vi.waitFor(() => expect(titles()).toHaveLength(4))
  choice('Jogos de lógica').click()
  const [lesson] = sample.world.videos.where('title', 'Jogos de lógica')
  sample.world.videos.add({ ...lesson, id: undefined, title: 'Horta', createdAt: new Date() })

  const item = createUploadItem({ name: 'horta.mp4', size: 1, type: 'video/mp4' }, {})
  rootStore.commit('saveNewUploadItem', { ...item, status: 'finished' })
  await vi.waitFor(() => expect(titles()).toContain('Horta'))
  expect(chosen()).toEqual(['Selecionar Jogos de lógica'])
})

test('one that was deleted elsewhere leaves the choice, and the others can be added', async () => {
  picker = open()
  await vi.waitFor(() => expect(titles()).toHaveLength(4))
  choice('Jogos de lógica').click()
  choice('Canto coral no recreio').click()
  await vi.waitFor(() => expect(chosen()).toHaveLength(2))
  const { videos } = sample.world
  videos.remove(videos.where('title', 'Jogos de lógica')[0])
  attach.mockRejectedValueOnce({ ok: false, status: 404 })
  press('Adicionar')
  await vi.waitFor(() => expect(chosen()).toEqual(['Selecionar Canto coral no recreio']))
  await vi.waitFor(() => expect(rootStore.getters.getAlerts[0]?.html).toContain('saiu da seleção'))
  press('Adicionar')
  await vi.waitFor(() => expect(picker.emitted('closeDialog')).toHaveLength(1))
  const [{ id }] = videos.where('title', 'Canto coral no recreio')
  expect(attach).toHaveBeenLastCalledWith(expect.objectContaining({ newRelationship: [{ id }] }))
})

test('a failed load is no empty portfolio', async () => {
  sample.next({ path }, { status: 500 })
  picker = open()
  await vi.waitFor(() => expect(document.body.textContent).toContain('Algo deu errado'))
  expect(document.body.textContent).not.toContain('Você ainda não possui')

  sample.world.videos.all.forEach((video) => sample.world.videos.remove(video))
  press('Tentar novamente')
  await vi.waitFor(() => expect(document.body.textContent).toContain('Você ainda não possui vídeos'))
})
