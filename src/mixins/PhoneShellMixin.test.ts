import { config, mount } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { installPhone, type Phone } from '../../testing/phone'
import { sample } from '../../testing/setup'

const userAgents = {
  android: 'Mozilla/5.0 (Linux; Android 14; Pixel 8) AppleWebKit/537.36 Chrome/126.0 Mobile Safari/537.36',
  ios: 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148',
}

let phone: Phone
let app: Awaited<ReturnType<typeof openApp>>
const places: string[] = []

/** The app looks at the device once, when it is loaded. */
async function openApp(system: keyof typeof userAgents = 'android') {
  vi.resetModules()
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(userAgents[system])
  phone = installPhone()
  const { rootStore } = await import('@/store')
  const { navigateWith } = await import('@/store/navigation')
  const { default: PhoneShellMixin } = await import('./PhoneShellMixin')
  places.length = 0
  navigateWith({ go: (path) => void places.push(path), goToSignIn() {}, reload() {} })
  const { Quasar } = await import('quasar')
  config.global.plugins = [Quasar, rootStore]
  const root = mount({ mixins: [PhoneShellMixin], render: () => null })
  return { store: rootStore, root }
}

const asked = (name: string) => phone.asked.filter(([each]) => each === name).map(([, ...values]) => values)
const alerts = () => app.store.getters.getAlerts.map(({ html }) => html)

beforeEach(async () => {
  app = await openApp()
})
afterEach(() => void vi.restoreAllMocks())

test('a ready phone tells its make, is asked for permission and gets one uploader', async () => {
  phone.happen('ready')
  expect([app.store.getters.getDeviceModel, app.store.getters.getDeviceManufacturer]).toEqual([
    'Pixel 8',
    'Google',
  ])
  await vi.waitFor(() => expect(asked('requestPermission')).toHaveLength(1))
  expect(asked('setBadge')).toEqual([[0]])
  phone.happen('ready')
  expect(asked('createUploader')).toHaveLength(1)
})

test('the events of the uploader go out on the event bus', async () => {
  const { eventBus } = await import('@/services/eventBus')
  vi.spyOn(console, 'error').mockReturnValue()
  phone.happen('ready')
  const heard: unknown[] = []
  for (const kind of ['success', 'progress', 'error'] as const) {
    eventBus.on(`background-upload-${kind}`, (event) => heard.push([kind, event]))
    phone.happen(kind, { id: '7' })
  }
  // Ends are noted on the device first.
  const kinds = ['progress', 'success', 'error']
  await vi.waitFor(() => expect(heard).toEqual(kinds.map((kind) => [kind, { id: '7' }])))
})

describe('a push message', () => {
  const title = 'Ana & Lia'
  const body = '<b>Oi</b>'

  test.each([
    ['android', { title, body }, 'Ana &amp; Lia<br />&lt;b&gt;Oi&lt;/b&gt;'],
    ['android', { body, redirect: '/courses' }, '&lt;b&gt;Oi&lt;/b&gt;'],
    ['ios', { aps: { alert: { title, body } } }, 'Ana &amp; Lia<br /><br />&lt;b&gt;Oi&lt;/b&gt;'],
    ['ios', { aps: { alert: { body } } }, '<br />&lt;b&gt;Oi&lt;/b&gt;'],
  ] as const)(
    'that comes while the app is in front on %s is shown as text: %j',
    async (system, message, text) => {
      app = await openApp(system)
      phone.happen('ready')
      phone.happen('message', message)
      expect(alerts()).toEqual([text])
      expect(places).toEqual([])
    },
  )

  test('that was tapped opens its page, but not before the session has opened its own', async () => {
    phone.happen('ready')
    phone.happen('message', { tap: 'background', redirect: '/cycle/7' })
    phone.happen('message', { tap: 'background', redirect: '/cycle/8' })
    phone.happen('message', { tap: 'background' })
    expect(places).toEqual([])
    app.store.commit('setFirstRedirectFinished', true)
    await vi.waitFor(() => expect(places).toEqual(['/cycle/7', '/cycle/8']))
    phone.happen('message', { tap: 'background', redirect: '/cycle/9' })
    expect(places).toEqual(['/cycle/7', '/cycle/8', '/cycle/9'])
    expect(alerts()).toEqual([])
  })

  test('is heard as soon as a phone that was offline at its start has a line', async () => {
    app.store.commit('setOnline', false)
    phone.happen('ready')
    expect(asked('setBadge')).toEqual([])
    app.store.commit('setOnline', true)
    await vi.waitFor(() => expect(asked('setBadge')).toEqual([[0]]))
    phone.happen('message', { body })
    expect(alerts()).toHaveLength(1)
  })
})

test.each([
  ['https://horizonte.morvish.example/courses/7?tab=1', '/courses/7?tab=1'],
  [{ deepLink: 'https://horizonte.morvish.example/#/courses/7' }, '/courses/7'],
  ['https://morvish.example', '/'],
  ['/courses/7', '/courses/7'],
])('the link %j opens %s', (link, place) => {
  phone.happen('ready')
  phone.happen('link', link)
  expect(places).toEqual([place])
})

test('back in front, the app looks whether it is online, until it is left', () => {
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  phone.happen('resume')
  expect(app.store.getters.isOnline).toBe(false)
  isOnline.mockReturnValue(true)
  app.root.unmount()
  phone.happen('resume')
  expect(app.store.getters.isOnline).toBe(false)
})

describe('the user of a session', () => {
  const signIn = (login: string) =>
    app.store.dispatch('loginUser', {
      payload: { identifier: `${login}@escola.example`, password: 'aprender123' },
      recaptchaToken: '',
    })
  const account = (login: string) => sample.world.users.where('email', `${login}@escola.example`)[0]
  const registered = () =>
    sample.world.pushDevices
      .where('platform', 'android')
      .map(({ userId, token }) => [sample.world.users.get(userId).email, token])
  const signOut = async () => {
    await app.store.dispatch('logoutUser')
    await vi.waitFor(() => expect(registered()).toEqual([]))
  }
  const calls = () =>
    sample.requests.filter(({ path }) => path.startsWith('/devices')).map(({ method }) => method)

  test('finds each link in the institution that it names, also one that opens the app', async () => {
    phone.happen('ready')
    await signIn('rede')
    const { commit, getters } = app.store
    for (const [address, id] of [
      ['horizonte.morvish.example/', 1],
      ['aurora.morvish.example/', 2],
      ['aurora.morvish.example/?institution=1', 1],
    ] as const) {
      commit('setWaitSingleSignOn', true)
      phone.happen('link', `https://${address}#/processes/${id}`)
      commit('setWaitSingleSignOn', false)
      await vi.waitFor(() => expect(places.at(-1)).toBe(`/processes/${id}`))
      expect(getters.getOwnInstitutionId).toBe(id)
    }
    await vi.waitFor(() => expect(registered()).toHaveLength(1))
    await signOut()
  })

  test('gets the phone registered, with each new token, until the session ends', async () => {
    await signIn('professor')
    expect(phone.asked).toEqual([])
    phone.happen('ready')
    await vi.waitFor(() => expect(registered()).toEqual([['professor@escola.example', 'token-1']]))
    expect(asked('setUserId')).toEqual([[String(account('professor').id)]])
    await signOut()

    await signIn('mentora')
    await vi.waitFor(() => expect(registered()).toEqual([['mentora@escola.example', 'token-1']]))
    phone.happen('token', 'token-2')
    await vi.waitFor(() => expect(registered()).toEqual([['mentora@escola.example', 'token-2']]))
    await signOut()
    expect(calls()).toEqual(['POST', 'DELETE', 'POST', 'PUT', 'DELETE'])
  })

  test('gets one registration where a new token comes before the first answer', async () => {
    let answer = () => {}
    const until = new Promise<void>((resolve) => (answer = resolve))
    sample.next({ method: 'POST', path: /devices/ }, { delay: 100 })
    sample.next({ method: 'PUT', path: /devices/ }, { until })
    phone.happen('ready')
    await signIn('professor')
    await vi.waitFor(() => expect(calls()).toEqual(['POST']))
    phone.happen('token', 'token-2')
    await vi.waitFor(() => expect(registered()).toEqual([['professor@escola.example', 'token-2']]))
    // The answer to the change comes after the user has left.
    await signOut()
    answer()
    await new Promise((resolve) => setTimeout(resolve, 100))
    expect(calls()).toEqual(['POST', 'PUT', 'DELETE'])
  })

  test('gets the phone registered once it has a line, with the newest token', async () => {
    const { getToken } = phone.push
    phone.push.getToken = async () => {
      if (!app.store.getters.isOnline) throw new Error('SERVICE_NOT_AVAILABLE')
      return getToken()
    }
    await signIn('professor')
    app.store.commit('setOnline', false)
    phone.happen('ready')
    sample.next({ path: /devices/ }, { status: 503 })
    phone.happen('token', 'token-2')
    await vi.waitFor(() => expect(calls()).toEqual(['POST']))
    expect(registered()).toEqual([])
    app.store.commit('setOnline', true)
    window.dispatchEvent(new Event('online'))
    await vi.waitFor(() => expect(registered()).toEqual([['professor@escola.example', 'token-2']]))
    await signOut()
  })

  test('who leaves before the phone is registered gets no messages there', async () => {
    sample.next({ method: 'POST', path: /devices/ }, { delay: 300 })
    phone.happen('ready')
    await signIn('professor')
    await vi.waitFor(() => expect(calls()).toEqual(['POST']))
    await app.store.dispatch('logoutUser')
    await vi.waitFor(() => expect(calls()).toEqual(['POST', 'DELETE']))
    await vi.waitFor(() => expect(registered()).toEqual([]))
  })

  test('gets the phone back where their own sign-out is still on its way', async () => {
    phone.happen('ready')
    await signIn('professor')
    await vi.waitFor(() => expect(registered()).toHaveLength(1))
    sample.next({ method: 'DELETE', path: /devices/ }, { delay: 500 })
    await app.store.dispatch('logoutUser')
    await signIn('professor')
    await vi.waitFor(() => expect(calls()).toEqual(['POST', 'DELETE', 'POST']))
    await vi.waitFor(() => expect(registered()).toEqual([['professor@escola.example', 'token-1']]))
    await signOut()
  })

  test('takes over a phone whose former user could not be signed out', async () => {
    const device = { userId: account('mentora').id, token: 'token-1', product: 'pelmaranvos' }
    sample.world.pushDevices.add({ ...device, platform: 'android' })
    phone.happen('ready')
    await signIn('professor')
    await vi.waitFor(() => expect(registered()).toEqual([['professor@escola.example', 'token-1']]))
    await signOut()
  })

  test('finds a phone that is registered already', async () => {
    const device = { userId: account('professor').id, token: 'token-1', product: 'pelmaranvos' }
    sample.world.pushDevices.add({ ...device, platform: 'ios' })
    const { id } = sample.world.pushDevices.add({ ...device, platform: 'android' })
    phone.happen('ready')
    await signIn('professor')
    await vi.waitFor(() => expect(app.store.getters.getDevice.id).toBe(String(id)))
    expect(calls()).toEqual([])
    await signOut()
  })
})

test("the status bar wears the product's colour as soon as the phone is ready", async () => {
  await app.store.dispatch('setCurrentInstitution', { customFeatures: { product: 'aurora' } })
  phone.happen('ready')
  await app.store.dispatch('setCurrentInstitution', { customFeatures: { product: 'morvish' } })
  expect(asked('setColor')).toEqual([['#A23B72'], ['#2B8FBA']])
})

test.each([
  ['android', 'location=yes', 'zoom=yes,lefttoright=yes,toolbarcolor=#A23B72'],
  ['ios', 'location=no', 'zoom=yes,toolbarcolor=#A23B72'],
] as const)('on %s the update of an account opens in a window of the app', async (system, start, end) => {
  app = await openApp(system)
  phone.happen('ready')
  const { default: LoginSync } = await import('@/components/account/LoginSync/index.vue')
  const page = mount(LoginSync, { props: { product: 'aurora' } })
  page.vm.offerUpdate('https://parceiro.example/cadastro')
  app.store.getters.getDialogInfo.action1.callback!()
  const options = `${start},hideurlbar=yes,usewkwebview=yes,closebuttoncaption=X,closebuttoncolor=#ffffff,hidenavigationbuttons=yes,toolbarposition=top,${end}`
  expect(asked('openBrowser')).toEqual([['https://parceiro.example/cadastro', options]])
})
