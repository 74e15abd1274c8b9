import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { createRouter, createWebHashHistory } from 'vue-router'
import { dropWork } from '@/helpers/unsavedWork'
import { askBeforeLeaving } from '@/router/leaving'
import UnsavedWorkMixin from './UnsavedWorkMixin'

/** A page that is kept, with a text that was changed, and no dialog around it. */
const Answer = defineComponent({
  mixins: [UnsavedWorkMixin],
  methods: { isUnsaved: () => true, save: () => Promise.resolve(false) },
  template: `<div v-if="isAsking">
    <button id="stay" @click="stay" />
    <button id="discard" @click="stay(), decide(true)" />
    <button id="save" @click="stay(), decide(save())" />
  </div>`,
})
const Empty = { render: () => null }

async function open() {
  const routes = ['/first', '/answer', '/last'].map((path) => ({
    path,
    component: path === '/answer' ? Answer : Empty,
  }))
  const router = createRouter({ history: createWebHashHistory(), routes })
  askBeforeLeaving(router)
  await router.push('/first')
  await router.push('/answer')
  const template =
    '<router-view v-slot="{ Component }"><keep-alive><component :is="Component" /></keep-alive></router-view>'
  const app = mount({ template }, { global: { plugins: [router] } })
  const at = (path: string) =>
    vi.waitFor(() => expect([router.currentRoute.value.path, location.hash]).toEqual([path, `#${path}`]))
  const answer = async (name: string) => {
    await vi.waitFor(() => expect(app.find(`#${name}`).exists()).toBe(true))
    await at('/answer')
    await app.find(`#${name}`).trigger('click')
    await flushPromises()
  }
  return { app, router, at, answer }
}

const isWarned = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }))

test('a page with something unsaved stays until its question is answered, and is left the way one wanted', async () => {
  const { app, router, at, answer } = await open()
  for (const move of [() => router.push('/last'), () => router.back(), () => (location.hash = '#/last')]) {
    for (const name of ['stay', 'save']) {
      void move()
      await answer(name)
      expect(app.find('button').exists()).toBe(false)
      await at('/answer')
    }
  }
  expect(isWarned()).toBe(true)
  router.back()
  await answer('discard')
  await at('/first')
  // Kept, but not shown, it holds nobody.
  expect(isWarned()).toBe(false)
  await router.push('/last')
  await at('/last')
  router.back()
  await at('/first')
  await router.push('/answer')
  void router.push({ path: '/last', state: { from: 'here' } })
  await answer('discard')
  await at('/last')
  expect(history.state.from).toBe('here')
  app.unmount()
})

test('what belongs to a former user holds no page', async () => {
  const { app, router, at } = await open()
  expect([dropWork(), dropWork()]).toEqual([true, false])
  expect(isWarned()).toBe(false)
  await router.push('/last')
  await at('/last')
  app.unmount()
})
