import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { rootStore } from '@/store'
import type { InstitutionEntry } from '@/store/modules/institution'
import InstitutionProfileIcon from './index.vue'

function belongTo(...names: string[]) {
  const entries = names.map((name, id) => [
    id,
    { id: String(id), type: 'institutions', attributes: { name } },
  ])
  rootStore.commit('setInstitutionList', Object.fromEntries(entries) as Record<string, InstitutionEntry>)
}

test.each([
  [true, ['Aurora'], false],
  [false, ['Aurora', 'Beta'], false],
  [true, ['Aurora', 'Beta'], true],
])('with contextMenu %s, users of %j can switch: %s', (contextMenu, names, isOffered) => {
  belongTo(...names)
  const icon = mount(InstitutionProfileIcon, { props: { contextMenu } })
  expect(icon.find('button').exists()).toBe(isOffered)
})

test('a click on another institution leads there', async () => {
  belongTo('Aurora', 'Beta')
  const icon = mount(InstitutionProfileIcon, { props: { contextMenu: true }, attachTo: document.body })
  await icon.get('button').trigger('click')
  const find = () => document.querySelector<HTMLElement>('.q-menu [aria-label=Beta]')!
  await vi.waitFor(() => expect(find()).not.toBeNull())
  find().click()
  await vi.waitFor(() => expect(rootStore.getters.getCurrentInstitution.name).toBe('Beta'))
  icon.unmount()
})
