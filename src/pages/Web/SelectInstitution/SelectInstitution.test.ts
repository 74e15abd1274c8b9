import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { rootStore } from '@/store'
import { navigateWith } from '@/store/navigation'
import { signIn } from '../../../../testing/setup'
import SelectInstitution from './SelectInstitution.vue'

const { getters } = rootStore
const places: string[] = []
navigateWith({ go: (place) => void places.push(place), goToSignIn() {}, reload() {} })

test('lists the institutions by name and opens the chosen one', async () => {
  await signIn('rede')
  expect(places).toEqual(['/institution/selection'])

  const page = mount(SelectInstitution)
  const choices = page.findAll('li button')
  expect(choices.map((choice) => choice.text())).toEqual([
    'Colégio Aurora',
    'Escola Horizonte',
    'Instituto Beta',
  ])
  expect(choices.map((choice) => choice.find('img').exists())).toEqual([true, true, false])

  await choices[0].trigger('click')
  await vi.waitFor(() => expect(places.at(-1)).toBe('/'))
  expect([getters.getCurrentInstitution.id, getters.getCurrentProduct]).toEqual([2, 'aurora'])
})
