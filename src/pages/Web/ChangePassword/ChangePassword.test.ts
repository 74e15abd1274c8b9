import { flushPromises, mount, RouterLinkStub } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { rootStore } from '@/store'
import { navigateWith } from '@/store/navigation'
import { sample, signIn } from '../../../../testing/setup'
import ChangePassword from './ChangePassword.vue'

const { getters, commit, dispatch } = rootStore
const places: string[] = []
navigateWith({ go: (place) => void places.push(place), goToSignIn() {}, reload() {} })

async function open(token?: string) {
  if (!token) {
    await dispatch('recoverAccess', {
      email: 'professor@escola.example',
      subdomain: 'horizonte',
      recaptchaToken: '',
    })
    token = sample.mails.at(-1)!.link.split('/recovery/')[1]
  }
  commit('setRoute', { path: `/recovery/${token}`, fullPath: '', params: { token }, query: {} })
  const page = mount(ChangePassword, {
    global: { stubs: { RouterLink: RouterLinkStub } },
  })
  return {
    page,
    shows: (text: string) => vi.waitFor(() => expect(page.text()).toContain(text)),
    async type(password: string, confirmation = password) {
      const [first, second] = page.findAll('input')
      await first.setValue(password)
      await second.setValue(confirmation)
    },
  }
}

beforeEach(async () => {
  await dispatch('logoutUser')
  await dispatch('cleanAlerts')
  places.length = 0
})

test('a refused link leads to the sign-in page', async () => {
  await open('unknown')
  await vi.waitFor(() => expect(places).toEqual(['/login']))
  expect(getters.getAlerts[0].html).toBe('O token da URL inserida não é válido.')
})

test.each([
  [{ drop: true }, 'Verifique sua conexão com a internet.'],
  [{ status: 503 }, 'O servidor não conseguiu responder.'],
  [{ status: 429 }, 'Foram muitas tentativas seguidas.'],
])('an outage %j refuses no link and loses no password', async (answer, text) => {
  sample.next({ path: '/auth/confirm_token_exists' }, answer)
  sample.next({ path: '/auth/reset_password_confirm' }, answer)
  const { page, shows, type } = await open()
  await shows(text)
  await page.get('button').trigger('click')
  await shows('Alterar minha senha')

  await type('segredo novo')
  await page.get('form').trigger('submit')
  await shows(text)
  await page.get('form').trigger('submit')
  await vi.waitFor(() => expect(places).toEqual(['/', '/processes']))
  expect([getters.isLoggedIn, getters.getAlerts]).toEqual([true, []])
  const sent = sample.requests.filter(({ path }) => path === '/auth/reset_password_confirm')
  expect(sent.at(-1)!.body).toMatchObject({ data: { attributes: { password: 'segredo novo' } } })
})

test('a link that has served elsewhere in the meantime leads to the sign-in page', async () => {
  const { page, shows, type } = await open()
  await shows('Alterar minha senha')
  sample.reset()
  await type('segredo novo')
  await page.get('form').trigger('submit')
  await vi.waitFor(() => expect(places).toEqual(['/login']))
})

test.each([
  ['sent again', false],
  ['opened in another tab', true],
])('a change whose answer was lost leads to the sign-in page when it is %s', async (_, isOtherTab) => {
  sample.next({ path: '/auth/reset_password_confirm' }, { lose: true })
  const { page, shows, type } = await open()
  await shows('Alterar minha senha')
  await type('segredo novo')
  await page.get('form').trigger('submit')
  await shows('Verifique sua conexão com a internet.')
  if (isOtherTab) {
    page.unmount()
    sessionStorage.clear()
    await open(String(getters.getRoute.params.token))
  } else await page.get('form').trigger('submit')
  await vi.waitFor(() => expect(places).toEqual(['/login?identifier=']))
  expect(getters.getAlerts[0].html).toContain('Sua nova senha pode já estar valendo')
})

test('asks whoever is signed in before it takes them into another account', async () => {
  await signIn('mentora')
  places.length = 0
  const { page, shows } = await open()
  await shows('mentora@escola.example')
  expect(page.find('input').exists()).toBe(false)
  const [goOn, stay] = page.findAll('button')
  await stay.trigger('click')
  expect([places, getters.getUser.email]).toEqual([['/'], 'mentora@escola.example'])
  await goOn.trigger('click')
  await shows('Alterar minha senha')
})

test.each([
  ['12345', '12345', 'Sua confirmação de senha precisa ter o mínimo de 6 caracteres.'],
  ['123456', '123457', 'Senha e confirmação de senha devem ser idênticas'],
])('sends nothing with "%s" and "%s"', async (password, confirmation, hint) => {
  const { page, shows, type } = await open()
  await shows('Alterar minha senha')
  await type(password, confirmation)
  await page.get('form').trigger('submit')
  await flushPromises()
  expect(page.text()).toContain(hint)
  expect(sample.requests.map(({ path }) => path)).not.toContain('/auth/reset_password_confirm')
})
