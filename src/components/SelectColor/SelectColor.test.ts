import { mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import SelectColor from './index.vue'

const field = (name: string) => document.querySelector<HTMLInputElement>(`input[aria-label="${name}"]`)!

async function write(name: string, text: string) {
  field(name).value = text
  field(name).dispatchEvent(new Event('input'))
  await nextTick()
}

async function open() {
  const dialog = mount(SelectColor, { props: { dialogStatus: true, currentColor: '#2b8fba' } })
  await vi.waitFor(() => expect(field('hex')).toBeTruthy())
  return dialog
}

const save = () =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Salvar')!.click()

afterEach(() => {
  document.body.innerHTML = ''
})

test('a colour that nobody touches comes back as it was written', async () => {
  const dialog = await open()
  save()
  expect(dialog.emitted()).toMatchObject({ colorSelected: [['#2b8fba']], closeDialog: [[]] })
})

test.each([
  ['r', '255', '#FF8FBA'],
  ['g', '256', '#2b8fba'],
  ['b', '', '#2b8fba'],
  ['hex', 'a1b2c3', '#A1B2C3'],
  ['hex', '#a1b2c', '#2b8fba'],
])('"%s" filled with "%s" gives %s', async (name, text, expected) => {
  const dialog = await open()
  await write(name, text)
  save()
  expect(dialog.emitted('colorSelected')).toEqual([[expected]])
})

test('a colour that was cancelled is gone when the dialog opens again', async () => {
  const dialog = await open()
  await write('r', '0')
  await dialog.setProps({ dialogStatus: false })
  await dialog.setProps({ dialogStatus: true })
  save()
  expect(dialog.emitted('colorSelected')).toEqual([['#2b8fba']])
})
