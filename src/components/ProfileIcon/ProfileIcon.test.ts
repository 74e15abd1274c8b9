import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { rootStore } from '@/store'
import ProfileIcon from './index.vue'

const show = (props: InstanceType<typeof ProfileIcon>['$props']) => mount(ProfileIcon, { props })

test.each([
  ['Ana Maria Souza', 'AS'],
  ['  joão  lima ', 'JL'],
  ['Ana', 'AN'],
  ['é', 'É'],
  ['', '-'],
  ['   ', '-'],
  ['--', ''],
  [null, 'BL'],
])('the initials of "%s" are "%s"', (profileName, initials) => {
  rootStore.commit('setUser', { name: 'Beatriz Lima' })
  const icon = show({ profileName })
  expect(icon.text()).toBe(initials)
  expect(icon.classes('-pending')).toBe(profileName === '--')
})

test('a picture goes before the glyph of a pending person, until it fails to load', async () => {
  const icon = show({ imgUrl: '/ana.png', pending: true })
  expect(icon.find('svg').exists()).toBe(false)
  await icon.get('img').trigger('error')
  expect(icon.find('svg').exists()).toBe(true)
  await icon.setProps({ imgUrl: '/outra.png' })
  expect(icon.get('img').attributes('src')).toBe('/outra.png')
})
