import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { rootStore } from '@/store'
import MobileDashboardLayout from './Mobile/MobileDashboardLayout/index.vue'
import DashboardLayout from './Web/DashboardLayout/index.vue'

vi.stubGlobal(
  'IntersectionObserver',
  class {
    observe() {}
    unobserve() {}
    disconnect() {}
  },
)

const router = createRouter({
  history: createMemoryHistory(),
  routes: [{ path: '/:all(.*)', component: { template: '<i />' } }],
})
const options = { attachTo: document.body, global: { plugins: [router] } }

test.each([
  ['web', DashboardLayout],
  ['phone', MobileDashboardLayout],
])('the content of the %s frame is hidden while the page loads, and stays what it was', async (_, layout) => {
  const frame = mount(layout as typeof DashboardLayout, { ...options, slots: { content: () => h('input') } })
  const field = frame.get('input')
  await field.setValue('typed')
  rootStore.commit('setShowLoader', true)
  await vi.waitFor(() => expect(field.isVisible()).toBe(false))
  rootStore.commit('setShowLoader', false)
  await vi.waitFor(() => expect(field.isVisible()).toBe(true))
  expect(frame.get('input').element).toBe(field.element)
  expect(field.element.value).toBe('typed')
  frame.unmount()
})

test('the notification drawer closes by the bell, beside it, and when another place is opened', async () => {
  const frame = mount(DashboardLayout, options)
  const drawer = frame.get('[role=dialog]')
  const bell = frame.get('button[aria-label^=Notificações]')
  for (const close of [
    () => bell.trigger('click'),
    () => frame.get('.dashboard-overlay').trigger('click'),
    () => router.push('/elsewhere'),
  ]) {
    await bell.trigger('click')
    expect(drawer.isVisible()).toBe(true)
    await close()
    await vi.waitFor(() => expect(drawer.isVisible()).toBe(false))
  }
  frame.unmount()
})
