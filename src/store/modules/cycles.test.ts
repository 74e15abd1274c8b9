import { expect, test } from 'vitest'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'

const { commit, dispatch, getters } = rootStore

test('people see the cycles in which they have a part, and what it is', async () => {
  await signIn('gestora')
  await dispatch('cycles/list', { 'filter[initiated][eq]': true })
  const shown = () => getters['cycles/all'].map(({ attributes, meta }) => [attributes.name, meta?.userRole])
  expect(shown()).toEqual([
    ['Acolhida dos novos professores', 'mentored'],
    ['Escrita criativa', 'manager'],
    ['Planejamento do semestre', 'manager'],
    ['Docência compartilhada', 'manager'],
  ])
  await signIn('mentora')
  await dispatch('cycles/list')
  expect(shown()).toHaveLength(8)
  expect(shown()).toContainEqual(['Horta na escola', 'mentor'])
  commit('cycles/clearCycles')
  expect(shown()).toEqual([])
})

test('cycles tell how far one is oneself, and to mentors how far all are', async () => {
  const read = async (login: string) => {
    await signIn(login)
    await dispatch('cycles/list')
    const { attributes, meta } = getters['cycles/all'].find(({ id }) => id === '1')!
    return [attributes.status, attributes.scheduledTo, meta?.percentualProgress]
  }
  expect(await read('professor')).toEqual(['initiated', null, 80])
  expect(await read('mentora')).toEqual([undefined, undefined, 25])
})

test('the teachers of a list are those of the current institution', async () => {
  await signIn('admin')
  const role = (id: string, name: string, institution: string, user: string) => ({
    id,
    type: 'roles',
    attributes: { name },
    relationships: {
      institution: { data: { id: institution, type: 'institutions' } },
      user: { data: { id: user, type: 'users' } },
    },
  })
  const user = (id: string) => ({ id, type: 'users', attributes: {} })
  const included = [user('7'), user('8'), user('9')]
  const roles = [role('1', 'viewer', '1', '8'), role('2', 'viewer', '2', '7'), role('3', 'admin', '1', '9')]
  sample.next({ path: /cycles$/ }, { body: { data: [], included } })
  await dispatch('cycles/list')
  expect(getters['cycles/teachers']).toEqual([])
  sample.next({ path: /cycles$/ }, { body: { data: [], included: [...included, ...roles] } })
  await dispatch('cycles/list')
  expect(getters['cycles/teachers'].map(({ id }) => id)).toEqual(['8'])
})

test('a single cycle brings its stages, and a process in it begins', async () => {
  await signIn('mentora')
  expect(getters['cycles/getCycle']).toBeNull()
  await dispatch('cycles/fetch', { cycleId: 4, params: { include: 'stages' } })
  const cycle = getters['cycles/getCycle']!
  expect(cycle).toMatchObject({ id: 4, name: 'Escrita criativa', $rubric: { id: expect.any(Number) } })
  expect(cycle.$stages!.at(-1)).toMatchObject({
    kind: 'FinalProject',
    configuration: { gestorOrientation: { s3Url: expect.stringContaining('lesson-plan.pdf') } },
  })

  const path = /cycles\/4\/processes$/
  sample.next({ method: 'POST', path }, { body: { data: { id: '77', type: 'growth_processes' } } })
  const { data } = await dispatch('cycles/processes/create', { cycle, params: { team_group_id: 5 } })
  expect(data.data.id).toBe('77')
  expect(sample.requests.at(-1)!.body).toEqual({ data: { attributes: { team_group_id: 5 } } })
})

test('one more process begins once, though the first answer was lost, and none that was there in its place', async () => {
  await signIn('professor')
  const { cycles, growthProcesses } = sample.world
  const [cycle] = cycles.where('name', 'Alfabetização em rede')
  const own = () => growthProcesses.where('userId', getters.getUser.id!).map(({ id }) => id)
  const create = () => dispatch('cycles/processes/create', { cycle, params: {} })
  for (const isDone of [false, true]) {
    const before = own()
    sample.next({ method: 'POST', path: /processes$/ }, isDone ? { lose: true } : { drop: true })
    await expect(create()).rejects.toBeDefined()
    const { data } = await create()
    expect(own()).toEqual([...before, Number(data.data.id)])
  }
})

test('jobs belong to no institution', async () => {
  await signIn('mentora')
  const job = { id: '3', type: 'jobs', attributes: { status: 'complete' } }
  sample.next({ path: '/jobs/3' }, { body: { data: job } })
  await dispatch('serverJobs/fetch', 3)
  expect(getters['serverJobs/get']).toEqual(job)
})
