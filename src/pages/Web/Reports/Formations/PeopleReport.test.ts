import { shallowMount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../../testing/setup'
import PeopleReport from './PeopleReport.vue'

test.each([
  ['Docência compartilhada', ['courses', 'evidences', 'feedbacks']],
  ['Observação em rede', ['feedbacks']],
])('the report on %s begins with the first of its stages that have mentors', async (name, stages) => {
  await signIn('admin')
  const [{ id }] = sample.world.cycles.where('name', name)
  await rootStore.dispatch('reports/cycles/fetchCycleReport', { cycleId: id })
  const { vm } = shallowMount(PeopleReport, {
    props: { role: 'mentor' },
    global: { mocks: { $route: { params: { id } } } },
  })
  expect(vm.stages).toEqual(stages)
  expect(vm.stage).toBe(stages[0])
})
