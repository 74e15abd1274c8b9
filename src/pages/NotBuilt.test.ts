import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import NotBuilt from './NotBuilt.vue'

const built = { template: '<section>pronta <router-view /></section>' }
const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    {
      path: '/coming',
      component: NotBuilt,
      meta: { requiresAuth: true },
      children: [
        { path: 'too', component: NotBuilt },
        { path: 'here', component: built },
      ],
    },
    {
      path: '/built',
      component: built,
      meta: { requiresAuth: true },
      children: [{ path: 'coming', component: NotBuilt }],
    },
    { path: '/invite', component: NotBuilt },
  ],
})

test.each([
  ['/coming', 1, 1],
  ['/coming/too', 1, 1],
  ['/coming/here', 0, 0],
  ['/built/coming', 1, 0],
  ['/invite', 1, 0],
])('%s shows %i notice in %i frame', async (path, notices, frames) => {
  await router.push(path)
  const page = mount(RouterView, { global: { plugins: [router] } })
  await vi.waitFor(() => expect(page.findAll('h1')).toHaveLength(notices))
  expect(page.findAll('nav')).toHaveLength(frames)
  expect(page.text().includes('pronta')).toBe(path.includes('built') || path.endsWith('here'))
})
