import { mount, type VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { requestsRunning } from '@/services/http'
import { rootStore } from '@/store'
import { sample } from '../../../../testing/setup'
import LoginSync from './index.vue'

const { dispatch, getters } = rootStore
let page: VueWrapper<InstanceType<typeof LoginSync>>

async function handOver(login: string, question?: number) {
  const [user] = sample.world.users.where('login', login)
  if (question) sample.world.users.update(user, { handOff: { answer: 'confirmed', question } })
  const payload = { identifier: login, password: 'aprender123' }
  const { data } = await dispatch('loginUser', { payload, recaptchaToken: '' })
  page = mount(LoginSync, {
    props: { ssoToken: data.sso_token, product: 'morvish' },
  })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  void page.vm.checkLoginConfirmation()
}

async function wait(seconds: number) {
  for (let passed = 0; passed < seconds; passed++) {
    await vi.advanceTimersByTimeAsync(1000)
    do await new Promise(setImmediate)
    while (requestsRunning.value)
  }
}

const questions = () => sample.requests.filter(({ path }) => path === '/auth/login_confirm').length

beforeEach(() => dispatch('logoutUser'))
afterEach(() => {
  page.unmount()
  vi.useRealTimers()
})

test('asks every three seconds, and the last of twenty questions can still open the session', async () => {
  await handOver('sincronizada', 20)
  await wait(57)
  expect(questions()).toBe(19)
  expect(page.emitted()).toEqual({})
  await wait(10)
  expect(questions()).toBe(20)
  expect(getters.getUser.email).toBe('sincronizada@parceiro.example')
  expect(page.emitted()).toEqual({ setLoading: [[false]], cleanSsoToken: [[]] })
})

test('gives up after twenty questions', async () => {
  await handOver('sincronizada', 30)
  await wait(70)
  expect(questions()).toBe(20)
  expect(page.emitted()).toEqual({ setLoginOk: [[false]], setLoading: [[false]], cleanSsoToken: [[]] })
})

test('hands over a user who has no address yet', async () => {
  await handOver('sememail')
  await wait(3)
  expect(page.emitted('askForEmail')).toMatchObject([[{ user: { email: null } }]])
  expect(getters.isLoggedIn).toBe(false)
})

test('offers the update that the institution asks for', async () => {
  await handOver('desatualizada')
  await wait(3)
  expect(page.emitted('setLoginOk')).toEqual([[true]])
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  getters.getDialogInfo.action1.callback?.()
  expect(open).toHaveBeenCalledWith('https://parceiro.example/cadastro', '_blank', expect.anything())
})

test.each([
  [{ drop: true }, { problem: 'NETWORK_ERROR' }],
  [{ status: 429 }, { status: 429 }],
])('takes the answer %j for no refusal', async (answer, failure) => {
  await handOver('sincronizada')
  sample.next({ path: '/auth/login_confirm' }, answer)
  await wait(3)
  expect(page.emitted()).toEqual({
    outage: [[expect.objectContaining(failure)]],
    setLoading: [[false]],
    cleanSsoToken: [[]],
  })
})

test('asks for one wait at a time, and no longer once the page is left', async () => {
  await handOver('sincronizada', 20)
  await wait(2)
  void page.vm.checkLoginConfirmation()
  await wait(4)
  expect(questions()).toBe(1)
  page.unmount()
  await wait(10)
  expect(questions()).toBe(1)
})
