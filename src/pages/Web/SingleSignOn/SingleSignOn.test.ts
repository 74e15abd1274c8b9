import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { tokenCookie, userIdCookie } from '@/platform/cookies'
import { rootStore } from '@/store'
import { navigateWith } from '@/store/navigation'
import { openSession } from '../../../../sample/resources/signIn'
import { sample, signIn } from '../../../../testing/setup'
import SingleSignOn from './index.vue'

const { getters, commit, dispatch } = rootStore
const places: string[] = []
const go = (place: string) => void places.push(place)
navigateWith({ go, goToSignIn: () => go('sign-in'), reload() {} })

const linkToken = () => sample.links.singleSignOn.split('token=')[1]

function open(query: { token?: string; redirect?: string }) {
  commit('setRoute', { path: '/sso', fullPath: '/sso', params: {}, query })
  return mount(SingleSignOn)
}

beforeEach(async () => {
  await dispatch('logoutUser')
  await vi.waitFor(() => expect(places).toContain('sign-in'))
  places.length = sample.requests.length = 0
})

test.each([
  ['Entrar', 'mentora', '/reports/general'],
  // The page that the link names is meant for the other one.
  ['Continuar como estou', 'professor', '/'],
])('asks whoever is signed in as somebody else: %s', async (answer, login, place) => {
  await signIn('professor')
  const former = tokenCookie.get()
  places.length = 0
  const page = open({ token: linkToken(), redirect: '/reports/general' })
  await vi.waitFor(() =>
    expect(
      page.findAll('.account-row').map((row) => row.findAll('strong, bdi').map((part) => part.text())),
    ).toEqual([
      ['professor@escola.example', 'Rafael Tavares'],
      ['mentora@escola.example', 'Cecília Nogueira'],
    ]),
  )
  expect([places, tokenCookie.get()]).toEqual([[], former])

  await page
    .findAll('button')
    .find((button) => button.text() === answer)!
    .trigger('click')
  await vi.waitFor(() => expect(places).toEqual([place]))
  expect(getters.getUser.email).toBe(`${login}@escola.example`)
  expect(tokenCookie.get()).toBe(login === 'mentora' ? linkToken() : former)
})

test('asks also where the browser tells only that somebody is signed in', async () => {
  tokenCookie.set('a-token-of-the-whole-domain')
  userIdCookie.set(4711)
  const page = open({ token: linkToken() })
  await vi.waitFor(() => expect(page.text()).toMatch(/Outra pessoa.*mentora@/))
  expect(places).toEqual([])
})

test.each(['held', 'new'])('leads into the institution of the address: a %s token', async (kind) => {
  await signIn('rede')
  await dispatch('changeInstitution', { institutionId: 2 })
  places.length = 0
  const [user] = sample.world.users.where('email', 'rede@escola.example')
  const token = kind === 'held' ? tokenCookie.get() : openSession(sample.world, user)
  open({ token, redirect: '/user/profile' })
  await vi.waitFor(() => expect(places).toEqual(['/user/profile']))
  expect(getters.getOwnInstitutionId).toBe(1)
})

test.each(['/institutions/institution_by_subdomain', '/user'])(
  'tells of an outage at %s and tries again',
  async (path) => {
    tokenCookie.set('the-token-of-another')
    sample.next({ path }, { drop: true })
    const page = open({ token: linkToken() })
    await vi.waitFor(() => expect(page.text()).toContain('Verifique sua conexão com a internet.'))
    expect([tokenCookie.get(), places]).toEqual(['the-token-of-another', []])

    await page.get('button').trigger('click')
    await vi.waitFor(() => expect(places).toEqual(['/']))
    expect(tokenCookie.get()).toBe(linkToken())
  },
)

test.each([
  ['an-expired-token', false],
  [undefined, false],
  ['an-expired-token', true],
])('leads to the sign-in page with the token %s, and ends no session', async (token, isSomebodyThere) => {
  if (isSomebodyThere) await signIn('professor')
  places.length = 0
  open({ token })
  await vi.waitFor(() => expect(places).toEqual(['/login']))
  expect(getters.isLoggedIn).toBe(isSomebodyThere)
})

test('asks nothing when the device holds the session already', async () => {
  await signIn('professor')
  places.length = sample.requests.length = 0
  open({ token: tokenCookie.get() })
  expect([places, sample.requests]).toEqual([['/'], []])
})
