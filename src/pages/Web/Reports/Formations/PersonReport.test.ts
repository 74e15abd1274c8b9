import { shallowMount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../../testing/setup'
import PersonReport from './PersonReport.vue'

test('nobody else stands in the title while the first answer was overtaken', async () => {
  await signIn('admin')
  const { cycles, users } = sample.world
  const [{ id }] = cycles.where('name', 'Docência compartilhada')
  const idOf = (login: string) => users.where('email', `${login}@escola.example`)[0].id
  const former = { cycleId: id, stage: 'feedbacks' as const, mentorId: idOf('simone.teixeira') }
  await rootStore.dispatch('reports/mentors/fetchMentorDetails', former)

  const $route = { params: { id, mentorId: idOf('eduardo.nakamura'), step: 'feedbacks' } }
  const $router = { currentRoute: { value: { path: '' } } }
  const { vm } = shallowMount(PersonReport, {
    props: { role: 'mentor' },
    global: { mocks: { $route, $router } },
  })
  for (const delay of [50, 400]) sample.next({ path: /details$/ }, { delay })
  const first = vm.loadParticipants({})
  const second = vm.loadParticipants({ sort: '-_user_name' })
  await first
  expect(vm.title).toBe('Detalhamento')
  await second
  expect(vm.title).toBe('Detalhamento de Eduardo Nakamura')
})
