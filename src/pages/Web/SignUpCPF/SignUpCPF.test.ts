import { mount, RouterLinkStub } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { rootStore } from '@/store'
import { sample } from '../../../../testing/setup'
import SignUpCPF from './SignUpCPF.vue'

const { getters, commit, dispatch } = rootStore

function open(t?: string) {
  commit('setRoute', { path: '/invite-cycle', fullPath: '', params: {}, query: { t } })
  const page = mount(SignUpCPF, { global: { stubs: { RouterLink: RouterLinkStub } } })
  return { page, shows: (text: string) => vi.waitFor(() => expect(page.text()).toContain(text)) }
}

const publicToken = () => sample.links.publicCycle.split('?t=')[1]
const alerts = () => getters.getAlerts.map(({ html }) => html)

beforeEach(() => dispatch('cleanAlerts'))

test.each([
  [undefined, 'Token de acesso não encontrado'],
  ['abc', 'Erro ao validar token de acesso'],
])('the token %s opens no form', async (token, alert) => {
  const { page, shows } = open(token)
  await shows('não é mais público')
  expect([alerts(), page.find('form').exists()]).toEqual([[alert], false])
})

test('an outage closes no cycle, and its groups can be asked for again', async () => {
  sample.next({ path: /cycles\/\d+$/ }, { drop: true })
  sample.next({ path: /team_groups$/ }, { status: 503 })
  const { page, shows } = open(publicToken())
  await shows('Verifique sua conexão com a internet.')
  expect(page.text()).not.toContain('não é mais público')
  await page.get('form').trigger('submit')
  await shows('Não foi possível carregar os grupos. O servidor não conseguiu responder.')
  await page.get('[role=alert] button').trigger('click')
  await vi.waitFor(() => expect(page.text()).not.toContain('Não foi possível carregar os grupos.'))
})

test('what was typed waits for whoever comes back, without the password, until somebody signs in or out', async () => {
  const type = async () => {
    const { page, shows } = open(publicToken())
    await shows('Vamos começar')
    return page
  }
  const first = await type()
  await first.get('input').setValue('Ana Souza')
  await first.get('[name=password]').setValue('segredo1')
  first.unmount()
  const second = await type()
  expect(second.findAll('input').map(({ element }) => element.value)).toEqual(['Ana Souza', '', '', '', ''])
  second.unmount()

  const payload = { identifier: 'professor@escola.example', password: 'aprender123' }
  await dispatch('loginUser', { payload, recaptchaToken: '' })
  const third = await type()
  expect(third.get('input').element.value).toBe('')
  await third.get('input').setValue('Rafael Tavares')
  // The server may end a session on any page.
  await dispatch('endSession')
  await vi.waitFor(() => expect(third.get('input').element.value).toBe(''))
})

test('the link to the sign-in page hands on a CPF only where that signs people in', async () => {
  const { page, shows } = open(publicToken())
  await shows('Vamos começar')
  const link = page.getComponent(RouterLinkStub)
  expect(link.props('to')).not.toContain('identifier')
  await page.get('[name=cpf]').setValue('52998224725')
  expect(link.props('to')).toMatch(/&identifier=$/)
  await dispatch('setCurrentInstitution', { customFeatures: { customLogin: ['login', 'cpf'] } })
  expect(link.props('to')).toMatch(/&identifier=52998224725$/)
})
