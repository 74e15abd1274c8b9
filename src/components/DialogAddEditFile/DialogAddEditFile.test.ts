import { flushPromises, mount } from '@vue/test-utils'
import { File as NodeFile } from 'node:buffer'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sample, signIn } from '../../../testing/setup'
import DialogAddEditFile from './index.vue'

const button = (name: string) =>
  [...document.querySelectorAll<HTMLButtonElement>('.q-dialog button')].find(
    ({ textContent }) => textContent.trim() === name,
  )!

/** As if it had been chosen. */
function choose(name: string) {
  const input = document.querySelector<HTMLInputElement>('.q-dialog input[type=file]')!
  Object.defineProperty(input, 'files', { configurable: true, value: [new NodeFile(['Olá'], name)] })
  input.dispatchEvent(new Event('change'))
}

const attachment = { id: 7, title: 'Roteiro', description: null, s3Url: 'https://files.example/old.txt' }

beforeEach(() => signIn('professor'))
afterEach(() => {
  document.body.innerHTML = ''
})

test('an upload that ends after its dialog was closed changes nothing in the next one', async () => {
  const dialog = mount(DialogAddEditFile, {
    props: { dialogStatus: true, fileToEdit: attachment, transformedObject: true },
  })
  await flushPromises()
  sample.next({ path: /uploads$/ }, { delay: 100 })
  choose('late.txt')
  await dialog.setProps({ dialogStatus: false })
  await dialog.setProps({ dialogStatus: true })
  await vi.waitFor(() => expect(dialog.vm.uploading).toBe(false))
  button('Salvar').click()
  const described = { title: 'Roteiro', description: '', externalLink: attachment.s3Url }
  expect(dialog.emitted('editFile')).toEqual([[described, 7]])
  // Its host closes it, once the file is saved.
  expect(dialog.emitted('closeDialog')).toBeUndefined()
})

test('a file that could not be sent leaves the form as it was', async () => {
  const fileToEdit = { id: '7', attributes: attachment }
  const dialog = mount(DialogAddEditFile, { props: { dialogStatus: true, fileToEdit } })
  await flushPromises()
  sample.next({ path: /uploads$/ }, { status: 500 })
  choose('new.txt')
  await flushPromises()
  expect(button('Salvar').disabled).toBe(true)
  await vi.waitFor(() => expect(button('Salvar').disabled).toBe(false))
  choose('new.txt')
  await vi.waitFor(() => expect(dialog.vm.file.externalLink).toMatch(/new\.txt$/))
})
