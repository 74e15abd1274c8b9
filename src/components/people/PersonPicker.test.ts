import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { rootStore } from '@/store'
import PersonPicker from './PersonPicker.vue'

const options = () => [...document.querySelectorAll('[role=option]')].map(({ textContent }) => textContent)

test('people are on offer by their names, but for those left out, and a search that fails says so', async () => {
  const find = vi.fn(async (text: string) => {
    if (text === 'Ana L') throw { ok: false, status: 500 }
    const people = ['Élcio', 'Ana', 'Zélia', 'eva'].map((name, id) => ({ id, name }))
    return people.filter(({ name }) => text === 'Ana' || name === text)
  })
  const props = { label: 'Usuário', find, withoutIds: ['2'], failure: 'Não deu certo.' }
  const picker = mount(PersonPicker, { props, attachTo: document.body })
  await picker.get('input').trigger('focus')
  await picker.get('input').setValue('Ana')
  await vi.waitFor(() => expect(options()).toEqual(['Ana', 'Élcio', 'eva']))

  await picker.get('input').setValue('Zélia')
  await vi.waitFor(() => expect(document.body.textContent).toContain('Nenhum resultado encontrado'))

  await picker.get('input').setValue('eva')
  await vi.waitFor(() => expect(document.querySelector('.q-manual-focusable--focused')).not.toBeNull())
  await picker.get('input').trigger('keydown', { keyCode: 13 })
  expect(picker.emitted('update:modelValue')).toEqual([[{ id: 3, name: 'eva' }]])

  await picker.get('input').setValue('Ana L')
  await vi.waitFor(() => expect(rootStore.getters.getAlerts[0]?.html).toContain('Não deu certo.'))
})
