import { config, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { installPhone } from '../../../../testing/phone'
import type { UploadRelationship } from '@/domain/uploads'

const relationship: UploadRelationship = { id: 7, type: 'evidence', action: 'evidence/saveVideos' }

/** The app looks for the phone once, when it is loaded. */
async function openSheet(isShell: boolean, props: { hideGalleryOption?: boolean } = {}) {
  vi.resetModules()
  window.phoneShell = undefined
  const phone = isShell ? installPhone() : undefined
  phone?.happen('ready')
  const { rootStore } = await import('@/store')
  const { Quasar } = await import('quasar')
  config.global.plugins = [Quasar, rootStore]
  const { eventBus } = await import('@/services/eventBus')
  const { default: AddVideoBottomSheet } = await import('./index.vue')
  const told: unknown[] = []
  for (const event of ['native-camera-new-video', 'native-camera-pick-video'] as const) {
    eventBus.on(event, (place) => told.push([event, place]))
  }
  const uploadMenuRef = { selectFile: () => void told.push('selectFile') }
  const sheet = mount(AddVideoBottomSheet, {
    props: { uploadMenuRef, relationship, onOpenGallery: () => told.push('openGallery'), ...props },
  })
  return { sheet, told, phone }
}

const items = () => [...document.querySelectorAll<HTMLElement>('.q-dialog .q-item')]

afterEach(() => {
  window.phoneShell = undefined
  document.body.innerHTML = ''
})

const portfolio = ['Escolher vídeo do portfólio', 'openGallery'] as const
const cancel = ['Cancelar', undefined] as const
const send = ['Enviar novo vídeo', 'selectFile'] as const
const record = ['Gravar novo vídeo', ['native-camera-new-video', relationship]] as const
const pick = ['Enviar vídeo do meu celular', ['native-camera-pick-video', relationship]] as const

test.each([
  ['a browser', false, {}, [portfolio, send, cancel]],
  ['the phone app', true, {}, [portfolio, record, pick, cancel]],
  ['the portfolio itself', true, { hideGalleryOption: true }, [record, pick, cancel]],
] as const)(
  'in %s each way to add a video leads on and closes the sheet',
  async (_, isShell, props, options) => {
    const { sheet, told } = await openSheet(isShell, props)
    for (const [index, [text, outcome]] of options.entries()) {
      told.length = 0
      await sheet.find('button').trigger('click')
      await vi.waitFor(() => expect(items()).toHaveLength(options.length))
      expect(items()[index].textContent).toBe(text)
      items()[index].click()
      expect(told).toEqual(outcome ? [outcome] : [])
      await vi.waitFor(() => expect(items()).toEqual([]))
    }
  },
)

test('the link to the app that records lessons leads to it or to its store, without the token of the user', async () => {
  const { sheet, phone } = await openSheet(true)
  const { rootStore } = await import('@/store')
  rootStore.commit('setUser', { accessToken: 'secret' })
  await sheet.setProps({ aboutRecorderAppDialog: true })
  const buttons = () => [...document.querySelectorAll<HTMLElement>('.q-dialog button')]
  await vi.waitFor(() => expect(buttons()).toHaveLength(2))
  buttons()[1].click()
  await vi.waitFor(() => expect(buttons()).toEqual([]))
  const [address] = phone!.asked.flatMap(([name, url]) => (name === 'openSystemBrowser' ? [String(url)] : []))
  const query = Object.fromEntries(new URL(address).searchParams)
  const id = 'example.morvish.camera'
  const link = `https://play.google.com/store/apps/details?id=${id}&hl=pt_BR`
  expect(query).toEqual({ link, apn: id, ibi: id, isi: '1000000001', efr: '1' })
})
