import { flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { settings } from '@/platform/settings'
import { storage } from '@/platform/storage'
import { requestsRunning } from '@/services/http'
import { rootStore } from '@/store'
import { signInAnswers } from '@/store/modules/user/session'
import { navigateWith } from '@/store/navigation'
import { sample, signIn } from '../../../testing/setup'
import Login from './index.vue'

const { commit, dispatch, getters } = rootStore
const PASSWORD = 'aprender123'
let page: VueWrapper

async function open(query: Record<string, string> = {}) {
  commit('setRoute', { path: '/login', fullPath: '/login', params: {}, query })
  page = mount(Login, {
    attachTo: document.body,
  })
  await see('form')
}

const see = (selector: string) => vi.waitFor(() => page.get(selector))
const read = (text: string) => vi.waitFor(() => expect(document.body.textContent).toContain(text))
const value = (name: string) => page.get<HTMLInputElement>(`input[name=${name}]:not([hidden])`).element.value
const isEnabled = () => !page.get<HTMLButtonElement>('button[type=submit]').element.disabled

async function fill(fields: Record<string, string>) {
  for (const [name, text] of Object.entries(fields)) {
    const input = await see(`input[name=${name}]:not([hidden])`)
    await input.setValue(text)
    await input.trigger('change')
  }
}

async function submit(fields: Record<string, string> = {}) {
  await fill(fields)
  await page.get('form').trigger('submit')
}

const press = (text: string) =>
  page
    .findAll('button')
    .find((button) => button.text() === text)!
    .trigger('click')

beforeEach(async () => {
  await dispatch('logoutUser')
  localStorage.clear()
})
afterEach(() => page.unmount())

test('signs in, and asks for the password alone the next time', async () => {
  await open()
  await submit({ username: 'professor@escola.example' })
  await read('Olá, Rafael Tavares.')
  await submit({ password: PASSWORD })
  await vi.waitFor(() => expect(getters.getUser.email).toBe('professor@escola.example'))

  page.unmount()
  await open()
  await read('Você já está logado.')
  await page.get('[aria-label="Entrar com outra conta"]').trigger('click')
  await see('input[name=username]')
  expect(getters.isLoggedIn).toBe(false)
  await vi.waitFor(() => expect(storage.get(settings.STORAGE_KEY_LOGIN_INFO)).toBeUndefined())
})

test('greets whoever is signed in, unless a link is meant for somebody else', async () => {
  await signIn('professor')
  storage.set(settings.STORAGE_KEY_LOGIN_INFO, { name: 'Helena Albuquerque', email: 'admin@escola.example' })
  await open()
  await read('Olá, Rafael Tavares.')
  await read('Você já está logado.')

  page.unmount()
  const worn = getters.getOwnInstitutionId
  await open({ identifier: 'convidada@parceiro.example' })
  expect(value('username')).toBe('convidada@parceiro.example')
  // Whose sign-in page it is says the address.
  expect([getters.getCurrentInstitution.subdomainAlias, getters.getOwnInstitutionId]).toEqual([
    'morvish',
    worn,
  ])

  page.unmount()
  await open({ identifier: 'Professor@escola.example' })
  await read('Você já está logado.')

  page.unmount()
  await open({ identifier: '' })
  expect(value('username')).toBe('')
})

test('the form rests until the next page has taken its place', async () => {
  let arrive = () => {}
  const navigator = { go() {}, goToSignIn() {}, reload() {} }
  const go = vi.fn(() => new Promise<void>((resolve) => (arrive = resolve)))
  navigateWith({ ...navigator, go })
  onTestFinished(() => navigateWith(navigator))
  await open()
  await submit({ username: 'professor@escola.example' })
  await submit({ password: PASSWORD })
  await vi.waitFor(() => expect(go).toHaveBeenCalled())
  await flushPromises()
  expect(page.find('[aria-busy=true]').exists()).toBe(true)
  arrive()
  await vi.waitFor(() => expect(page.find('[aria-busy=true]').exists()).toBe(false))
})

test.each([
  ['Verifique sua conexão com a internet.', { drop: true }],
  ['O servidor não conseguiu responder.', { status: 500 }],
  ['Foram muitas tentativas seguidas. Aguarde um pouco', { status: 429 }],
])('tells "%s" and keeps what was typed', async (text, answer) => {
  await open()
  sample.next({ path: /^\/check/ }, answer)
  await submit({ username: 'professor@escola.example' })
  await read(text)
  expect(value('username')).toBe('professor@escola.example')
  expect(page.find('.q-field--error').exists()).toBe(false)

  await submit()
  sample.next({ path: '/auth/login' }, answer)
  await submit({ password: PASSWORD })
  await read(text)
  expect(value('password')).toBe(PASSWORD)
  expect(page.find('.q-field--error').exists()).toBe(false)

  await press('Esqueceu a senha?')
  expect(document.body.textContent).not.toContain(text)
  sample.next({ path: '/auth/reset_password' }, answer)
  await submit()
  await read(text)
})

test('tells a fault of its own without blaming the connection or a field', async () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {})
  onTestFinished(() => report.mockRestore())
  await open()
  sample.next({ path: /^\/check/ }, { body: null })
  await submit({ username: 'professor@escola.example' })
  await read('Algo deu errado. Tente novamente em instantes.')
  expect(page.find('.q-field--error').exists()).toBe(false)
  await vi.waitFor(() => expect(report).toHaveBeenCalledWith(expect.any(TypeError)))
})

test('who has no password yet comes back from a recovery to all that was typed', async () => {
  await open()
  await submit({ username: 'nova@escola.example' })
  await fill({ password: PASSWORD, 'confirm-password': PASSWORD })
  await press('Esqueceu a senha?')
  sample.next({ path: '/auth/reset_password' }, { status: 404 })
  await submit()
  await read('Não foi possível enviar o e-mail.')
  await press('Lembrei minha senha')
  expect(value('confirm-password')).toBe(PASSWORD)
  await submit()
  await vi.waitFor(() => expect(getters.getUser.email).toBe('nova@escola.example'))
})

test('a page opened without a connection learns later whose it is', async () => {
  commit('resetInstitution')
  commit('setOnline', false)
  await open()
  commit('setOnline', true)
  await vi.waitFor(() => expect(getters.getCurrentInstitution.name).toBe('Morvish'))
})

describe('while the institution of the address can not be asked', () => {
  const path = '/institutions/institution_by_subdomain'
  const questions = () => sample.requests.filter((request) => request.path === path).length

  async function wait(seconds: number) {
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    do await new Promise(setImmediate)
    while (requestsRunning.value)
  }

  beforeEach(async () => {
    for (let question = 0; question < 3; question++) sample.next({ path }, { status: 503 })
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    await open()
  })
  afterEach(() => void vi.useRealTimers())

  test('the page asks on, ever less often, and at once when the connection returns', async () => {
    expect(questions()).toBe(1)
    await wait(2)
    expect(questions()).toBe(2)
    await wait(3)
    expect(questions()).toBe(2)
    await wait(1)
    expect(questions()).toBe(3)
    commit('setOnline', false)
    await wait(60)
    expect(questions()).toBe(3)
    commit('setOnline', true)
    await wait(0)
    expect(getters.getCurrentInstitution.name).toBe('Morvish')
    await wait(60)
    expect(questions()).toBe(4)
  })

  test('a login name is taken, and the session keeps its own institution', async () => {
    expect(page.text()).toContain('Login, e-mail ou CPF')
    await signIn('professor')
    await wait(60)
    expect(questions()).toBe(1)
    expect(getters.getCurrentInstitution.name).toBe('Escola Horizonte')
  })
})

test('a sign-in that fails after the profile was made can be repeated alone', async () => {
  await open()
  await submit({ username: 'semnome@escola.example' })
  sample.next({ path: '/auth/login' }, { drop: true })
  await submit({ name: 'Davi Rocha', password: PASSWORD, 'confirm-password': PASSWORD })
  await read('Verifique sua conexão com a internet.')
  await submit()
  await vi.waitFor(() => expect(getters.getUser.name).toBe('Davi Rocha'))
})

test('who has made the first profile on another device is asked for its password', async () => {
  await open()
  await submit({ username: 'nova@escola.example' })
  await fill({ password: 'outra-senha', 'confirm-password': 'outra-senha' })
  sample.world.users.update(sample.world.users.where('email', 'nova@escola.example')[0], {
    password: PASSWORD,
  })
  await submit()
  await read('Sua conta pode já ter sido criada')
  await submit({ password: PASSWORD })
  await vi.waitFor(() => expect(getters.getUser.email).toBe('nova@escola.example'))
})

test('a first profile whose answer was lost is there at the second try', async () => {
  await open()
  await submit({ username: 'semnome@escola.example' })
  sample.next({ method: 'PUT', path: /^\/check/ }, { lose: true })
  await submit({ name: 'Davi Rocha', password: PASSWORD, 'confirm-password': PASSWORD })
  await read('Verifique sua conexão com a internet.')

  await submit({ password: 'outra-senha', 'confirm-password': 'outra-senha' })
  await read('Sua conta pode já ter sido criada')
  await submit({ password: PASSWORD })
  await vi.waitFor(() => expect(getters.getUser.name).toBe('Davi Rocha'))
})

test('an institution without a product has the sign-in confirmed elsewhere, too, and a logo that can be seen', async () => {
  const { id } = sample.world.institutions.where('subdomainAlias', 'ipe')[0]
  await dispatch('setCurrentInstitution', { id, logoUrl: null, customFeatures: { product: '' } })
  commit('setOnline', false)
  onTestFinished(() => commit('setOnline', true))
  await open()
  expect(page.get<HTMLElement>('.login-header').element.style.backgroundColor).not.toBe('')
  await submit({ username: 'sincronizada' })
  await submit({ password: PASSWORD })
  await read('Sincronizando dados...')
})

test.each([
  ['signed out', false],
  ['been away for long', true],
])(
  'without a connection the phone says to whoever has %s that it still has what was taken along',
  async (_, isKnown) => {
    const kept = 'O que você baixou continua neste celular.'
    const { data } = await signIn('mentora')
    const { id } = getters.getUser
    const user = { name: 'Cecília Nogueira', email: 'mentora@escola.example' }
    await dispatch('logoutUser')
    if (isKnown) {
      signInAnswers.set(id!, data)
      storage.set(settings.STORAGE_KEY_LOGIN_INFO, user)
    }
    storage.set(`${settings.STORAGE_KEY_OFFLINE_PROCESS_ITEM}/${id}/1`, { cycle: {} })

    await open()
    await read('Olá, Cecília Nogueira.')
    expect(page.text()).not.toContain(kept)
    sample.next({ path: '/auth/login' }, { drop: true })
    await submit({ password: PASSWORD })
    await read(`Verifique sua conexão com a internet. ${kept}`)

    storage.set(settings.STORAGE_KEY_LOGIN_INFO, { ...user, email: 'professor@escola.example' })
    page.unmount()
    await open()
    sample.next({ path: '/auth/login' }, { drop: true })
    await submit({ password: PASSWORD })
    await read('Verifique sua conexão com a internet.')
    expect(page.text()).not.toContain(kept)
  },
)

test('a profile without an address says when the given one belongs to somebody else', async () => {
  const login = 'semnome@escola.example'
  const [user] = sample.world.users.where('email', login)
  sample.world.users.update(user, { login, email: null })
  await open()
  await submit({ username: login })
  await fill({ name: 'Davi Rocha', password: PASSWORD, 'confirm-password': PASSWORD })
  expect(isEnabled()).toBe(false)
  await submit({ email: 'professor@escola.example' })
  await read('Este e-mail já está cadastrado.')
  await submit({ email: 'davi@escola.example' })
  await vi.waitFor(() => expect(getters.getUser.email).toBe('davi@escola.example'))
})

test('an account without an address gives one before its session opens', async () => {
  const [user] = sample.world.users.where('email', 'professor@escola.example')
  await open()
  await submit({ username: 'professor@escola.example' })
  await see('input[name=password]')
  sample.world.users.update(user, { email: null, login: 'professor@escola.example' })
  await submit({ password: PASSWORD })
  await read('Falta pouco! Qual o seu e-mail?')
  expect(getters.isLoggedIn).toBe(false)
  sample.next({ method: 'PUT', path: '/user' }, { lose: true })
  await submit({ email: 'rafael@escola.example' })
  await read('Verifique sua conexão com a internet.')
  sample.next({ method: 'PUT', path: '/user' }, { status: 403 })
  await submit()
  await vi.waitFor(() => expect(getters.getUser).toMatchObject({ email: 'rafael@escola.example' }))
})

test.each([
  ['convidada', 'Falta aceitar o convite'],
  ['bloqueada', 'Sua conta está bloqueada'],
])('explains why %s can not sign in, and begins anew', async (login, title) => {
  await open()
  await submit({ username: `${login}@escola.example` })
  await read(title)
  const another = [...document.querySelectorAll('button')].find(
    (button) => button.textContent === 'Usar outra conta',
  )
  another!.click()
  await vi.waitFor(() => expect(value('username')).toBe(''))
})
