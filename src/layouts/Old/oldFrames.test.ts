import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { rootStore } from '@/store'
import OldDashboard from './OldDashboard.vue'
import SettingsDashboard from './SettingsDashboard.vue'

const router = createRouter({
  history: createMemoryHistory(),
  routes: [{ path: '/:all(.*)', component: { template: '<i />' } }],
})
const global = { plugins: [router] }

test.each([
  ['maria das Graças Souza', 'MS', 'maria Souza'],
  ['Ágata Íris', 'ÁÍ', 'Ágata Íris'],
  ['Davi', 'D', 'Davi'],
])('the user "%s" stands in the profile bar as "%s" and "%s"', (name, initials, shown) => {
  rootStore.commit('setUser', { ...rootStore.getters.getUser, name })
  const frame = mount(OldDashboard, { global })
  expect(frame.get('.profile-bar').text()).toBe(initials + shown)
})

test.each([
  ['/settings/users', true],
  ['/settings/users?page=2', false],
])('at %s the users of the settings are marked: %s', async (path, isActive) => {
  await router.push(path)
  const frame = mount(SettingsDashboard, { global })
  expect(frame.find('.morvish-menu .active').exists()).toBe(isActive)
  expect(frame.get('h1').text()).toBe('Users')
})
