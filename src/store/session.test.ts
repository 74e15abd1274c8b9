import { beforeEach, describe, expect, test, vi } from 'vitest'
import { watch } from 'vue'
import { autosave } from '@/helpers/autosave'
import { institutionCookie, tokenCookie, userIdCookie } from '@/platform/cookies'
import { settings } from '@/platform/settings'
import { storage } from '@/platform/storage'
import { appAbility } from '@/services/ability'
import { apiClient } from '@/services/clients'
import { rootStore } from '@/store'
import { openSession } from '../../sample/resources/signIn'
import { sample, signIn } from '../../testing/setup'
import { followDevice, signInAnswers } from './modules/user/session'
import { navigateWith } from './navigation'
import { send } from './send'

const { getters, commit, dispatch } = rootStore
const places: string[] = []
let isPageClosed = false
navigateWith({
  go: (path) => void places.push(path),
  goToSignIn: () => void places.push('sign-in'),
  reload: () => void places.push('reload'),
  leaveRefused: () => isPageClosed && Boolean(places.push('leave refused')),
  startOver: () => void places.push('start over'),
})

const choose = (institutionId: number) => dispatch('changeInstitution', { institutionId })

const open = (query: Record<string, string> = {}) =>
  commit('setRoute', { path: '/login', fullPath: '/login', params: {}, query })

/** A new page over what the device has kept. */
function restart() {
  const cookies = document.cookie.split('; ')
  const ofPage = { ...sessionStorage }
  commit('resetUser')
  commit('resetInstitution')
  commit('setInstitutionList', {})
  cookies.forEach((cookie) => (document.cookie = `${cookie}; path=/`))
  Object.assign(sessionStorage, ofPage)
  places.length = 0
}

/** Another page of the browser signs somebody in: the cookies are all that this one learns of it. */
function signInElsewhere(login: string) {
  const [user] = sample.world.users.where('email', `${login}@escola.example`)
  tokenCookie.set(openSession(sample.world, user))
  userIdCookie.set(user.id)
}

beforeEach(async () => {
  await dispatch('logoutUser')
  localStorage.clear()
  await vi.waitFor(() => expect(places).toContain('sign-in'))
  places.length = 0
  commit('setAlerts', [])
  open()
})

describe('signing in', () => {
  test('opens the only institution and goes home', async () => {
    await signIn('professor')
    expect(getters.getCurrentInstitution).toMatchObject({ id: 1, subdomainAlias: 'horizonte' })
    expect(getters.isViewer).toBe(true)
    expect(institutionCookie.get()).toBe('1')
    expect(places).toEqual(['/'])
    await apiClient.get('users')
    expect(sample.requests.at(-1)).toMatchObject({ path: '/institutions/1/users' })
  })

  test('lets a user with several institutions choose, with the rights of each', async () => {
    await signIn('rede')
    expect(places).toEqual(['/institution/selection'])
    await choose(2)
    expect([getters.getRole, appAbility.can('manage', 'User')]).toEqual(['admin', true])
    await choose(1)
    expect([getters.getRole, appAbility.can('manage', 'User')]).toEqual(['viewer', false])
    expect(getters.getCurrentProduct).toBe('morvish')
  })

  test('keeps the token out of the local storage', async () => {
    await signIn('professor')
    const token = tokenCookie.get()!
    expect(token.length).toBeGreaterThan(10)
    expect(JSON.stringify({ ...localStorage })).not.toContain(token)
  })

  test("follows the requested page on the institution's own address alone", async () => {
    commit('setRoute', {
      path: '/login',
      fullPath: '/login',
      params: {},
      query: { redirect: '/reports/general' },
    })
    await signIn('professor')
    expect(places).toEqual(['/reports/general'])
  })
})

test('whoever accepts an invitation stands in the institution that has invited them', async () => {
  await signIn('professor')
  const { confirmations, roles } = sample.world
  const userId = getters.getUser.id!
  roles.add({ userId, institutionId: 2, name: 'viewer', active: true })
  const { token } = confirmations.add({ userId, kind: 'invitation', token: 'convite' })
  commit('setRoute', { path: `/invite/${token}`, fullPath: `/invite/${token}`, params: { token }, query: {} })
  await dispatch('wearInstitution', 'aurora')
  await dispatch('newUserConfirmation', {
    attributes: { confirmation_token: token, name: 'Rafael', password: 'segredo1' },
  })
  expect(getters.getOwnInstitutionId).toBe(2)
})

describe('a change of institution', () => {
  beforeEach(async () => {
    await signIn('rede')
    await choose(2)
  })

  test('reaches nobody before requests go to the new one', async () => {
    const stop = watch(
      () => getters.getCurrentInstitution.id,
      () => void apiClient.get('users'),
    )
    await choose(1)
    stop()
    await vi.waitFor(() => expect(sample.requests.at(-1)!.path).toBe('/institutions/1/users'))
  })

  test('keeps what was saved while an earlier answer was on its way', async () => {
    const save = (changes: object) =>
      dispatch('saveInstitutionDetails', { institution: { id: 2, ...changes } })
    const attributes = { address: 'Rua Velha, 1', logo_url: '' }
    const body = { data: { id: '2', type: 'institutions', attributes } }
    sample.next({ method: 'PUT', path: /institutions/ }, { body, delay: 300 })
    const removal = save({ logo_url: '' })
    await vi.waitFor(() => expect(sample.requests.at(-1)!.method).toBe('PUT'))
    await save({ address: 'Rua Nova, 1' })
    await removal
    expect(getters.getCurrentInstitution).toMatchObject({ address: 'Rua Nova, 1', logoUrl: '' })
    await dispatch('cleanAlerts')
  })

  test('is not undone by what was being saved in the former one', async () => {
    const saving = dispatch('saveInstitutionDetails', { institution: { id: 2, city: 'Natal' } })
    const outcome = expect(saving).rejects.toMatchObject({ status: 200, problem: 'CANCEL_ERROR' })
    await choose(1)
    await outcome
    expect([getters.getCurrentInstitution.id, getters.getAlerts]).toEqual([1, []])
  })

  test('is followed by no sign-out that the former one orders', async () => {
    sample.next({ path: /late/ }, { delay: 300, status: 403, body: { actions: ['LOGOUT_USER'] } })
    const late = apiClient.post('late', {})
    await choose(1)
    expect(await late).toMatchObject({ problem: 'CANCEL_ERROR' })
    expect(getters.isLoggedIn).toBe(true)
  })

  describe('while a text waits to be saved', () => {
    const save = ({ name }: { id: number; name: string }) => send(apiClient.put('', { data: { name } }))
    const sent = () => sample.requests.filter(({ method }) => method === 'PUT').map(({ path }) => path)

    test('saves it where it was typed', async () => {
      autosave(save, 10_000, () => {}).change({ id: 2, name: 'Aurora' })
      await choose(1)
      expect([sent(), getters.getAlerts]).toEqual([['/institutions/2'], []])
    })

    test('says what could not be saved, and sends it nowhere else', async () => {
      const text = autosave(save, 10_000, () => {})
      text.change({ id: 2, name: 'Aurora' })
      sample.next({ path: /institutions/ }, { status: 500 })
      await choose(1)
      await text.flush()
      expect(sent()).toEqual(['/institutions/2'])
      expect(getters.getAlerts[0].html).toBe('As últimas alterações não foram salvas.')
    })
  })
})

describe('leaving', () => {
  test('leaves nothing to the next user', async () => {
    await signIn('admin')
    await dispatch('logoutUser')
    expect([tokenCookie.get(), userIdCookie.get(), institutionCookie.get()]).toEqual([
      undefined,
      undefined,
      undefined,
    ])
    expect([getters.getUser.id, getters.getInstitutionList, getters.isAdmin]).toEqual([null, {}, false])
    expect(appAbility.can('manage', 'User')).toBe(false)
    await dispatch('checkSubdomainAvailability', 'horizonte')
    const request = sample.requests.find(({ path }) => path.endsWith('institution_by_subdomain'))
    expect(request!.headers).not.toHaveProperty('authorization')
    expect(storage.get(settings.STORAGE_KEY_LOGIN_INFO)).toMatchObject({ email: 'admin@escola.example' })
  })

  test("a session over another user's starts clean", async () => {
    await signIn('rede')
    await choose(2)
    const former = getters.getUser.id!
    await signIn('professor')
    expect(getters.getCurrentInstitution.id).toBe(1)
    expect(getters.isAdmin).toBe(false)
    expect(signInAnswers.get(former)).toBeUndefined()
  })

  test.each([
    [401, []],
    [422, ['LOGOUT_USER']],
  ])('is not brought about by a late answer to the former user: %i', async (status, actions) => {
    await signIn('professor')
    sample.next({ path: /late/ }, { delay: 100, status, body: { actions } })
    const late = apiClient.post('late', {})
    await signIn('mentora')
    expect(await late).toMatchObject({ ok: false, problem: 'CANCEL_ERROR' })
    expect([getters.getUser.email, getters.isLoggedIn]).toEqual(['mentora@escola.example', true])
  })

  test('follows when the server refuses the token, once', async () => {
    await signIn('professor')
    await new Promise((resolve) => setTimeout(resolve))
    places.length = 0
    sample.next(
      { path: /users/ },
      { status: 401, body: { errors: [{ title: 'a', detail: 'b' }], actions: ['LOGOUT_USER'] } },
    )
    const { status } = await apiClient.get('users')
    expect([status, getters.isLoggedIn, getters.getCurrentInstitution.id]).toEqual([401, false, null])
    await vi.waitFor(() => expect(places).toEqual(['sign-in']))
    expect(getters.getAlerts).toMatchObject([{ html: 'Sua sessão terminou. Entre novamente.' }])
  })
})

describe('a refusal', () => {
  const readings = () => sample.requests.filter(({ path }) => path === '/user').length
  const refuse = () => apiClient.put('users/1', {})

  test('of a single record leaves the rest to its page', async () => {
    await signIn('professor')
    places.length = 0
    await Promise.all([refuse(), refuse()])
    await vi.waitFor(() => expect(readings()).toBe(1))
    await apiClient.get('users')
    expect([getters.getAlerts, places]).toEqual([[], []])
  })

  test('is understood though the cookie of the session has lapsed', async () => {
    await signIn('professor')
    tokenCookie.remove()
    await expect(dispatch('fetchUser')).resolves.toMatchObject({ ok: true })
  })

  test('after a loss of rights is followed by the page, also in a start without the server', async () => {
    await signIn('admin')
    places.length = 0
    const { id } = getters.getUser
    const [role] = sample.world.roles.where('userId', id!)
    sample.world.roles.update(role, { name: 'viewer' })
    isPageClosed = true
    await refuse()
    await vi.waitFor(() => expect(places).toEqual(['leave refused']))
    // An unsaved text has held the page.
    await refuse()
    await vi.waitFor(() => expect(places).toHaveLength(2))
    isPageClosed = false
    expect([getters.isAdmin, getters.isViewer, appAbility.can('manage', 'User')]).toEqual([
      false,
      true,
      false,
    ])
    // The page tells late that it couldn't save.
    await dispatch('tellFailure', { message: 'Não foi possível salvar.', failure: { status: 403 } })
    expect(getters.getAlerts[0].html).toBe('Você não tem permissões para acessar essa página.')
    expect(JSON.stringify(signInAnswers.get(id!))).toContain('"viewer"')
  })
})

test('a wrong password ends no session', async () => {
  await signIn('professor')
  const payload = { identifier: 'mentora@escola.example', password: 'errada' }
  await expect(dispatch('loginUser', { payload, recaptchaToken: '' })).rejects.toMatchObject({ status: 401 })
  expect([getters.getUser.email, Boolean(tokenCookie.get())]).toEqual(['professor@escola.example', true])
})

describe('a session that another page has opened', () => {
  test('is left alone by the former user, for whom nothing more is sent', async () => {
    await signIn('admin')
    signInElsewhere('professor')
    const held = tokenCookie.get()
    expect(await apiClient.post('users', {})).toMatchObject({ problem: 'CANCEL_ERROR' })
    expect(sample.requests.some(({ method, path }) => method === 'POST' && path.endsWith('users'))).toBe(
      false,
    )
    await dispatch('logoutUser')
    expect([places.at(-1), tokenCookie.get()]).toEqual(['start over', held])
    tokenCookie.remove()
  })

  test('serves here as well when the same user has signed in anew', async () => {
    await signIn('professor')
    sample.next({ path: /late/ }, { delay: 100, status: 401 })
    const late = apiClient.get('late')
    signInElsewhere('professor')
    expect(await late).toMatchObject({ status: 401 })
    await apiClient.get('users')
    expect(sample.requests.at(-1)!.headers.authorization).toBe(`Bearer ${tokenCookie.get()}`)
  })

  test('counts what was being saved by the former token of the same user', async () => {
    await signIn('professor')
    sample.next({ path: /user$/, method: 'PUT' }, { delay: 200, body: {} })
    const saving = dispatch('updateUser', { name: 'Paulo Lima' })
    await vi.waitFor(() => expect(sample.requests.at(-1)!.method).toBe('PUT'))
    signInElsewhere('professor')
    followDevice(rootStore)
    await expect(saving).resolves.toMatchObject({ ok: true })
    expect(getters.getUser.name).toBe('Paulo Lima')
  })

  test('is over here once its user signs out there, but not because a day has passed', async () => {
    await signIn('professor')
    const isOver = () => [tokenCookie.get(), followDevice(rootStore)]
    vi.setSystemTime(Date.now() + 25 * 60 * 60 * 1000)
    expect(isOver()).toEqual([undefined, false])
    vi.useRealTimers()
    await signIn('professor')
    commit('openNewDialogInfo', { content: 'Só para quem escreveu' })
    for (const cookie of document.cookie.split('; ')) document.cookie = `${cookie}; path=/; max-age=0`
    expect(isOver()).toEqual([undefined, true])
    expect(getters.getDialogInfo.content).toBeUndefined()
    tokenCookie.remove()
  })

  test('is taken up by a page that was starting with the former one', async () => {
    await signIn('admin')
    restart()
    sample.next({ path: '/user' }, { delay: 300 })
    const start = dispatch('initializeSession')
    signInElsewhere('professor')
    await start
    expect([getters.getUser.email, getters.getAlerts]).toEqual(['professor@escola.example', []])
  })
})

describe('starting again', () => {
  test('by a link from before its institution took another alias still opens that one', async () => {
    await signIn('rede')
    await choose(2)
    sample.world.institutions.update({ id: 1 }, { subdomainAlias: 'novo' })
    restart()
    sessionStorage.clear()
    commit('setRoute', { path: '/processes', fullPath: '/processes', params: {}, query: {} })
    await dispatch('initializeSession')
    expect(getters.getOwnInstitutionId).toBe(1)
  })

  test('without a connection stays where the user was, though the address names another institution', async () => {
    await signIn('rede')
    await choose(2)
    restart()
    commit('setRoute', { path: '/processes', fullPath: '/processes', params: {}, query: {} })
    commit('setOnline', false)
    await dispatch('initializeSession')
    expect(getters.getOwnInstitutionId).toBe(2)
  })

  test('takes up the session from the server and stays on the page', async () => {
    await signIn('professor')
    restart()
    await dispatch('initializeSession')
    expect(getters.getUser.name).toBeTruthy()
    expect(getters.getCurrentInstitution.id).toBe(1)
    expect([places, getters.isFirstRedirectFinished]).toEqual([[], true])
  })

  test('keeps the institution for another day', async () => {
    await signIn('rede')
    await choose(2)
    restart()
    const renewed = vi.spyOn(document, 'cookie', 'set')
    await dispatch('initializeSession')
    expect(getters.getCurrentInstitution.id).toBe(2)
    expect(renewed.mock.calls.flat().join()).toMatch(/institution\w*=2;/)
    renewed.mockRestore()
  })

  test('stays in its institution, whatever another page has chosen', async () => {
    await signIn('rede')
    await choose(2)
    restart()
    institutionCookie.set(1)
    await dispatch('initializeSession')
    expect(getters.getCurrentInstitution.id).toBe(2)
  })

  test.each([
    ['is out of reach', { drop: true }],
    ['fails', { status: 500 }],
  ])('comes back from the device while the server %s', async (_, answer) => {
    await signIn('professor')
    restart()
    sample.next({ path: '/user' }, answer)
    await dispatch('initializeSession')
    expect(getters.getUser.email).toBe('professor@escola.example')
    expect(getters.getCurrentInstitution.id).toBe(1)
    expect((await apiClient.get('users')).ok).toBe(true)
    await vi.waitFor(() => expect(getters.getAlerts[0].html).toMatch(/^Carregando dados locais/))
  })

  test('without the server knows what the user has changed, in a start like that, too', async () => {
    const startAlone = () => {
      restart()
      sample.next({ path: '/user' }, { drop: true })
      return dispatch('initializeSession')
    }
    await signIn('expirada')
    await startAlone()
    expect(getters.getUser.numericConfirmationStatus).toBe('expired')
    await dispatch('resendCode', settings.DALQUIN_INSTITUTION_ID)
    await dispatch('checkCode', sample.mails[0].subject.slice(0, 6))
    await dispatch('updateUser', { name: 'Novo Nome' })
    await dispatch('updateUser', { password: 'segredo9', password_confirmation: 'segredo9' })
    await startAlone()
    expect(getters.getUser).toMatchObject({ name: 'Novo Nome', numericConfirmationStatus: null })
    const kept = JSON.stringify(signInAnswers.get(getters.getUser.id!))
    for (const secret of [tokenCookie.get(), 'segredo9']) expect(kept).not.toContain(secret)
  })

  test('opens nothing once the user has signed out', async () => {
    await signIn('professor')
    restart()
    await Promise.all([dispatch('initializeSession'), dispatch('logoutUser')])
    expect([getters.isLoggedIn, getters.getUser.id, getters.shouldAwaitSingleSignOn]).toEqual([
      false,
      null,
      false,
    ])
  })

  test('asks for the password where the device has kept nothing useful', async () => {
    await signIn('professor')
    restart()
    storage.set(signInAnswers.key(userIdCookie.get()!), { data: null })
    sample.next({ path: '/user' }, { drop: true })
    await dispatch('initializeSession')
    expect([getters.isLoggedIn, getters.shouldAwaitSingleSignOn]).toEqual([false, false])
  })

  test('ends at the sign-in page when the session is over', async () => {
    await signIn('professor')
    restart()
    tokenCookie.set('an-expired-token')
    await dispatch('initializeSession')
    expect([getters.isLoggedIn, getters.shouldAwaitSingleSignOn]).toEqual([false, false])
    expect(Object.keys(localStorage).some((key) => key.startsWith(settings.STORAGE_KEY_OFFLINE_USER))).toBe(
      false,
    )
  })
})
