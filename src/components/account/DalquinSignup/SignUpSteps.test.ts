import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import type { Answers } from '@/domain/signUpForm'
import { rootStore } from '@/store'
import { navigateWith } from '@/store/navigation'
import { sample, signIn } from '../../../../testing/setup'
import SignUpSteps from './SignUpSteps.vue'

const { getters, commit, dispatch } = rootStore
const places: string[] = []
navigateWith({ go: (place) => void places.push(place), goToSignIn() {}, reload() {} })

const told = () => getters.getDialogInfo.content

beforeEach(async () => {
  await dispatch('logoutUser')
  await dispatch('cleanAlerts')
  commit('setDialogInfo', { show: false })
  places.length = 0
})

const taken = 'Esse e-mail já está cadastrado.'
const signInPage = '/login?identifier=ivo%40escola.example&redirect=%2Fuser%2Fprofile'

test.each([
  ['a first try', undefined, [taken, []]],
  ['a try that the server took for one too many', { status: 429 }, [taken, []]],
  ['a try without an answer', { drop: true }, [undefined, [signInPage]]],
  ['a try at which the server failed', { status: 500 }, [undefined, [signInPage]]],
])('an address that is taken, after %s', async (_, former, outcome) => {
  const [{ id, formId }] = sample.world.formFields.where('modelAttribute', 'email')
  sample.world.formFields.all
    .filter((field) => field.formId === formId && field.id !== id)
    .forEach((field) => sample.world.formFields.remove(field))
  sample.world.formFields.update({ id }, { modelAttribute: 'contact' })
  await dispatch('wearInstitution', 'dalquin')
  await dispatch('form/fetch', 'rede-saber')
  commit('setSignUpStep', 'signup')
  commit('setRoute', { path: '/login', fullPath: '', params: {}, query: { redirect: '/user/profile' } })

  const steps = mount(SignUpSteps, {
    props: {
      user: { contact: 'ivo@escola.example' } as Answers,
      loading: false,
      'onUpdate:loading': (loading: boolean) => void steps.setProps({ loading }),
      'onUpdate:unanswered': (unanswered: string) => void steps.setProps({ unanswered }),
    },
  })
  const send = async (answer: object) => {
    sample.next({ method: 'POST', path: /forms/ }, answer)
    await steps.get('form').trigger('submit')
    await vi.waitFor(() => expect(steps.props('loading')).toBe(false))
  }
  await vi.waitFor(() => expect(steps.find('form').exists()).toBe(true))
  if (former) await send(former)
  commit('setDialogInfo', { show: false })
  await send({ status: 422, body: { errors: [{ code: 'taken' }] } })
  expect([told(), places]).toEqual(outcome)
})

test('nobody who has left hears of the mail that was asked for', async () => {
  await signIn('expirada')
  commit('setSignUpStep', 'confirmation')
  const steps = mount(SignUpSteps, { props: { user: {} } })
  sample.next({ path: /resend/ }, { delay: 100 })
  const buttons = steps.findAll('button')
  await buttons.find((button) => button.text().includes('reenviar'))!.trigger('click')
  await dispatch('logoutUser')
  await vi.waitFor(() => expect(steps.vm.sendingCode).toBe(false))
  expect(told()).toBeUndefined()
})
