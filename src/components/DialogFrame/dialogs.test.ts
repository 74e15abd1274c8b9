import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { nextTick, toHandlerKey, type Component } from 'vue'
import DialogCloseConfirmation from '@/components/DialogCloseConfirmation/index.vue'
import DialogDeleteConfirmation from '@/components/DialogDeleteConfirmation/index.vue'
import DialogInfoCard from '@/components/DialogInfoCard/index.vue'
import DialogSaveCancel from '@/components/DialogSaveCancel/index.vue'
import DialogSendMessage from '@/components/DialogSendMessage/index.vue'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'

const buttons = () => [...document.querySelectorAll<HTMLElement>('.q-dialog button')]

type Dialog = { emits?: object }

/** A dialog whose host notes what it hears and leaves the flag as it is. */
function open(component: Dialog, props: object) {
  const heard: string[] = []
  const listeners = Object.keys(component.emits!).map((event) => [
    toHandlerKey(event),
    () => void heard.push(event),
  ])
  const dialog = mount(component as Component, {
    props: { dialogStatus: true, ...Object.fromEntries(listeners), ...props },
  })
  return { dialog, heard }
}

afterEach(() => {
  document.body.innerHTML = ''
})

const card = { imgUrl: '/a.png', title: 'Olá', description: 'Boas-vindas', buttonText: 'Vamos' }

test.each<[string, Dialog, object, Record<string, string[]>]>([
  ['a form', DialogSaveCancel, {}, { Cancelar: ['closeDialog'], Salvar: ['save'] }],
  ['an invalid form', DialogSaveCancel, { invalid: true }, { Cancelar: ['closeDialog'], Salvar: [] }],
  [
    'a form without a way back',
    DialogSaveCancel,
    { disableCancel: true },
    { Cancelar: [], Salvar: ['save'] },
  ],
  [
    'a text',
    DialogSaveCancel,
    { closeInsteadOfCancel: true, saveButton: false },
    { Fechar: ['closeDialog'] },
  ],
  [
    'the question before closing',
    DialogCloseConfirmation,
    {},
    { Descartar: ['closeDialog', 'discard'], Salvar: ['closeDialog', 'save'] },
  ],
  [
    'the question before deleting',
    DialogDeleteConfirmation,
    {},
    { Cancelar: ['closeDialog'], Ok: ['confirm', 'closeDialog'] },
  ],
  ['a greeting', DialogInfoCard, card, { Vamos: ['closeDialog'] }],
])('%s tells what was pressed, in order', async (_, component, props, expected) => {
  const { dialog, heard } = open(component, props)
  await vi.waitFor(() => expect(buttons().length).toBeGreaterThan(0))
  const outcomes = buttons().map((button) => {
    button.click()
    return [button.textContent!.trim(), heard.splice(0)]
  })
  expect(Object.fromEntries(outcomes)).toEqual(expected)
  dialog.unmount()
})

test('a form is told to empty itself from the start and each time it is hidden', async () => {
  const { dialog, heard } = open(DialogSaveCancel, { dialogStatus: false })
  expect(heard).toEqual(['clearData'])
  await dialog.setProps({ dialogStatus: true })
  expect(heard).toEqual(['clearData'])
  await dialog.setProps({ dialogStatus: false })
  expect(heard).toEqual(['clearData', 'clearData'])
  dialog.unmount()
})

test('a message that fails stays in its dialog, and one that is sent leaves it', async () => {
  await signIn('admin')
  const [receiver] = sample.world.users.where('email', 'mentora@escola.example')
  const { id, name } = receiver
  const { dialog, heard } = open(DialogSendMessage, { receiver: { id, attributes: { name } } })
  const alerts = () => rootStore.getters.getAlerts.map(({ html }) => html)
  const field = () => document.querySelector('textarea')!
  const sent = () => sample.mails.map(({ to, text }) => [to, text])
  await vi.waitFor(() => expect(field()).toBeTruthy())

  field().value = 'Bom dia!'
  field().dispatchEvent(new Event('input'))
  for (const [status, text] of [
    [404, 'Este usuário foi excluído por outra pessoa.'],
    [500, 'Erro ao enviar menssagem.'],
  ] as const) {
    sample.next({ path: /messages$/ }, { status })
    buttons()[1].click()
    // On its way it can't be called back.
    await nextTick()
    buttons()[0].click()
    await vi.waitFor(() => expect(alerts()[0]).toBe(text))
    await flushPromises()
  }
  await flushPromises()
  expect([heard, field().value, sent()]).toEqual([[], 'Bom dia!', []])

  buttons()[1].click()
  await vi.waitFor(() => expect(heard).toEqual(['closeDialog']))
  expect(alerts()[0]).toBe('Mensagem enviada com sucesso.')
  expect(sent()).toEqual([[receiver.email, 'Bom dia!']])

  await dialog.setProps({ dialogStatus: false })
  await dialog.setProps({ dialogStatus: true })
  expect(field().value).toBe('')
  dialog.unmount()
})
