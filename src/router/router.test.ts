import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { watch } from 'vue'
import { createMemoryHistory } from 'vue-router'
import { tokenCookie } from '@/platform/cookies'
import { rootStore } from '@/store'
import { openSession } from '../../sample/resources/signIn'
import { sample } from '../../testing/setup'
import { createAppRouter, createNavigator, followRoute, isTravelling, pageKey } from '.'

// Where an address leads is asked here, not what stands there: the pages themselves take long to load.
vi.mock('virtual:pages', async (load) => {
  const pages = Object.keys((await load<typeof import('virtual:pages')>()).default)
  return {
    default: Object.fromEntries(
      pages.map((path) => [path, async () => ({ default: { render: () => null } })]),
    ),
  }
})

const { getters, commit, dispatch } = rootStore
const everything = ['course', 'cycle', 'channel']

/** The users' roles, by the institution that they have them in. */
function signIn(names: string | null, areas = everything, institutionId = 1) {
  const roles = (names?.split(' ') ?? []).map((name, index) => ({
    id: String(index),
    type: 'roles',
    attributes: { name },
    relationships: { institution: { data: { type: 'institutions', id: String(institutionId) } } },
  }))
  const rules = names === 'admin' ? { [institutionId]: [{ actions: 'manage', subject: 'all' }] } : {}
  commit('setUser', {
    id: 7,
    accessToken: 'a-token-that-is-long-enough',
    roles: Object.fromEntries(roles.map((role) => [role.id, role])),
    rules,
  })
  enter(institutionId, areas)
}

function enter(id: number, areas: string[]) {
  commit('setInstitution', { id, settings: Object.fromEntries(areas.map((area) => [area, true])) })
  commit('persistCurrentInstitution', { id })
}

async function open(path: string, isPhone = false) {
  const router = createAppRouter(createMemoryHistory(), isPhone)
  await router.push(path)
  return router.currentRoute.value.fullPath
}

beforeEach(() => {
  commit('resetUser')
  commit('resetInstitution')
  commit('setAlerts', [])
})

describe('visitors', () => {
  test.each([
    ['/reports/general', '/login?redirect=/reports/general', '/mobile/login?redirect=/reports/general'],
    ['/channels/x?videoId=9', '/login?redirect=/channels/x?videoId=9', null],
    ['/nothing/here', '/login?redirect=/processes', '/mobile/login?redirect=/processes'],
    ['/recovery/abc', '/recovery/abc', '/recovery/abc'],
    ['/invite/a%2Fb', '/invite/a%2Fb', '/mobile/invite/a%2Fb'],
    ['/logout', '/login', '/mobile/login'],
  ])('who open %s', async (path, web, phone) => {
    expect(await open(path)).toBe(web)
    if (phone) expect(await open(path, true)).toBe(phone)
  })
})

describe('home', () => {
  test.each([
    ['admin', everything, '/courses', '/mobile/courses'],
    ['viewer admin', everything, '/courses', '/mobile/courses'],
    ['viewer editor', ['cycle'], '/processes/all', '/mobile/cycles'],
    ['editor', ['cycle'], '/processes/all', '/mobile/cycles'],
    ['editor', ['channel'], '/channels', '/mobile/channels'],
    ['viewer', everything, '/processes/mentored', '/mobile/cycles'],
    ['viewer', ['course', 'channel'], '/courses', '/mobile/courses'],
    ['super_admin', everything, '/processes/mentored', '/mobile/cycles'],
    ['gestor', everything, '/processes/mentored', '/mobile/cycles'],
    [null, everything, '/processes/mentored', '/mobile/cycles'],
    [null, [], '/user/gallery', '/mobile/portfolio'],
    ['admin', [], '/user/gallery', '/mobile/portfolio'],
  ])('of %s with the areas %j', async (role, areas, web, phone) => {
    signIn(role, areas)
    expect([await open('/'), await open('/', true)]).toEqual([web, phone])
    expect(getters.getAlerts).toEqual([])
  })
})

describe('on the desktop', () => {
  test.each([
    // Refused roles are told so.
    ['viewer', '/processes/all', '/processes/mentored', true],
    ['admin', '/processes/mentored', '/courses', true],
    ['gestor', '/processes/manager', '/processes/manager', false],
    ['gestor', '/processes/7/manager', '/processes/7/manager', false],
    ['viewer', '/settings', '/processes/mentored', true],
    ['admin', '/settings', '/settings/users', false],
    ['editor', '/institution/configuration', '/courses', true],
    ['viewer', '/reports', '/processes/mentored', true],
    ['viewer', '/reports/formations', '/processes/mentor', false],
    ['viewer', '/reports/formations/3/mentors', '/processes/mentored', true],
    ['gestor', '/reports/courses/3', '/reports/courses/3', false],
    ['editor', '/nest', '/courses', true],
    ['admin', '/nest', '/courses', false],
    ['super_admin', '/dashboard', '/nest/statistics', false],
    ['viewer', '/dashboard', '/dashboard', false],
    ['viewer', '/processes?cycleId=3', '/processes/mentored?cycleId=3', false],
    ['admin', '/processes/', '/processes/all', false],
    ['viewer', '/mobile/processes/history', '/processes/mentored', false],
    ['viewer', '/mobile/channels/a%20b?videoId=9', '/channels/a%20b', false],
    ['admin', '/mobile/courses/3/comments', '/courses', false],
    // Of several roles, one is enough.
    ['viewer admin', '/institution', '/institution/configuration', false],
    ['viewer editor', '/reports', '/reports/general', false],
    ['viewer editor', '/processes/all', '/processes/all', false],
    ['editor viewer', '/processes/mentored', '/processes/mentored', false],
    ['admin super_admin', '/nest', '/nest/statistics', false],
    ['admin editor', '/processes/mentored', '/courses', true],
    ['viewer super_admin', '/dashboard', '/nest/statistics', false],
  ])('%s who opens %s stands on %s', async (role, path, end, isTold) => {
    signIn(role)
    expect(await open(path)).toBe(end)
    expect(getters.getAlerts).toHaveLength(isTold ? 1 : 0)
  })
})

test.each([
  ['/processes?cycleId=3', '/mobile/cycles'],
  ['/cycle/5?stage=feedbacks', '/mobile/cycle/5'],
  ['/cycle/5/feedbacks', '/mobile/cycle/5/feedbacks'],
  ['/cycle/5/preview', '/mobile/cycle/5/preview'],
  ['/courses/12', '/mobile/courses?courseId=12'],
  ['/courses/12?cycleId=71', '/mobile/cycle/71/courseStages?courseId=12'],
  ['/courses/12/preview', '/mobile/courses/12/preview'],
  ['/courses/12/preview?cycle=7', '/mobile/cycle/7/preview/courses/12'],
  ['/courses/12/users', '/mobile/courses/12/participants'],
  ['/courses/12/users/9/evaluation', '/mobile/courses/12/participants/9/activities'],
  ['/courses/12/evaluation?evaluationType=activity', '/mobile/courses/12/activities?evaluationType=activity'],
  [
    '/courses/12/evaluation?evaluationType=activity&cycleId=7',
    '/mobile/courses/12/activities?evaluationType=activity&cycleId=7',
  ],
  ['/courses/12/comments', '/mobile/courses/12/comments'],
  ['/courses/12/comments?cycle=7', '/mobile/courses/12/comments?cycle=7'],
  ['/cycle/72/course/9/evaluation', '/mobile/cycle/72/courses-evaluation/9/activities'],
  ['/courses/nenhum/users', '/mobile/courses'],
  ['/channels/abc?videoId=9', '/mobile/channels/abc?videoId=9'],
  ['/dashboard', '/mobile/cycles'],
])('a phone shows %s as %s', async (path, end) => {
  signIn('viewer')
  expect(await open(path, true)).toBe(end)
})

test('the courses of a cycle open with it, where no others do', async () => {
  signIn('viewer', ['cycle'])
  for (const path of ['/courses/12?cycleId=71', '/courses/12/users/9/evaluation'])
    expect(await open(path)).toBe(path)
  for (const path of ['/courses/12', '/courses/12?userId=9', '/courses/12/users'])
    expect(await open(path)).toBe('/processes/mentored')
})

test('areas that are switched off lead home without a word', async () => {
  signIn('viewer', ['channel'])
  const ends = ['/courses/3', '/cycle/3', '/processes/mentored', '/mobile/courses'].map((path) => open(path))
  expect(new Set(await Promise.all(ends))).toEqual(new Set(['/channels']))
  expect(getters.getAlerts).toEqual([])
})

test('the activities report is there for one institution', async () => {
  signIn('admin')
  expect(await open('/reports/activities')).toBe('/reports/activities')
  signIn('viewer', everything, 2)
  expect(await open('/reports/activities')).toBe('/processes/mentored')
  expect(getters.getAlerts).toEqual([])
})

test('the page of a new course is none of a course named "create"', async () => {
  signIn('admin')
  const router = createAppRouter(createMemoryHistory(), false)
  await router.push('/courses/create')
  expect(router.currentRoute.value.name).toBe('courseCreate')
})

test('the list of the role opens from inside the cycles too', async () => {
  signIn('admin')
  const router = createAppRouter(createMemoryHistory(), false)
  await router.push('/processes/scales')
  await router.push('/processes')
  expect(router.currentRoute.value.path).toBe('/processes/all')
})

test('the way back leads past a page that refuses the user', async () => {
  signIn('viewer')
  const router = createAppRouter(createMemoryHistory(), false)
  for (const path of ['/user/profile', '/courses', '/channels']) await router.push(path)
  enter(1, ['cycle', 'channel'])
  for (const end of ['/processes/mentored', '/user/profile']) {
    router.back()
    await vi.waitFor(() => expect(router.currentRoute.value.path).toBe(end))
  }
})

test('whoever changes the address before the first page is there gets the new one', async () => {
  const history = createMemoryHistory()
  const router = createAppRouter(history, false)
  for (const path of ['/recovery/abc', '/youtube-live']) history.push(path)
  const first = router.push(history.location)
  history.go(-1)
  await first
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/recovery/abc'))
  expect(history.location).toBe('/recovery/abc')
})

test('the user is on the way until the page is there, or turns out to be out of reach', async () => {
  const router = createAppRouter(createMemoryHistory(), false)
  router.addRoute({ path: '/far', component: () => Promise.reject(new Error('offline')) })
  const states: boolean[] = []
  const stop = watch(isTravelling, (state) => states.push(state), { flush: 'sync' })
  for (const path of ['/recovery/abc', '/far']) await router.push(path).catch(() => {})
  stop()
  expect(states).toEqual([true, false, true, false])
  expect(router.currentRoute.value.path).toBe('/recovery/abc')
})

test('nobody is on the way for ever when a message leads back to the open page', async () => {
  signIn('viewer')
  const router = createAppRouter(createMemoryHistory(), true)
  for (const path of ['/mobile/cycles', '/processes/mentor']) await router.push(path)
  expect(router.currentRoute.value.path).toBe('/mobile/cycles')
  expect(isTravelling.value).toBe(false)
})

describe('while the session is being checked', () => {
  beforeEach(() => {
    tokenCookie.set('a-token-that-is-long-enough')
    commit('setWaitSingleSignOn', true)
  })
  afterEach(() => {
    commit('setWaitSingleSignOn', false)
    vi.useRealTimers()
  })

  test('a protected page waits for the answer', async () => {
    const end = open('/reports/general')
    await new Promise((resolve) => setTimeout(resolve))
    signIn('admin')
    commit('setWaitSingleSignOn', false)
    expect(await end).toBe('/reports/general')
  })

  test('a visitor whose session is over can sign in and go on', async () => {
    const end = open('/reports/general')
    commit('resetUser')
    commit('setWaitSingleSignOn', false)
    expect(await end).toBe('/login?redirect=/reports/general')
  })

  test('nobody waits for ever', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const end = open('/reports/general')
    await vi.advanceTimersByTimeAsync(45_000)
    vi.useRealTimers()
    expect(await end).toBe('/institution/selection?redirect=/reports/general')
  })
})

test('a session that another page has opened is taken up before a page asks for it', async () => {
  const [user] = sample.world.users.where('email', 'professor@escola.example')
  tokenCookie.set(openSession(sample.world, user))
  expect(await open('/user/profile')).toBe('/user/profile')
  expect(getters.getUser.id).toBe(user.id)
})

test('a protected page keeps its institution when that of a former page arrives late', async () => {
  signIn('viewer', everything, 2)
  const wearing = dispatch('wearInstitution', 'horizonte')
  expect(await open('/user/profile')).toBe('/user/profile')
  await wearing
  expect(getters.getCurrentInstitution.id).toBe(2)
})

test('a session that ends while a page is on its way leads to the sign-in page', async () => {
  signIn('viewer')
  const router = createAppRouter(createMemoryHistory())
  router.beforeEach(() => commit('resetUser'))
  await router.push('/user/profile')
  expect(router.currentRoute.value.fullPath).toBe('/login?redirect=/user/profile')
})

test('without an institution there is a choice to make', async () => {
  signIn('viewer')
  commit('resetInstitution')
  expect([await open('/'), await open('/user/profile', true)]).toEqual([
    '/institution/selection?redirect=/',
    '/institution/selection?redirect=/user/profile',
  ])
})

describe('the navigator', () => {
  async function start(path: string) {
    const router = createAppRouter(createMemoryHistory(), false)
    followRoute(rootStore, router)
    await router.push(path)
    const settled = (end: string) => vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe(end))
    return { router, settled, navigator: createNavigator(router) }
  }

  test('tells the store where the user is and was', async () => {
    signIn('viewer')
    const { navigator, settled } = await start('/user/profile')
    navigator.go('/channels/x?videoId=9')
    await settled('/channels/x?videoId=9')
    expect(getters.getRoute).toMatchObject({
      path: '/channels/x',
      params: { channelSlug: 'x' },
      query: { videoId: '9' },
      from: { path: '/user/profile' },
    })
  })

  test('leaves no way back to the choice of an institution', async () => {
    signIn('viewer')
    const { navigator, router, settled } = await start('/user/profile')
    await router.push('/institution/selection')
    navigator.go('/channels')
    await settled('/channels')
    router.back()
    await settled('/user/profile')
  })

  test.each([
    ['/user/profile', '/login'],
    ['/recovery/abc', '/recovery/abc'],
    ['/sso?token=x', '/login'],
  ])('leaves %s for %s when the session ends', async (path, end) => {
    signIn('viewer')
    const { navigator, settled } = await start(path)
    commit('resetUser')
    navigator.goToSignIn()
    await settled(end)
  })

  test('opens the page anew for another institution, or goes home where it is refused', async () => {
    signIn('admin')
    const { navigator, router, settled } = await start('/processes/all')
    const former = pageKey.value
    navigator.reload()
    expect([pageKey.value, router.currentRoute.value.path]).toEqual([former + 1, '/processes/all'])

    enter(2, everything)
    navigator.reload()
    expect(pageKey.value).toBe(former + 1)
    await settled('/processes/mentored')
    expect(pageKey.value).toBe(former + 2)
    expect(getters.getAlerts).toEqual([])
  })
})
