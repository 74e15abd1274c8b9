import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, nextTick } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import UploadMenu from '@/components/videos/UploadMenu/index.vue'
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
  const drawer = frame.get('[role=dialog][aria-label=Notificações]')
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

test('one drawer is open at a time, and one that opens by itself leaves the page in use', async () => {
  const frame = mount(DashboardLayout, { ...options, slots: { content: () => h('input') } })
  const [uploads, notifications] = ['[aria-label^=Envio]', '[aria-label^=Notificações]'].map((label) => ({
    drawer: frame.get(`[role=dialog]${label}`),
    button: frame.get(`button${label}`),
  }))
  const areOpen = () => [uploads, notifications].map(({ drawer }) => drawer.isVisible())
  const isCovered = () => frame.find('.dashboard-overlay').exists()

  await notifications.button.trigger('click')
  await uploads.button.trigger('click')
  expect([areOpen(), isCovered()]).toEqual([[true, false], true])
  expect(document.activeElement).toBe(uploads.drawer.element)
  await frame.get('.dashboard-overlay').trigger('click')
  expect([areOpen(), isCovered()]).toEqual([[false, false], false])

  const field = frame.get('input').element
  field.focus()
  frame.getComponent(UploadMenu).vm.$emit('openMenu')
  await nextTick()
  expect([areOpen(), isCovered()]).toEqual([[true, false], false])
  expect(document.activeElement).toBe(field)
  await notifications.button.trigger('click')
  expect([areOpen(), isCovered()]).toEqual([[false, true], true])

  // Nobody who reads is interrupted.
  frame.getComponent(UploadMenu).vm.$emit('openMenu')
  await nextTick()
  expect(areOpen()).toEqual([false, true])
  await notifications.button.trigger('click')
  expect([areOpen(), isCovered()]).toEqual([[true, false], false])
  frame.unmount()
})
