import { flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { createUploadItem, type UploadQueueItem, type UploadRelationship } from '@/domain/uploads'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../testing/setup'
import UploadMenu from './index.vue'
import UploadItem from './UploadItem.vue'

const { commit, dispatch, getters } = rootStore
const evidence: UploadRelationship = { id: 7, type: 'evidence', action: 'evidence/saveVideos' }
const fileOf = (name: string) => new File(['video'], name, { type: 'video/mp4' })
const statuses = () => getters.getVideoUploadQueue.map(({ status }) => status)

const entry = (title: string, fields: Partial<UploadQueueItem>): UploadQueueItem => ({
  ...createUploadItem(fileOf('aula.mp4'), { title }),
  ...fields,
})

let panels: VueWrapper[] = []
function open(props: object = {}) {
  const panel = mount(UploadMenu, { attachTo: document.body, props: { visible: true, ...props } })
  panels.push(panel)
  return panel
}
async function openWith(items: UploadQueueItem[]) {
  const panel = open({ disableAutoRecoverFromLocalStorage: true })
  for (const item of items) commit('saveNewUploadItem', item)
  await vi.waitFor(() => expect(panel.find('.upload-item').exists()).toBe(true))
  return panel
}

/** What the user does in the system's chooser. */
function choose(...names: string[]) {
  const input = document.querySelector<HTMLInputElement>('#uploadInput')!
  Object.defineProperty(input, 'files', { value: names.map(fileOf) })
  input.dispatchEvent(new Event('change'))
}

beforeEach(async () => {
  await signIn('rede')
  await dispatch('changeInstitution', { institutionId: 1 })
})
afterEach(async () => {
  for (const panel of panels) panel.unmount()
  panels = []
  localStorage.clear()
  await dispatch('logoutUser')
})

test('the title counts what is sent and done, and the menu offers what can be cleared or cancelled', async () => {
  const panel = open()
  const title = () => panel.get('h2').text()
  const options = () => panel.findComponent({ name: 'OptionsMenu' }).props('options')
  expect(title()).toBe('Nenhum vídeo em upload')
  expect(panel.find('[aria-label="Opções do envio"]').exists()).toBe(false)

  commit('saveNewUploadItem', entry('Aula', { status: 'error' }))
  commit('saveNewUploadItem', entry('Sarau', { status: 'finished' }))
  await vi.waitFor(() => expect(panel.findAll('.upload-item strong')).toHaveLength(2))
  expect(title()).toBe('Upload de 1 arquivo')
  expect(options()).toMatchObject([{ text: 'Limpar finalizados' }])

  commit('saveNewUploadItem', entry('Coral', { status: 'paused' }))
  await nextTick()
  expect(title()).toBe('Upload de 2 arquivos')
  expect(options()).toMatchObject([{ text: 'Limpar finalizados' }, { text: 'Cancelar uploads' }])

  await options()[0].run()
  await nextTick()
  expect(panel.findAll('.upload-item strong').map((name) => name.text())).toEqual(['Aula', 'Coral'])
  expect(statuses()).toEqual(['error', 'erased', 'paused'])
})

test('chosen files go where the panel says, and it opens once for all of them', async () => {
  const panel = open({ visible: false, relationship: evidence })
  await flushPromises()
  panel.vm.selectFile()
  choose('um.mp4', 'nota.txt', 'dois.mov')
  await vi.waitFor(() => expect(getters.getVideoUploadQueue).toHaveLength(2))
  expect(getters.getVideoUploadQueue).toMatchObject([
    { title: 'um.mp4', relationship: evidence },
    { title: 'dois.mov', relationship: evidence },
  ])
  expect(getters.getAlerts).toMatchObject([{ html: 'O formato <strong>.txt</strong> não é suportado.' }])
  expect(panel.emitted('openMenu')).toHaveLength(1)
})

test('a video that can be watched opens the panel and reloads the lists', async () => {
  const panel = await openWith([entry('Aula', { status: 'transcoding' })])
  commit('editUploadItem', { index: 0, uploadItem: { status: 'finished' } })
  await nextTick()
  expect(panel.emitted()).toMatchObject({ openMenu: [[]], updateVideoList: [[]] })
  commit('clearFinishedUploadItems')
  await nextTick()
  expect(panel.emitted('updateVideoList')).toHaveLength(1)
})

test('of two panels the first one brings back what an earlier page left, and opens for it', async () => {
  const { id } = getters.getUser
  const copy = entry('Aula', { uploadId: 5, institutionId: 1 })
  localStorage.setItem(`morvish_new_uploads/${id}`, JSON.stringify([copy]))
  const [first, second] = [open(), open()]
  await vi.waitFor(() => expect(first.emitted('openMenu')).toHaveLength(1))
  await flushPromises()
  expect(second.emitted('openMenu')).toBeUndefined()
  expect(statuses()).toEqual(['interrupted'])
})

test('an interrupted upload asks for its file, and goes on to its own place', async () => {
  const item = entry('Aula', { status: 'interrupted', institutionId: 2, relationship: evidence })
  const panel = await openWith([item])
  const resume = await vi.waitFor(() => panel.get('[aria-label="Retomar o envio de Aula"]'))
  await resume.trigger('click')
  choose('outra.mp4')
  await vi.waitFor(() => expect(getters.getVideoUploadQueue).toHaveLength(2))
  expect(getters.getVideoUploadQueue[1]).toMatchObject({
    title: 'outra.mp4',
    institutionId: 2,
    relationship: evidence,
  })
})

test('what is typed in a row outlives changes of the upload, and a refused save', async () => {
  const panel = await openWith([entry('Aula', { status: 'transcoding', videoId: 1 })])
  const row = panel.getComponent(UploadItem)
  await row.get('button').trigger('click')
  const title = row.get<HTMLInputElement>('[name=title]')
  await title.setValue('Aula de campo')
  commit('editUploadItem', { index: 0, uploadItem: { title: 'Outro', description: 'Nova' } })
  await nextTick()
  expect(title.element.value).toBe('Aula de campo')
  expect(row.get<HTMLInputElement>('[name=description]').element.value).toBe('Nova')

  sample.next({ method: 'PUT', path: /videos\/1$/ }, { status: 422 })
  await row.get('form').trigger('submit')
  expect(row.find('[aria-label=Salvando]').exists()).toBe(true)
  await vi.waitFor(() => expect(row.find('[aria-label=Salvando]').exists()).toBe(false))
  expect(title.element.value).toBe('Aula de campo')
  expect(getters.getVideoUploadQueue[0].title).toBe('Outro')
})
