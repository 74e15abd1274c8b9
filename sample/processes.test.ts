import { afterAll, beforeEach, expect, test } from 'vitest'
import { startSample } from './server'
import { ratesOf } from './resources/ratedStages'
import { signIn } from './testClient'

const sample = await startSample({ quiet: true })

beforeEach(() => sample.reset())
afterAll(() => sample.close())

const HORIZONTE = 'institutions/1'
const idOf = (login: string) => sample.world.users.where('email', `${login}@escola.example`)[0].id
const cycleNamed = (name: string) => sample.world.cycles.where('name', name)[0]

/** Of each mentor, how many people wait for them: on their card, in their table, and in the report on them. */
async function readWaiting(cycleId: number, ...mentors: string[]) {
  const { list } = await signIn(sample, 'admin')
  const report = `${HORIZONTE}/reports/cycles/${cycleId}/growth_processes/feedbacks/mentors/users`
  const { body } = await list(`${report}?page[size]=100`)
  return Promise.all(
    mentors.map(async (login) => {
      const { get, list } = await signIn(sample, login)
      const card = (await get(`${HORIZONTE}/cycles/${cycleId}`)).body.data as unknown as {
        meta: { mentor_data: Record<string, number> }
      }
      const filters = `filter[cycle_id][eq]=${cycleId}&filter[growth_stages.step][eq]=feedbacks`
      const table = await list(`${HORIZONTE}/processes?${filters}&page[size]=100`)
      const row = body.data.find(({ id }) => id === String(idOf(login))) as unknown as {
        meta: Record<string, number>
      }
      const isWaiting = table.body.data.filter(({ attributes }) => attributes.mentoring)
      return [card.meta.mentor_data.total_feedbacks, isWaiting.length, row.meta.waiting_mentor_count]
    }),
  )
}

test('what has no mentor waits for each who could take it on', async () => {
  const { world } = sample
  const { id } = cycleNamed('Observação em rede')
  const before = await readWaiting(id, 'mentora', 'camila.rezende')
  const gained = async () =>
    (await readWaiting(id, 'mentora', 'camila.rezende')).map((counts, mentor) =>
      counts.map((count, index) => count - before[mentor][index]),
    )
  const isWaiting = ({ id }: { id: number }) =>
    world.growthStages
      .where('processId', id)
      .some(({ type, step }) => type === 'feedbacks' && step === 'rating')
  const [process] = world.growthProcesses
    .where('mentorId', idOf('mentora'))
    .filter((one) => one.cycleId === id && isWaiting(one))
  world.growthProcesses.update(process, { mentorId: null })
  expect(await gained()).toEqual([
    [0, 0, 0],
    [1, 1, 1],
  ])

  // Nobody waits for anybody in what was interrupted.
  world.growthProcesses.update(process, { status: 'interrupted' })
  expect(await gained()).toEqual([
    [-1, -1, -1],
    [0, 0, 0],
  ])
  world.growthProcesses.update(process, { status: 'initiated' })

  // Nobody takes on their own.
  world.growthProcesses.update(process, { userId: idOf('camila.rezende') })
  expect(await gained()).toEqual([
    [0, 0, 0],
    [0, 0, 0],
  ])
})

test('whoever joins or leaves a team joins or leaves its cycles, and nobody else does', async () => {
  const { world } = sample
  const { call, send } = await signIn(sample, 'admin')
  const cycle = cycleNamed('Escrita criativa')
  const [team] = world.groups.where('name', 'Turma da tarde')
  const userId = idOf('mentora')
  const processes = () => world.growthProcesses.where('cycleId', cycle.id)
  const own = () => processes().filter((process) => process.userId === userId)
  const { length } = processes()
  const people = `${HORIZONTE}/groups/${team.id}/relationships/users`
  const data = [{ id: String(userId), type: 'users' }]

  await send('POST', people, { data })
  expect(own()).toMatchObject([{ status: 'available', teamGroupId: team.id }])
  expect(processes()).toHaveLength(length + 1)
  const mail = { to: 'mentora@escola.example', link: expect.stringContaining(`/cycle/${own()[0].id}`) }
  expect(sample.mails).toContainEqual(expect.objectContaining(mail))

  await call('DELETE', `${people}?data[]=${encodeURIComponent(JSON.stringify(data[0]))}`)
  expect(own()).toMatchObject([{ status: 'interrupted' }])
  await send('POST', people, { data })
  expect(own()).toMatchObject([{ status: 'available' }])
  const leave = async () => (await call('DELETE', `${HORIZONTE}/users/destroy?users=${userId}`)).status
  expect(await leave()).toBe(422)
  await call('DELETE', `${HORIZONTE}/groups/${team.id}`)
  expect(own()).toMatchObject([{ status: 'interrupted' }])
  expect(await leave()).toBe(204)
})

test.each([
  ['initiated', 422],
  ['expired', 204],
] as const)('whose process is %s can be deleted while the cycle runs: %i', async (status, answer) => {
  const { growthProcesses } = sample.world
  const userId = idOf('telma.abrantes')
  for (const process of growthProcesses.where('userId', userId)) growthProcesses.update(process, { status })
  const { call } = await signIn(sample, 'admin')
  expect((await call('DELETE', `${HORIZONTE}/users/destroy?users=${userId}`)).status).toBe(answer)
})

test('what results are made of stays in an interrupted cycle once somebody has begun', async () => {
  const { world } = sample
  const { call, send } = await signIn(sample, 'admin')
  const { id, rubricId, levelingFormId } = cycleNamed('Escrita criativa')
  const cycle = `${HORIZONTE}/cycles/${id}`
  const [begun] = world.growthProcesses.where('cycleId', id).filter(({ status }) => status === 'initiated')
  const told = () => sample.mails.filter(({ link }) => link.endsWith(`/cycle/${begun.id}`))
  await call('PUT', cycle, { initiated: false })
  expect(told()).toHaveLength(1)
  const stage = (kind: string) => world.cycleStages.where('cycleId', id).find((one) => one.kind === kind)!.id
  const change = (kind: string, changes: object) =>
    call('PUT', cycle, { stages_attributes: [{ id: stage(kind), ...changes }] })
  const link = (relation: string, type: string, id?: number | null) =>
    send('PUT', `${cycle}/relationships/${relation}`, { data: id ? { type, id } : null })
  const [set] = world.cycleCourses.where('cycleId', id)
  const courses = `${cycle}/cycle_courses/${set.id}/relationships/courses`
  const [first] = set.courseIds
  const other = world.rubrics.all.find((rubric) => rubric.id !== rubricId)!

  const refused = [
    await change('Evidence', { active: false }),
    await change('CourseStage', { configuration: { courseByLeveling: true } }),
    await change('FinalProject', { configuration: { filesAnexed: true, texts: false } }),
    await link('rubric', 'rubrics', other.id),
    await link('leveling_form', 'leveling_forms', null),
    await call('DELETE', `${courses}?data[]=${encodeURIComponent(JSON.stringify({ id: first }))}`),
  ]
  expect(refused.map(({ body }) => body.errors[0].code)).toEqual(refused.map(() => 'begun'))
  const taken = [
    await change('Evidence', { duration: 9, configuration: { showCommentsColor: false } }),
    await link('rubric', 'rubrics', rubricId),
    await link('leveling_form', 'leveling_forms', levelingFormId),
    await send('POST', courses, { data: [{ type: 'courses', id: 1 }] }),
    await call('PUT', cycle, { initiated: true }),
  ]
  expect(taken.map(({ status }) => status < 300)).toEqual(taken.map(() => true))
  expect(told()).toHaveLength(2)
})

test('who has not begun yet gets the stages that an interrupted cycle has when it goes on', async () => {
  const { world } = sample
  const { call } = await signIn(sample, 'admin')
  const { id } = cycleNamed('Horta na escola')
  const run = (initiated: boolean) => call('PUT', `${HORIZONTE}/cycles/${id}`, { initiated })
  await run(true)
  const processes = world.growthProcesses.where('cycleId', id)
  expect(processes.length).toBeGreaterThan(0)
  await run(false)
  const added = world.cycleStages.where('cycleId', id).find(({ kind }) => kind === 'SelfReflection')!
  const stages = [{ id: added.id, active: true, duration: 3 }]
  await call('PUT', `${HORIZONTE}/cycles/${id}`, { stages_attributes: stages })
  await run(true)
  expect(world.growthProcesses.where('cycleId', id)).toEqual(processes)
  for (const process of processes)
    expect(world.growthStages.where('processId', process.id).map(({ type }) => type)).toEqual([
      'evidences',
      'selfReflections',
      'feedbacks',
    ])
})

test('in a cycle that goes on without mentors nobody waits for one', async () => {
  const { world } = sample
  const { call, send } = await signIn(sample, 'admin')
  const { id } = cycleNamed('Laboratório de ciências')
  const cycle = `${HORIZONTE}/cycles/${id}`
  const [process] = world.growthProcesses
    .where('userId', idOf('aline.cardoso'))
    .filter((one) => one.cycleId === id)
  // Without mentors there is no feedback.
  const [observation, feedback] = world.growthStages.where('processId', process.id)
  world.growthStages.remove(feedback)
  expect(observation.step).toBe('mentoring')
  await call('PUT', cycle, { initiated: false })
  await call('PUT', cycle, { mandatory_mentor: false })
  const [{ id: mentors }] = world.groups.where('name', 'Mentoria')
  await send('PUT', `${cycle}/mentor/relationships/groups`, { data: [], excluded_ids: String(mentors) })
  await call('PUT', cycle, { initiated: true })
  expect(world.growthProcesses.get(process.id).status).toBe('finished')
})

test('nobody is called to a feedback that their cycle hides from them', async () => {
  const { world } = sample
  const process = world.growthProcesses.get(8)
  const [stage] = world.growthStages.where('processId', process.id).filter(({ type }) => type === 'feedbacks')
  for (const rate of ratesOf(world, stage)) world.rates.update(rate, { value: 2 })
  const [feedback] = world.cycleStages
    .where('cycleId', process.cycleId)
    .filter(({ kind }) => kind === 'Feedback')
  world.cycleStages.update(feedback, { configuration: { hideFromMentored: true } })
  const { call } = await signIn(sample, 'mentora')
  expect((await call('PUT', `${HORIZONTE}/processes/${process.id}/finish_stage`)).status).toBe(200)
  expect(world.growthStages.get(stage.id).step).toBe('finished')
  expect(sample.mails).toEqual([])
})

test('the file with a feedback has all that the mentor wrote', async () => {
  const { world } = sample
  const [stage] = world.growthStages
    .where('type', 'feedbacks')
    .filter(({ processId }) => world.rubricAnswers.where('growthProcessId', processId).length)
  const words = Array.from({ length: 600 }, (_, index) => `palavra${index}`)
  const [comment] = world.criterionComments.where('stageId', stage.id)
  world.criterionComments.update(comment, { text: `<p>“Ana” &amp; Bia</p><p>${words.join(' ')}</p>` })
  const { call } = await signIn(sample, 'admin')
  const { body } = await call('POST', `${HORIZONTE}/feedbacks/${stage.number}/result_pdf`)
  const { attributes } = body.data as unknown as { attributes: { file_name: string } }
  const bytes = await (await fetch(attributes.file_name)).arrayBuffer()
  const file = Buffer.from(bytes).toString('latin1')
  const lines = [...file.matchAll(/\((.+)\) Tj/g)].map(([, line]) => line.trim())
  const text = lines.join(' ')
  expect(text.includes(`\x93Ana\x94 & Bia ${words.join(' ')}`)).toBe(true)
  expect(text).toContain('Momento observado: Desenvolvimento')
  expect(Math.max(...lines.map(({ length }) => length))).toBeLessThan(100)
})
