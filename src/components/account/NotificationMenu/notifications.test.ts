import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import NotificationAlert from '@/components/account/NotificationAlert/index.vue'
import { cloudDocumentDb } from '@/platform/documentDb'
import * as sounds from '@/platform/sounds'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../testing/setup'
import NotificationMenu from './index.vue'

const { getters, dispatch } = rootStore
const router = createRouter({
  history: createMemoryHistory(),
  routes: [{ path: '/:all(.*)', component: { template: '<i />' } }],
})
const options = { attachTo: document.body, global: { plugins: [router] } }

const isLoaded = () => vi.waitFor(() => expect(getters.isNotificationLoaded).toBe(true))
async function open(login: string) {
  await signIn(login)
  if (getters.getCurrentInstitution.id !== null) await isLoaded()
}

const update = vi.spyOn(cloudDocumentDb, 'update')
const sound = vi.spyOn(sounds, 'playSound').mockReturnValue()
const unread = () => getters.getNotificationsDetail.totalUnread

beforeAll(() => {
  // Every end of a list is in view.
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(private readonly tell: (entries: object[]) => void) {}
      observe = () => void setTimeout(() => this.tell([{ isIntersecting: true, rootBounds: {} }]))
      unobserve = () => {}
      disconnect = () => {}
    },
  )
})
beforeEach(() => vi.clearAllMocks())
afterEach(async () => {
  document.body.innerHTML = ''
  await dispatch('logoutUser')
})

describe('the drawer', () => {
  test('resets the counter, loads what is in view, and drops the later pages when it closes', async () => {
    await open('professor')
    const menu = mount(NotificationMenu, options)
    await menu.setProps({ visible: true })
    await vi.waitFor(() => expect(menu.findAll('a.notification-item')).toHaveLength(20))
    await vi.waitFor(() => expect(unread()).toBe(0))
    sample.notify('professor')
    await vi.waitFor(() => expect(menu.findAll('a.notification-item')).toHaveLength(21))
    await vi.waitFor(() => expect(unread()).toBe(0))
    // Opened again at once, it keeps them.
    for (const visible of [false, true]) await menu.setProps({ visible })
    await new Promise((resolve) => setTimeout(resolve, 400))
    expect(getters.getNotifications).toHaveLength(21)
    await menu.setProps({ visible: false })
    await vi.waitFor(() => expect(getters.getNotifications).toHaveLength(9))
    expect(menu.find('a.notification-item').exists()).toBe(false)
    menu.unmount()
  })

  test('says that there is nothing, and writes nothing then', async () => {
    await open('admin')
    const menu = mount(NotificationMenu, options)
    await menu.setProps({ visible: true })
    expect(menu.text()).toContain('Você ainda não recebeu nenhuma notificação')
    expect(update).not.toHaveBeenCalled()
    menu.unmount()
  })

  test('groups by age, and a notification is read once it is opened', async () => {
    for (const read of [true, false]) sample.notify('admin', { read })
    await open('admin')
    const menu = mount(NotificationMenu, options)
    await menu.setProps({ visible: true })
    expect(menu.findAll('h3').map((heading) => heading.text())).toEqual(['há poucos segundos'])
    await menu.get('.-unread').trigger('click')
    await vi.waitFor(() => expect(menu.find('.-unread').exists()).toBe(false))
    expect(router.currentRoute.value.fullPath).toMatch(/^\/channels\//)
    update.mockClear()
    await menu.get('a.notification-item').trigger('click')
    expect(update).not.toHaveBeenCalled()
    menu.unmount()
  })
})

describe('the pop-up', () => {
  test('announces what arrives, and counts it as seen once', async () => {
    const alert = mount(NotificationAlert, options)
    await open('professor')
    await flushPromises()
    expect(alert.find('section').exists()).toBe(false)

    sample.notify('professor')
    await vi.waitFor(() => expect(alert.text()).toContain('Nova notificação'))
    expect(sound).toHaveBeenCalledExactlyOnceWith('notification')
    await vi.waitFor(() => expect(unread()).toBe(13))
    for (const event of ['mouseenter', 'mouseleave', 'mouseenter']) await alert.get('section').trigger(event)
    await vi.waitFor(() => expect(unread()).toBe(12))
    expect(update).toHaveBeenCalledTimes(1)
    await alert.get('[aria-label=Fechar]').trigger('click')
    expect(alert.find('section').exists()).toBe(false)
    alert.unmount()
  })

  test('stays while the pointer rests on it', async () => {
    await open('admin')
    const alert = mount(NotificationAlert, options)
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    sample.notify('admin')
    await vi.waitUntil(() => alert.find('section').exists())
    await alert.get('section').trigger('mouseenter')
    vi.advanceTimersByTime(30_000)
    vi.useRealTimers()
    await flushPromises()
    await alert.get('section').trigger('mouseleave')
    expect(alert.find('section').exists()).toBe(false)
    alert.unmount()
  })

  test('takes nothing of another institution for news', async () => {
    await open('rede')
    const alert = mount(NotificationAlert, options)
    for (const institutionId of [1, 2, 1]) {
      await dispatch('changeInstitution', { institutionId })
      await isLoaded()
      await flushPromises()
    }
    expect(sound).not.toHaveBeenCalled()
    sample.notify('rede')
    await vi.waitFor(() => expect(sound).toHaveBeenCalled())
    alert.unmount()
  })
})
