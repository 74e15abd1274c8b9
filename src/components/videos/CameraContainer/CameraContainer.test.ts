import { config, mount } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { installPhone, type Phone } from '../../../../testing/phone'
import { sample } from '../../../../testing/setup'
import type { UploadRelationship } from '@/domain/uploads'

let phone: Phone
let app: Awaited<ReturnType<typeof openApp>>

const stage: UploadRelationship = { id: 7, type: 'evidence', action: 'evidence/saveVideos' }

/** Each call is a new start of the app, which finds what the former one has left on the device. */
async function openApp() {
  vi.resetModules()
  phone = installPhone()
  const { loadAreaModules, rootStore: store } = await import('@/store')
  const { eventBus } = await import('@/services/eventBus')
  const { createBackgroundUploader } = await import('@/platform/backgroundUploader')
  const { Quasar } = await import('quasar')
  const { default: CameraContainer } = await import('./index.vue')
  const { default: DialogContainer } = await import('@/components/DialogContainer/index.vue')
  await loadAreaModules()
  phone.happen('ready')
  createBackgroundUploader()
  config.global.plugins = [Quasar, store]
  const root = mount({
    components: { CameraContainer, DialogContainer },
    template: '<camera-container /><dialog-container />',
  })
  return { store, eventBus, root }
}

function closeApp() {
  app.root.unmount()
  app.store.commit('resetUploadQueue')
  document.body.innerHTML = ''
}

const signIn = (login: string) =>
  app.store.dispatch('loginUser', {
    payload: { identifier: `${login}@escola.example`, password: 'aprender123' },
    recaptchaToken: '',
  })

const asked = (name: string) => phone.asked.filter(([each]) => each === name).map(([, ...values]) => values)
const uploads = () => app.store.getters.getVideoUploadQueue
const shown = () => [...document.querySelectorAll('.q-dialog h2')].map((title) => title.textContent!.trim())
const button = (text: string) =>
  vi.waitFor(() => {
    const found = [...document.querySelectorAll<HTMLButtonElement>('.q-dialog button')].find(
      (each) => each.textContent!.trim() === text,
    )
    expect(found, text).toBeDefined()
    return found!
  })
const press = async (text: string) => (await button(text)).click()
const see = (...titles: string[]) => vi.waitFor(() => expect(shown()).toEqual(titles))

async function type(name: string, text: string) {
  const field = document.querySelector<HTMLInputElement>(`.q-dialog [name=${name}]`)!
  field.value = text
  field.dispatchEvent(new Event('input'))
  await app.root.vm.$nextTick()
}

async function name(title: string) {
  await see('Detalhes do vídeo')
  await type('title', title)
}

beforeEach(async () => {
  localStorage.clear()
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (Linux; Android 14; Pixel 8) Mobile')
  app = await openApp()
  await signIn('professor')
})
afterEach(() => {
  closeApp()
  vi.restoreAllMocks()
})

test('a recorded video is named and sent once to the place that asked for it', async () => {
  app.eventBus.emit('native-camera-new-video', stage)
  await press('Gravar')
  await see('Detalhes do vídeo')
  expect(asked('requestStorage')).toHaveLength(1)
  expect(asked('recordVideo')).toEqual([[{ longest: 5400, quality: 0 }]])
  const save = await button('Subir vídeo')
  expect(save.disabled).toBe(true)
  await name('Frações')
  save.click()
  save.click()
  await vi.waitFor(() => expect(asked('startUpload')).toHaveLength(1))
  const file = { fileName: 'aula.mp4', fileSize: 10, fileFullPath: '/videos/aula.mp4' }
  expect(uploads()).toMatchObject([{ ...file, title: 'Frações', relationship: stage }])
})

test('a video of the library has neither size nor a type of its own', async () => {
  app.eventBus.emit('native-camera-pick-video')
  await name('Frações')
  await press('Subir vídeo')
  const fullPath = 'file:///videos/aula.mov'
  await vi.waitFor(() =>
    expect(uploads()).toMatchObject([
      {
        fileName: 'aula.mov',
        fileSize: null,
        fileFullPath: fullPath,
        fileType: 'quicktime',
        relationship: null,
      },
    ]),
  )
})

describe('before anything is sent', () => {
  const details = 'Detalhes do vídeo'

  test.each([
    ['wifi', true, details],
    ['other', true, details],
    [undefined, true, details],
    ['cellular', true, 'Identificamos que você está usando dados móveis'],
    ['none', true, 'Você está offline'],
    ['wifi', false, 'Você está offline'],
  ] as const)(
    'with the connection %s (online: %s) the user reads "%s"',
    async (connection, isOnline, title) => {
      phone.getConnection = connection && (() => connection)
      app.store.commit('setOnline', isOnline)
      app.eventBus.emit('native-camera-pick-video')
      await see(title)
    },
  )

  test.each([
    ['Subir mais tarde', []],
    ['Usar meus dados móveis', [details]],
  ])('mobile data are the choice of the user: "%s"', async (choice, next) => {
    phone.getConnection = () => 'cellular'
    app.eventBus.emit('native-camera-pick-video')
    await press(choice)
    await see(...next)
  })
})

test.each([
  [{ code: 3 }, 0],
  [undefined, 0],
  [{ code: 1 }, 1],
])('a camera that ends with %j is reported %i times', async (error, times) => {
  const reports = vi.spyOn(console, 'error').mockReturnValue()
  phone.recordVideo = () => Promise.reject(error)
  app.eventBus.emit('native-camera-new-video')
  await press('Gravar')
  await vi.waitFor(() => expect(asked('show')).toHaveLength(1))
  expect(reports.mock.calls.filter(([report]) => String(report).includes('"code"'))).toHaveLength(times)
  expect(shown()).toEqual([])
})

describe('a recorded video waits for its user', () => {
  const waiting = 'Faça login para enviar o seu vídeo'

  test('through a sign-out', async () => {
    app.eventBus.emit('native-camera-pick-video', stage)
    await see('Detalhes do vídeo')
    await app.store.dispatch('logoutUser')
    await see(waiting)
    document
      .querySelector('.q-dialog:has(h2) .q-dialog__backdrop')!
      .dispatchEvent(new MouseEvent('mousedown'))
    await see()
    await signIn('professor')
    await name('Frações')
    await press('Subir vídeo')
    await vi.waitFor(() => expect(uploads()).toMatchObject([{ relationship: stage }]))
  })

  test.each([
    ['professor', ['Detalhes do vídeo']],
    ['editora', []],
  ])('when the app ended under the camera, and %s signs in', async (login, next) => {
    phone.recordVideo = () => new Promise(() => {})
    app.eventBus.emit('native-camera-new-video', stage)
    await press('Gravar')
    await vi.waitFor(() => expect(asked('requestStorage')).toHaveLength(1))
    await app.store.dispatch('logoutUser')
    closeApp()

    app = await openApp()
    const file = { name: 'aula.mp4', size: 10, fullPath: '/videos/aula.mp4', type: 'video/mp4' }
    phone.happen('lateVideo', [file])
    await see(waiting)
    await signIn(login)
    await see(...next)
    if (!next.length) return
    await name('Frações')
    await press('Subir vídeo')
    await vi.waitFor(() => expect(uploads()).toMatchObject([{ relationship: stage, fileName: 'aula.mp4' }]))
  })
})

describe("the phone's uploader", () => {
  const file = { name: 'video.mov', size: null, fullPath: '/videos/video.mov', type: 'quicktime' }
  const orders = () => asked('startUpload').map(([order]) => (order as { id: string }).id)

  beforeEach(async () => {
    await app.store.dispatch('startUploadProcess', { file, title: 'Frações', relationship: stage })
    await vi.waitFor(() => expect(orders()).toHaveLength(1))
  })

  test('tells how far it is, and its latest word counts', async () => {
    const [id] = orders()
    phone.happen('progress', { id, progress: 29, bytesCurrent: 29, bytesTotal: 100 })
    phone.happen('progress', { id, progress: 42, bytesCurrent: 42, bytesTotal: 100, transferRate: '1 MB/s' })
    const figures = { progress: 42, bytesUploaded: 42, bytesTotal: 100, transferRate: '1 MB/s' }
    await vi.waitFor(() => expect(uploads()).toMatchObject([{ status: 'uploading', ...figures }]))
  })

  test('fails, and the same file can be sent again to the same place', async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    phone.happen('error', { id: orders()[0] })
    await press('Enviar novamente')
    await vi.waitFor(() => expect(orders()).toHaveLength(2))
    const again = { status: 'initiated', title: 'Frações', relationship: stage, fileFullPath: file.fullPath }
    expect(uploads()).toMatchObject([{ status: 'canceled' }, again])
  })

  test('fails with all that it has, beside an open question, and only their user hears of it', async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    await app.store.dispatch('startUploadProcess', { file, title: 'Horta' })
    await vi.waitFor(() => expect(orders()).toHaveLength(2))
    phone.getConnection = () => 'cellular'
    app.eventBus.emit('native-camera-pick-video')
    const question = 'Identificamos que você está usando dados móveis'
    await see(question)
    for (const id of orders()) phone.happen('error', { id })
    await vi.waitFor(() => expect(document.body.textContent).toMatch(/do seu vídeo\.\s*Frações\s*Horta/))
    expect(shown().sort()).toEqual([question, 'Ops!'])
    await press('Enviar novamente')
    await vi.waitFor(() => expect(orders()).toHaveLength(4))
    await see(question)
    phone.happen('error', { id: orders()[3] })
    await vi.waitFor(() => expect(shown()).toHaveLength(2))
    await app.store.dispatch('logoutUser')
    await see()
  })

  test('tells nobody else of it, and its user at the next sign-in', async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    await app.store.dispatch('logoutUser')
    await signIn('editora')
    phone.happen('error', { id: orders()[0] })
    await vi.waitFor(() =>
      expect(
        localStorage.getItem(
          `morvish_new_uploads/${sample.world.users.where('email', 'professor@escola.example')[0].id}`,
        ),
      ).toContain('"error"'),
    )
    expect(shown()).toEqual([])
    await signIn('professor')
    await vi.waitFor(() => expect(uploads()).toMatchObject([{ status: 'error' }]))
  })
})
