import { beforeEach, expect, test } from 'vitest'
import { stageOf, type StageConfiguration } from '@/domain/cycles'
import {
  draftAttributes,
  openForm,
  setOption,
  setOrientation,
  switchStage,
  writeForm,
  type CycleForm,
} from '@/domain/cycleWizard'
import { rootStore } from '@/store'
import { sample, sendFile, signIn } from '../../../testing/setup'

const { commit, dispatch, getters } = rootStore
const held = () => getters.getCycle
const listed = (name: string) => getters.getCycles.find((cycle) => cycle.name === name)!
const record = (name: string) => getters['cycles/all'].find(({ attributes }) => attributes.name === name)
const load = (cycleId: string | number) =>
  dispatch('requestCycle', { cycleId, params: { include: 'stages,cycles_groups' } })

async function open(name: string) {
  commit('cleanCycleState')
  await load(listed(name).id)
}

/** A new cycle as step 1 begins it, with a name and no stage but the given one. */
function draft(name: string, change: (form: CycleForm) => CycleForm = (form) => form) {
  const form = openForm(held(), getters.getCurrentInstitution.stages)
  const stages = form.stages.reduce(
    (all, { kind }) => (kind === 'Feedback' ? all : switchStage(all, kind, false)),
    form.stages,
  )
  return writeForm(change({ ...form, name, stages }))
}

const saveGroups = (cycleId: string | number, groupIds: number[], excludedIds: number[] = []) =>
  dispatch('addGroupsToCycle', { cycleId, userRoleInCycle: 'mentored', groupIds, excludedIds })

const idOf = (group: string) => sample.world.groups.where('name', group)[0].id

beforeEach(async () => {
  await signIn('editora')
  commit('cleanCycleState')
  await dispatch('requestCycles')
})

test('one request fills both lists, each in its order', () => {
  expect(sample.requests.filter(({ path }) => path.endsWith('/cycles'))).toHaveLength(1)
  expect(getters.getCycles.map(({ id }) => id)).toEqual(
    Array.from({ length: 11 }, (_, index) => String(11 - index)),
  )
  expect(getters['cycles/all'].map(({ id }) => id)).toEqual(getters.getCycles.map(({ id }) => id).reverse())
  expect(listed('Escrita criativa')).toMatchObject({
    initiated: true,
    totalStages: 7,
    teamGroupCount: 5,
    rubric: { name: 'Clima e participação' },
    meta: { groupsCount: { mentored: 3, mentor: 1, manager: 1 } },
  })
  expect(listed('Clube de leitura')).toMatchObject({ teamGroupCount: 0, rubric: null })
  expect(listed('Inclusão na prática').meta).toMatchObject({ initiated: 0, finished: 13, totalCount: 13 })
})

test('a cycle is made, described, started, shared, interrupted and deleted, and the lists follow', async () => {
  // Longer than the name of a person may be
  const name = `Roda de conversa ${'sobre leitura '.repeat(9)}`.trim()
  const { data } = await dispatch('addCycle', draft(name))
  const { id } = data.data
  expect(held()).toMatchObject({ id: Number(id), rubricId: null, levelingFormId: null })
  expect(held().stages.map(({ kind, number, active }) => `${number} ${kind} ${active}`)).toEqual([
    '1 Leveling false',
    '2 CourseStage false',
    '3 Evidence false',
    '4 SelfReflection false',
    '5 Feedback true',
    '6 FinalEvaluation false',
    '7 FinalProject false',
  ])
  expect(getters.getCycles[0]).toMatchObject({ id, name, teamGroupCount: 0 })
  expect(record(name)?.id).toBe(id)

  const start = () => dispatch('updateCycle', { cycleId: id, data: { initiated: true } })
  const form = openForm(held())
  form.stages[4].duration = '7'
  const changes = draftAttributes(
    writeForm({
      ...form,
      name: 'Roda',
      stages: setOption(form.stages, 'Evidence', 'showCommentsColor', true),
    }),
  )
  await dispatch('updateCycle', { cycleId: id, data: changes })
  await dispatch('addRubricToCycle', { cycleId: id, rubricId: '2' })
  expect(held().rubricId).toBe('2')
  await expect(start()).rejects.toMatchObject({ status: 422 })
  await saveGroups(id, [idOf('Turma da tarde')])
  await load(id)
  expect(held().stages[2].configuration).toEqual({ kind: 'video', showCommentsColor: true })
  expect([listed('Roda').teamGroupCount, held().meta?.groupsCount?.mentored]).toEqual([1, 1])

  await start()
  await dispatch('updateCycle', { cycleId: id, data: { public: true } })
  expect(held()).toMatchObject({ initiated: true, public: true, publicToken: expect.stringContaining('.') })
  expect(listed('Roda')).toMatchObject({ initiated: true, public: true })
  expect(record('Roda')?.attributes.initiated).toBe(true)
  expect(await dispatch('deleteCycle', id)).toMatchObject({ ok: false, status: 422 })
  expect(listed('Roda')).toBeDefined()

  await dispatch('updateCycle', { cycleId: id, data: { initiated: false, public: false } })
  expect(await dispatch('deleteCycle', id)).toMatchObject({ ok: true })
  expect([listed('Roda'), record('Roda')]).toEqual([undefined, undefined])
})

test('a save of step 1 keeps what step 2 has described', async () => {
  await open('Clube de leitura')
  const cycleId = held().id!
  const project = () => stageOf(held().stages, 'FinalProject')!
  const { id, configuration } = project()
  const fileName = await sendFile('gabarito.pdf')
  const key = {
    gestorOrientationText: '<p>Observe</p>',
    fileName,
    s3Url: `${sample.url}/${fileName}`,
  }
  const described = setOrientation(configuration, 'gestorOrientation', key)
  const describe = (configuration: StageConfiguration) =>
    dispatch('updateCycle', { cycleId, data: { stages_attributes: [{ id, configuration }] } })
  const foreign = { ...key, s3Url: `https://foreign.example/${fileName}` }
  await expect(describe({ gestorOrientation: foreign })).rejects.toMatchObject({ status: 422 })
  const renamed = { gestor_orientation: foreign } as StageConfiguration
  await expect(describe(renamed)).rejects.toMatchObject({ status: 400 })
  await describe(described)
  await load(cycleId)

  const form = openForm(held())
  const stages = switchStage(form.stages, 'Feedback', true)
  await dispatch('updateCycle', { cycleId, data: draftAttributes(writeForm({ ...form, stages })) })
  await load(cycleId)
  expect(project().configuration).toEqual(described)
  expect(stageOf(held().stages, 'Feedback')!.active).toBe(true)
})

test('answers to a window that was closed fill no other one, but the lists', async () => {
  sample.next({ method: 'POST', path: /cycles$/ }, { delay: 50 })
  const added = dispatch('addCycle', draft('Primeiro'))
  commit('cleanCycleState')
  await added
  expect(held()).toMatchObject({ id: null, stages: [] })
  expect(getters.getCycles.filter(({ name }) => name === 'Primeiro')).toHaveLength(1)

  const { id } = listed('Primeiro')
  await load(id)
  for (const late of [
    () => load(id),
    () => dispatch('updateCycle', { cycleId: id, data: { name: 'Segundo' } }),
    () => dispatch('addRubricToCycle', { cycleId: id, rubricId: '2' }),
  ]) {
    sample.next({ path: /cycles\/\d+/ }, { delay: 50 })
    const answer = late()
    commit('cleanCycleState')
    await answer
    expect(held()).toMatchObject({ id: null, rubricId: null, stages: [] })
  }
  expect(listed('Segundo').id).toBe(id)
})

test('a list that was asked for before a cycle was made shows it nevertheless', async () => {
  let answer = () => {}
  sample.next(
    { method: 'GET', path: /cycles$/ },
    { until: new Promise<void>((resolve) => (answer = resolve)) },
  )
  const reading = dispatch('requestCycles')
  await expect.poll(() => sample.requests.filter(({ path }) => path.endsWith('/cycles')).length).toBe(2)
  await dispatch('addCycle', draft('Novo'))
  answer()
  await reading
  expect(getters.getCycles.map(({ name }) => name).filter((name) => name === 'Novo')).toEqual(['Novo'])
  expect(record('Novo')).toBeDefined()
})

test('a cycle that was asked for before a change is asked for again', async () => {
  await open('Horta na escola')
  const { id } = listed('Horta na escola')
  const asked = sample.requests.length
  let answer = () => {}
  const until = new Promise<void>((resolve) => (answer = resolve))
  sample.next({ method: 'GET', path: /cycles\/\d+$/ }, { until })
  const reading = load(id)
  await expect.poll(() => sample.requests.length).toBe(asked + 1)
  await dispatch('updateCycle', { cycleId: id, data: { initiated: true } })
  answer()
  await reading
  expect([held().initiated, listed('Horta na escola').initiated]).toEqual([true, true])
})

test('a running cycle takes new groups, which count for all below them, and nothing else', async () => {
  await open('Laboratório de ciências')
  const id = held().id!
  const count = async () => {
    await load(id)
    return held().meta?.groupsCount?.mentored
  }
  await saveGroups(id, [idOf('Turma da manhã')], [idOf('Turma da tarde'), idOf('Turma de apoio')])
  expect(await count()).toBe(2)
  await saveGroups(id, [idOf('Alfabetização')])
  expect(await count()).toBe(4)
  await saveGroups(id, [], [idOf('Ensino Fundamental')])
  expect(await count()).toBe(0)

  const before = JSON.stringify([held(), getters.getCycles])
  const refused = [
    dispatch('updateCycle', { cycleId: id, data: { name: 'Outro' } }),
    dispatch('addRubricToCycle', { cycleId: id, rubricId: null }),
    dispatch('addLevelingFormToCycle', { cycleId: id, levelingFormId: 1 }),
  ]
  await Promise.all(refused.map((request) => expect(request).rejects.toMatchObject({ status: 422 })))
  expect(JSON.stringify([held(), getters.getCycles])).toBe(before)
})

test('a start or an interruption whose answer was lost counts if it has come through', async () => {
  const { id } = listed('Horta na escola')
  const set = (initiated: boolean) => dispatch('updateCycle', { cycleId: id, data: { initiated } })
  const put = { method: 'PUT', path: /cycles\/\d+$/ }
  sample.next(put, { drop: true })
  await expect(set(true)).rejects.toMatchObject({ ok: false })
  for (const initiated of [true, false]) {
    sample.next(put, { lose: true })
    expect(await set(initiated)).toMatchObject({ ok: true })
    expect(listed('Horta na escola').initiated).toBe(initiated)
  }
})

test('once a cycle with processes was deleted, those of the next one are its own', async () => {
  const { id } = listed('Observação em rede')
  await dispatch('updateCycle', { cycleId: id, data: { initiated: false } })
  expect(listed('Observação em rede').meta).toMatchObject({ initiated: 0, totalCount: 62 })
  expect(await dispatch('deleteCycle', id)).toMatchObject({ ok: true })
  const { id: nextId } = listed('Horta na escola')
  await dispatch('updateCycle', { cycleId: nextId, data: { initiated: true } })
  expect(listed('Horta na escola').meta).toMatchObject({ available: 1, totalCount: 1 })

  const numbers = sample.world.growthStages.where('type', 'feedbacks').map(({ number }) => number)
  expect(new Set(numbers).size).toBe(numbers.length)
})

test('an institution has its own cycles, stages and permissions', async () => {
  await signIn('diretora')
  await dispatch('requestCycles')
  expect(getters.getCycles).toEqual([])
  const { data } = await dispatch('addCycle', draft('Primeiro'))
  expect(held().stages).toHaveLength(6)
  const cycleId = data.data.id
  const share = dispatch('updateCycle', { cycleId, data: { public: true } })
  await expect(share).rejects.toMatchObject({ status: 403 })
  const twice = { stages_attributes: [{ kind: 'Feedback' as const, number: 7 }] }
  await expect(dispatch('updateCycle', { cycleId, data: twice })).rejects.toMatchObject({ status: 422 })
})
