import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import LoginSync from '@/components/account/LoginSync/index.vue'
import { requestsRunning } from '@/services/http'
import { rootStore } from '@/store'
import { navigateWith } from '@/store/navigation'
import { sample } from '../../../../testing/setup'
import SignUp from './SignUp.vue'

const { getters, commit, dispatch } = rootStore
const places: string[] = []
navigateWith({ go: (place) => void places.push(place), goToSignIn() {}, reload() {} })

function open(link: string) {
  const token = link.split('/invite/')[1]
  commit('setRoute', { path: `/invite/${token}`, fullPath: '', params: { token }, query: {} })
  const page = mount(SignUp)
  return {
    page,
    async send() {
      await vi.waitFor(() => expect(page.find('form .q-spinner').exists()).toBe(false))
      await page.get('form').trigger('submit')
    },
    async type(...texts: string[]) {
      for (const [index, input] of page.findAll('input').entries()) {
        await input.trigger('focusin')
        await input.setValue(texts[index])
        await input.trigger('focusout')
      }
      await vi.waitFor(() => expect(page.get('[type=submit]').attributes()).not.toHaveProperty('disabled'))
    },
  }
}

const alerts = () => getters.getAlerts.map(({ html }) => html)
const confirmations = () => sample.requests.filter(({ path }) => path === '/auth/new_user_confirm')

beforeEach(async () => {
  await dispatch('logoutUser')
  await dispatch('cleanAlerts')
  places.length = 0
})

test.each([
  [{ drop: true }, 'Verifique sua conexão com a internet.'],
  [{ status: 503 }, 'O servidor não conseguiu responder. Tente novamente em instantes.'],
])('an outage %j refuses no invitation and loses nothing that was typed', async (answer, reason) => {
  sample.next({ path: '/auth/confirm_token_exists' }, answer)
  sample.next({ path: '/auth/new_user_confirm' }, answer)
  const { send, type } = open(sample.links.invitation)
  await type(' Tatiana Prado ', ' segredo ', ' segredo ')
  await send()
  await vi.waitFor(() => expect(alerts()).toEqual([`Não foi possível completar o cadastro. ${reason}`]))
  await flushPromises()
  await send()
  await vi.waitFor(() => expect(places).toEqual(['/']))
  expect(confirmations().at(-1)!.body).toMatchObject({
    data: { attributes: { name: 'Tatiana Prado', password: ' segredo ' } },
  })
})

test('a check of the link that answers late sends nobody away who is in', async () => {
  sample.next({ path: '/auth/confirm_token_exists' }, { delay: 300, status: 404 })
  const { send, type } = open(sample.links.invitation)
  await type('Tatiana Prado', 'segredo', 'segredo')
  await send()
  await vi.waitFor(() => expect(places).toEqual(['/']))
  await vi.waitFor(() => expect(requestsRunning.value).toBe(0))
  await flushPromises()
  expect([places, alerts()]).toEqual([['/'], []])
})

test('an invitation that served elsewhere in the meantime leads to the sign-in page', async () => {
  const { send, type } = open(sample.links.invitation)
  await flushPromises()
  await type('Tatiana Prado', 'segredo', 'segredo')
  sample.reset()
  await send()
  await vi.waitFor(() => expect(places).toEqual(['/login']))
})

test.each([
  ['sent again', false],
  ['opened in another tab', true],
])('an invitation whose answer was lost leads to the sign-in page when it is %s', async (_, isOtherTab) => {
  sample.next({ path: '/auth/new_user_confirm' }, { lose: true })
  const { page, send, type } = open(sample.links.invitation)
  await type('Tatiana Prado', 'segredo', 'segredo')
  await send()
  await vi.waitFor(() => expect(alerts()).toHaveLength(1))
  await flushPromises()
  if (isOtherTab) {
    page.unmount()
    sessionStorage.clear()
    open(sample.links.invitation)
  } else await send()
  await vi.waitFor(() => expect(places).toEqual(['/login?identifier=']))
  expect(alerts()[0]).toContain('Sua conta pode já ter sido criada')
})

test('a hand-off whose confirmation was lost leads to the sign-in page when it is sent again', async () => {
  const { page, send, type } = open(sample.links.partnerInvitation)
  await type('Rosa Lima', 'segredo', 'segredo')
  await vi.waitFor(() => expect(page.find('form .q-spinner').exists()).toBe(false))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  sample.next({ path: '/auth/login_confirm' }, { lose: true })
  await page.get('form').trigger('submit')
  const sync = page.getComponent(LoginSync)
  while (!sync.props('ssoToken')) await new Promise(setImmediate)
  await vi.advanceTimersByTimeAsync(3000)
  while (sync.props('ssoToken')) await new Promise(setImmediate)
  vi.useRealTimers()
  expect(alerts()[0]).toContain('Não foi possível confirmar o seu cadastro.')
  await send()
  await vi.waitFor(() => expect(places).toEqual(['/login?identifier=']))
})

test('an invitation waits ten seconds for its institution, and is accepted without', async () => {
  sample.next({ path: '/institutions/institution_by_subdomain' }, { delay: 1000 })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const { page, send, type } = open(sample.links.invitation)
  await flushPromises()
  expect(page.find('form .q-spinner').exists()).toBe(true)
  await vi.advanceTimersByTimeAsync(10_000)
  vi.useRealTimers()
  await type('Tatiana Prado', 'segredo', 'segredo')
  await send()
  await vi.waitFor(() => expect(places).toEqual(['/']))
})

test('a refused hand-off says so above the form, which can be sent again', async () => {
  const { page, send, type } = open(sample.links.partnerInvitation)
  await type('Rosa Lima', 'segredo', 'segredo')
  await send()
  const sync = page.getComponent(LoginSync)
  await vi.waitFor(() => expect(sync.props('ssoToken')).toBeTruthy())
  expect(sync.props('identifier')).toBe('convidada@parceiro.example')
  sync.vm.$emit('setLoginOk', false)
  sync.vm.$emit('setLoading', false)
  sync.vm.$emit('cleanSsoToken')
  await flushPromises()
  expect(page.text()).toContain('Não foi possível confirmar o seu cadastro')
  await send()
  await vi.waitFor(() => expect(confirmations()).toHaveLength(2))
})
