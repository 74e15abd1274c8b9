import { beforeEach, expect, test } from 'vitest'
import type { CycleRole } from '@/domain/cycles'
import { rootStore } from '@/store'
import { advance } from '../../../sample/resources/processes'
import { sample, signIn } from '../../../testing/setup'

const { commit, dispatch, getters } = rootStore
const steps = () => getters.getGrowthStages.map(({ type, attributes }) => `${type} ${attributes.step}`)

beforeEach(() => commit('resetGrowthProcess'))

test.each<[string, number, CycleRole | null]>([
  ['professor', 5, null],
  ['aline.cardoso', 5, 'mentored'],
  ['mentora', 5, 'mentor'],
  ['gestora', 10, 'manager'],
  ['admin', 5, null],
])('%s finds in process %i what is open to them', async (login, id, role) => {
  await signIn(login)
  const mayOpen = login !== 'professor'
  const asked = dispatch('requestGrowthProcess', id)
  if (!mayOpen) return expect(asked).rejects.toMatchObject({ status: 403 })
  await asked
  expect(getters.getGrowthProcess.meta.userRole).toBe(role)
})

test('an open process has its stages in their order, its participant, its cycle and its form', async () => {
  await signIn('professor')
  await dispatch('requestGrowthProcess', 1)
  const process = getters.getGrowthProcess
  expect(steps()).toEqual([
    'levelings finished',
    'evidences finished',
    'selfReflections finished',
    'feedbacks finished',
    'finalEvaluations current',
  ])
  expect(process).toMatchObject({
    attributes: { name: 'Alfabetização em rede', status: 'initiated' },
    meta: { userRole: 'mentored', currentStage: 'final_evaluations', percentualProgress: 80 },
    mentored: { attributes: { name: 'Rafael Tavares' } },
    rubricId: String(sample.world.rubrics.where('name', 'Gestão da aula')[0].id),
  })
  expect(process.stages).toBe(getters.getGrowthStages)
  expect(getters.getCycleStages).toHaveLength(5)
})

test('an answer for a process that was left opens nothing', async () => {
  await signIn('professor')
  const late = dispatch('requestGrowthProcess', 1)
  commit('resetGrowthProcess')
  await late
  expect(getters.getGrowthProcess.id).toBeUndefined()
  expect(getters.getGrowthStages).toEqual([])
})

test('whoever begins a process gets its first stage; the list follows', async () => {
  const { id: cycleId } = sample.world.cycles.where('name', 'Laboratório de ciências')[0]
  await signIn('editora')
  await dispatch('updateCycle', { cycleId, data: { initiated: false, public: false } })
  await dispatch('updateCycle', { cycleId, data: { initiated: true } })

  await signIn('adriana.lopes')
  await dispatch('requestGrowthProcesses', { include: 'cycle' })
  const [{ id, attributes }] = getters.getGrowthProcesses.filter(({ cycle }) => Number(cycle!.id) === cycleId)
  expect(attributes.status).toBe('available')
  await dispatch('requestStartGrowthProcess', id!)
  expect(steps()).toEqual(['evidences collecting', 'feedbacks locked'])
  expect(getters.getGrowthProcesses.find((process) => process.id === id)).toBe(getters.getGrowthProcess)
})

test('a list names people to those who have a part in it', async () => {
  const names = () =>
    getters.getGrowthProcesses
      .filter(({ id }) => Number(id) < 6)
      .map(({ mentored, mentor }) => [mentored?.attributes.name, mentor?.attributes.name])
  const withPeople = { include: 'mentored,mentor' }
  await signIn('professor')
  await dispatch('requestGrowthProcesses', withPeople)
  expect(names()).toEqual([
    ['Rafael Tavares', 'Cecília Nogueira'],
    ['Rafael Tavares', undefined],
    ['Rafael Tavares', 'Cecília Nogueira'],
    ['Rafael Tavares', 'Cecília Nogueira'],
  ])
  expect(getters.getTotalGrowthProcess).toBe(getters.getGrowthProcesses.length)
  await signIn('mentora')
  await dispatch('requestGrowthProcesses', withPeople)
  expect(names()[0]).toEqual(['Rafael Tavares', 'Cecília Nogueira'])
})

test('a process gets one mentor, of its cycle', async () => {
  await signIn('mentora')
  await dispatch('requestGrowthProcess', 2)
  expect(getters.getGrowthProcess).toMatchObject({
    meta: { userRole: null },
    cycle: { meta: { userRole: 'mentor' } },
  })
  const { id: processId, cycle } = getters.getGrowthProcess
  await dispatch('associateMentor', { cycleId: cycle!.id!, processId: processId! })
  expect(getters.getGrowthProcess.meta.userRole).toBe('mentor')
  await expect(
    dispatch('associateMentor', { cycleId: cycle!.id!, processId: processId! }),
  ).rejects.toMatchObject({ status: 422 })

  const [{ id: own, cycleId }] = sample.world.growthProcesses.where('id', 121)
  await signIn('camila.rezende')
  await expect(dispatch('associateMentor', { cycleId, processId: own })).rejects.toMatchObject({
    status: 403,
  })
})

test('a stage that was ended on another device is not followed by the end of the next one', async () => {
  await signIn('professor')
  await dispatch('requestGrowthProcess', 2)
  const [stage] = getters.getGrowthStages
  advance(sample.world, sample.world.growthProcesses.get(2))
  await dispatch('endStage', { processId: 2, stage })
  expect(steps().slice(0, 2)).toEqual(['levelings finished', 'evidences collecting'])
  expect(sample.requests.some(({ path }) => path.includes('finish_stage'))).toBe(false)
})

test('what others do with the open process arrives, unless another one was opened meanwhile', async () => {
  await signIn('professor')
  await dispatch('requestGrowthProcess', 2)
  advance(sample.world, sample.world.growthProcesses.get(2))
  await dispatch('refreshGrowthProcess')
  expect(steps()[0]).toBe('levelings finished')

  let answer = () => {}
  const until = new Promise<void>((resolve) => (answer = resolve))
  sample.next({ path: /processes\/2/ }, { until })
  const late = dispatch('refreshGrowthProcess')
  await dispatch('requestGrowthProcess', 1)
  answer()
  await late
  expect(getters.getGrowthProcess.id).toBe('1')
})
