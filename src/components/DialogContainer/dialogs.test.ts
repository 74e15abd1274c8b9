import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import BaseSaveCancelDialog from '@/components/BaseSaveCancelDialog/index.vue'
import DialogMobile from '@/components/DialogMobile/index.vue'
import { rootStore } from '@/store'
import DialogContainer from './index.vue'

const device = vi.hoisted(() => ({ isPhone: false }))
vi.mock('@/platform/device', async (load) => ({
  ...(await load<object>()),
  get isPhone() {
    return device.isPhone
  },
}))

const buttons = () => [...document.querySelectorAll<HTMLElement>('.q-dialog button')]
const isOpen = () => rootStore.getters.getDialogInfo.show

const told: string[] = []
const tell = (name: string) => () => void told.push(`${name} ${isOpen() ? 'while open' : 'once closed'}`)

beforeEach(() => void (told.length = 0))
afterEach(() => {
  document.body.innerHTML = ''
})

const notice = { title: 'Ops!' }
const question = { action1: { text: 'Sair', callback: tell('first') }, action2: { text: 'Voltar' } }
const choice = { action1: { callback: tell('first') }, action2: { text: 'Não', callback: tell('second') } }

test.each([
  ['phone', 'setDialogInfo', notice, { Ok: 'closed' }],
  ['desktop', 'setDialogInfo', notice, { Cancelar: 'closed', Ok: 'closed' }],
  ['phone', 'setDialogInfo', question, { Sair: 'first while open', Voltar: 'closed' }],
  ['desktop', 'setDialogInfo', question, { Voltar: 'closed', Sair: 'first once closed' }],
  ['phone', 'setDialogInfo', choice, { Ok: 'first while open', Não: 'second while open' }],
  ['desktop', 'setDialogInfo', choice, { Ok: 'first once closed' }],
  ['phone', 'openNewDialogInfo', question, { Sair: 'first once closed', Voltar: 'closed' }],
  ['phone', 'openNewDialogInfo', notice, { Ok: 'closed', Cancelar: 'closed' }],
] as const)('on a %s, %s with %j has the buttons %j', async (kind, mutation, info, expected) => {
  device.isPhone = kind === 'phone'
  const container = mount(DialogContainer)
  const outcomes: Record<string, string> = {}
  for (let index = 0; index < Object.keys(expected).length; index++) {
    told.length = 0
    rootStore.commit(mutation, { show: true, ...info })
    await vi.waitFor(() => expect(buttons()).toHaveLength(Object.keys(expected).length))
    const button = buttons()[index]
    button.click()
    outcomes[button.textContent!.trim()] = told[0] ?? (isOpen() ? 'open' : 'closed')
  }
  expect(outcomes).toEqual(expected)
  container.unmount()
})

const heard = () => ({
  onCloseDialog: () => told.push('closeDialog'),
  onSave: () => told.push('save'),
  onCancel: () => told.push('cancel'),
})

test.each([
  [{}, ['closeDialog', 'cancel', 'closeDialog', 'save']],
  [{ closeOnSave: false }, ['closeDialog', 'cancel', 'save']],
  [{ disableSaveBtn: true }, ['closeDialog', 'cancel']],
])('a dialog with %j asks to be closed before it tells what was chosen', async (props, events) => {
  device.isPhone = false
  const dialog = mount(BaseSaveCancelDialog, {
    props: { dialogStatus: true, ...props, ...heard() },
  })
  await vi.waitFor(() => expect(buttons()).toHaveLength(2))
  for (const button of buttons()) button.click()
  expect(told).toEqual(events)
  dialog.unmount()
})

test('a sheet tells each time that it is hidden, and shows its own buttons alone', async () => {
  const sheet = mount(DialogMobile, {
    props: {
      dialogStatus: true,
      action1: { text: 'Sem ação' },
      action2: { text: 'Ver', callback: () => told.push('seen') },
      onCloseDialog: () => told.push('closeDialog'),
    },
  })
  await vi.waitFor(() => expect(buttons()).toHaveLength(1))
  buttons()[0].click()
  await sheet.setProps({ dialogStatus: false })
  expect(told).toEqual(['seen', 'closeDialog'])
  sheet.unmount()
})
