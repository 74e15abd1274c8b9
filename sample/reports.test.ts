import { afterAll, beforeEach, expect, test } from 'vitest'
import { addCourse, guidance, pickOne, writeText } from './resources/describedCourses'
import { routes } from './router'
import { startSample } from './server'
import { signIn } from './testClient'

const sample = await startSample({ quiet: true })

beforeEach(() => sample.reset())
afterAll(() => sample.close())

const own = 'institutions/1/'
const reports = [
  'general/users',
  'general/courses',
  'general/processes',
  'users',
  'users_stats',
  'channels',
  'channels/stats',
  'courses',
  'course_cards/stats',
].map((name) => `${own}reports/${name}`)
const statistics = ['processes', 'criteria'].map((name) => `${own}statistics/${name}`)
const everywhere = ['institutions', 'statistics/users', 'statistics/processes']

async function read(login: string, path: string) {
  const { status, body } = await (await signIn(sample, login)).list(path)
  return { status, ...body }
}
const metaOf = async <Meta = Record<string, number>>(path: string, login = 'admin') =>
  (await read(login, path)).meta as Meta

test.each([
  ['admin', 200, 403],
  ['editora', 200, 403],
  ['gestora', 200, 403],
  ['super', 403, 200],
  ['mentora', 403, 403],
  ['professor', 403, 403],
])(
  '%s asks for the reports of the school: %i, for those of all institutions: %i',
  async (login, here, all) => {
    const { get } = await signIn(sample, login)
    const ask = async (path: string) => ({ path, status: (await get(path)).status })
    for (const path of [...reports, ...statistics]) expect(await ask(path)).toEqual({ path, status: here })
    for (const path of everywhere) expect(await ask(path)).toEqual({ path, status: all })
  },
)

test('the teachers of an institution are open to whoever looks after all, and nothing else there is', async () => {
  const { get, list } = await signIn(sample, 'super')
  const { body } = await list('institutions/5/users?filter[name][ne]=unconfirmed')
  const roles = body.included!.map(({ attributes }) => attributes.name)
  expect(roles.sort()).toEqual(['mentor', 'mentor', 'professor', 'professor', 'professor', 'professor'])
  expect((await get('institutions/5/cycles')).status).toBe(403)
  const { get: getAsAdmin } = await signIn(sample, 'admin')
  expect((await getAsAdmin('institutions/5/users')).status).toBe(403)
})

const group = (name: string) => sample.world.groups.where('name', name)[0].id
const before = (days: number) => new Date(Date.now() - days * 24 * 60 * 60 * 1000).toISOString()

test('tiles and table count the same people, whatever they are narrowed to', async () => {
  const periods = ['', `filter[created_at][ge]=${before(500)}&filter[created_at][le]=${before(100)}`]
  const groups = [
    '',
    `filter[groups.id][in]=${group('Alfabetização')}`,
    `filter[groups.id][in]=${group('Alfabetização')}&filter[groups.id][nin]=${group('Turma da manhã')}`,
  ]
  const totals = []
  for (const query of periods.flatMap((period) => groups.map((some) => `${period}&${some}`))) {
    const { count, active, inactive, unconfirmed } = await metaOf(`${own}reports/users_stats?${query}`)
    const listed = async (state: string) =>
      (await metaOf(`${own}reports/users?${query}&filter[status][eq]=${state}&page[size]=10`)).total_count
    expect([await listed('ATIVO'), await listed('BLOQUEADO'), await listed('PENDENTE')]).toEqual([
      active,
      inactive,
      unconfirmed,
    ])
    expect(active + inactive + unconfirmed).toBe(count)
    totals.push(count)
  }
  expect(totals).toEqual([109, 15, 3, expect.any(Number), expect.any(Number), expect.any(Number)])
  expect(totals[3]).toBeLessThan(109)
})

test('whoever was invited or blocked counts at once, and each sign-in is kept', async () => {
  const { send } = await signIn(sample, 'admin')
  const figures = async () =>
    Object.values(await metaOf(`${own}reports/general/users`, 'gestora')).slice(0, 4)
  const [total, active, pending, blocked] = await figures()
  await send('POST', `${own}users`, {
    users: ['nova1@escola.example', 'nova2@escola.example'],
    role: 'viewer',
  })
  const [{ id }] = sample.world.users.where('email', 'professor@escola.example')
  await send('PUT', `${own}users/${id}`, { data: { attributes: { blocked: true } } })
  expect(await figures()).toEqual([total + 2, active - 1, pending + 2, blocked + 1])

  const { data } = await read('admin', `${own}reports/users?sort=-last_login&page[size]=1&page[number]=1`)
  expect(data[0].attributes.email).toBe('admin@escola.example')
})

test('people are sorted and found by what the table shows', async () => {
  const names = async (query: string) =>
    (await read('admin', `${own}reports/users?${query}`)).data.map(({ attributes }) => attributes.name)
  expect(await names('filter[users.name][like]=%25agata%25')).toEqual(['Ágata Ribeiro'])
  expect(await names('filter[users.name][like]=%25semnome@%25')).toEqual(['unconfirmed'])
  const { data } = await read('admin', `${own}reports/users?sort=-_status&page[size]=5`)
  expect(data.map((row) => (row as unknown as { meta: object }).meta)).toEqual([
    ...Array.from({ length: 4 }, () => ({ status: 'PENDENTE' })),
    { status: 'BLOQUEADO' },
  ])
})

interface Figures {
  total: number
  percentage_expired: number
  grouped_development_rates: number[]
  development_rates_by_months: Record<string, number>
}

test('a finished feedback counts in the statistics, and moves its criteria', async () => {
  const { world } = sample
  const [{ id }] = world.cycles.where('name', 'Observação em rede')
  const query = `filter[cycle_id][eq]=${id}`
  const figures = async () => {
    const path = `${own}statistics/processes?${query}`
    const { feedbacks } = await metaOf<{ feedbacks: Figures }>(path)
    const { data } = await read('editora', `${own}statistics/criteria?${query}`)
    return { feedbacks, rates: data.map(({ attributes }) => Number(attributes.rates_average)) }
  }
  const before = await figures()
  const [stage] = world.growthStages.where('processId', 8)
  const { get, call } = await signIn(sample, 'mentora')
  const { data } = (await get(`${own}feedbacks/${stage.number}/rates`)).body as unknown as {
    data: { id: string }[]
  }
  for (const rate of data)
    await call('PUT', `${own}feedbacks/${stage.number}/rates/${rate.id}`, { value: 4 }, 'rates')
  expect((await call('PUT', `${own}processes/8/finish_stage`)).status).toBe(200)

  const after = await figures()
  expect(after.feedbacks.total).toBe(before.feedbacks.total + 1)
  expect(after.feedbacks.grouped_development_rates[4]).toBe(before.feedbacks.grouped_development_rates[4] + 1)
  expect(after.rates).toHaveLength(before.rates.length)
  expect(after.rates.every((rate, index) => rate > before.rates[index])).toBe(true)
})

test.each([
  ['', 42],
  ['filter[finished_at][gt]=2999-01-01', 0],
  ['filter[mentored_id][eq]=:professor', 2],
  ['filter[mentor_id][eq]=:simone.teixeira', 20],
  ['filter[team_group_id][in]=:Unidade Água Fria&excluded_ids=:Equipe Água Fria, manhã', 7],
])('the statistics narrow to %s', async (query, total) => {
  const idOf = (name: string) =>
    sample.world.users.where('email', `${name}@escola.example`)[0]?.id ?? group(name)
  const filled = query.replace(/:([^&]+)/g, (_, name: string) => String(idOf(name)))
  const { feedbacks } = await metaOf<{ feedbacks: Figures }>(`${own}statistics/processes?${filled}`)
  expect(feedbacks.total).toBe(total)
  expect(feedbacks.grouped_development_rates.reduce((sum, count) => sum + count)).toBe(total)
})

test('the statistics of a manager are the sum of the cycles that she can choose', async () => {
  const totalOf = async (id = '') => {
    const path = `${own}statistics/processes?filter[cycle_id][eq]=${id}`
    return (await metaOf<{ feedbacks: Figures }>(path, 'gestora')).feedbacks.total
  }
  const { data } = await read('gestora', `${own}cycles`)
  const totals = await Promise.all(data.map(({ id }) => totalOf(id)))
  expect(await totalOf()).toBe(totals.reduce((sum, total) => sum + total))
})

test('the figures of all institutions are the sum of what each has', async () => {
  interface Statistics {
    processes_by_status: Record<string, number>
    stages: { evidences: { by_step: Record<string, number> } }
  }
  const ask = (ids: string) =>
    metaOf<Statistics>(`statistics/processes?filter[cycle.institution_id][in]=${ids}`, 'super')
  const sumOf = ({ processes_by_status }: Statistics) =>
    Object.values(processes_by_status).reduce((sum, count) => sum + count, 0)
  const [school, test, both, none] = await Promise.all(['1', '5', '1,5', ''].map(ask))
  expect([sumOf(test), sumOf(none)]).toEqual([12, 0])
  expect(sumOf(both)).toBe(sumOf(school) + sumOf(test))
  expect(test.stages.evidences).toMatchObject({
    by_step: { collecting: 3, mentoring: 2, finished: 3 },
    with_media: 2,
    with_comments: 1,
  })
  const people = await metaOf<{ user_by_roles: object }>(
    'statistics/users?filter[roles.institution_id][in]=5',
    'super',
  )
  expect(people).toEqual({ user_by_roles: { mentor: 2, professor: 4 }, users_active_count: 6 })
})

test('a course counts on the evening on which it was begun and ended', async () => {
  const { world } = sample
  const [course] = world.courses.where('name', 'Convivência e conflitos')
  const mods = world.courseMods.where('courseId', course.id)
  const cards = mods.flatMap(({ id }) => world.courseCards.where('courseModId', id))
  const initiatedAt = new Date('2020-03-06T01:30:00Z')
  const finish = (courseCardId: number) =>
    world.recordViews.add({
      courseCardId,
      userId: 6,
      initiatedAt,
      finishedAt: new Date('2020-03-06T02:30:00Z'),
      percent: 100,
      recurrency: 1,
    })
  const period =
    'filter[created_at][ge]=2020-03-05T03:00:00.000Z&filter[created_at][le]=2020-03-06T02:59:59.999Z'
  const figures = () => metaOf(`${own}reports/general/courses?${period}`)
  const day = { date: '2020-03-05', initiated: 1, finished: 0 }
  expect(await figures()).toEqual({ total_courses_by_date: [], average: null })
  finish(cards[0].id)
  expect(await figures()).toEqual({ total_courses_by_date: [day], average: null })
  for (const { id } of cards.slice(1)) finish(id)
  expect(await figures()).toEqual({ total_courses_by_date: [{ ...day, finished: 1 }], average: 100 })
})

test('the average of a course is that of its questions, right, wrong or graded', async () => {
  const { world } = sample
  const choices: [string, number][] = [
    ['Sim', 0],
    ['Não', 100],
  ]
  const cards = [
    guidance('A postura', ''),
    pickOne('multiple_choice', 'A luz cega?', choices),
    pickOne('multiple_choice', 'A pena arranha?', choices),
    writeText('O que mudou?'),
  ]
  const course = addCourse(world, { name: 'Caligrafia', description: '', mods: [{ name: 'Traços', cards }] })
  const [mod] = world.courseMods.where('courseId', course.id)
  const { call, send } = await signIn(sample, 'professor')
  const added = world.courseCards.where('courseModId', mod.id)
  for (const [index, card] of added.entries()) {
    const [question] = world.questions.where('courseCardId', card.id)
    const path = `${own}courses/${course.id}/course_mods/${mod.id}/course_cards/${card.id}/questions/${question?.id}`
    const picked = question && world.choices.where('questionId', question.id)[index - 1]
    if (question) await call('POST', `${path}/answers`, { choice_id: picked?.id, text: 'A letra.' })
    const { body } = await send('POST', `${own}record_views/fetch_record_view`, { course_card_id: card.id })
    expect((await call('PUT', `${own}record_views/${body.data.id}/finish_card`)).status).toBe(200)
  }
  const average = async () =>
    (await read('gestora', `${own}reports/courses/${course.id}`)).data as unknown as { meta: object }
  expect((await average()).meta).toMatchObject({ finished: 1, percent: 50 })

  const path = `${own}users/6/courses/${course.id}/course_cards/${added[3].id}/course_card_evaluateds`
  const { status } = await (await signIn(sample, 'mentora')).call('POST', path, { text: 'Bom!', percent: 80 })
  expect([status, (await average()).meta]).toMatchObject([200, { percent: 60 }])

  // An editor corrects the question that was answered wrong.
  const [{ id: questionId }] = world.questions.where('courseCardId', added[1].id)
  for (const choice of world.choices.where('questionId', questionId))
    world.choices.update(choice, { percent: choice.text === 'Sim' ? 100 : 0 })
  expect((await average()).meta).toMatchObject({ percent: 93.3 })
})

test('an interrupted cycle leaves the reports until it goes on, but for what was finished', async () => {
  const { cycles, growthProcesses } = sample.world
  const [{ id }] = cycles.where('name', 'Docência compartilhada')
  const { call } = await signIn(sample, 'admin')
  const figures = async () => [
    await metaOf(`${own}reports/general/processes`),
    (await metaOf<{ header_section: object }>(`${own}reports/cycles/${id}/growth_processes`)).header_section,
  ]
  const run = (initiated: boolean) => call('PUT', `${own}cycles/${id}`, { initiated })
  const [all, some] = await figures()
  const { total, finished } = some as Record<string, number>
  const stopped = growthProcesses
    .where('cycleId', id)
    .filter(({ status }) => /expired|locked/.test(status)).length
  await run(false)
  const [others, left] = (await figures()) as Record<string, number>[]
  expect(left).toMatchObject({ total: finished + stopped, finished })
  const sum = (counts: object) => Object.values(counts).reduce((one, other) => one + other, 0)
  expect(sum(all) - sum(others)).toBe(total - finished - stopped)
  await run(true)
  expect(growthProcesses.where('cycleId', id).some(({ status }) => status === 'interrupted')).toBe(false)
  expect((await figures())[1]).toMatchObject({ finished })
})

test('neither a new activity nor a correction takes away that people are through with a course', async () => {
  const { world } = sample
  const [{ id: cycleId }] = world.cycles.where('name', 'Docência compartilhada')
  const [{ id }] = world.courses.where('name', 'Contação de histórias')
  const figures = () =>
    Promise.all(
      ['', `cycles/${cycleId}/`].map(async (place) => {
        const { data } = await read('gestora', `${own}reports/${place}courses?page[size]=100`)
        const { finished, initiated } = (
          data.find((course) => course.id === String(id)) as unknown as { meta: Record<string, number> }
        ).meta
        const path = `${own}reports/${place}courses/${id}/course_users?page[size]=100&filter[finished_at][notnull]=`
        const people = (await read('gestora', path)).data as unknown as { meta: Record<string, number> }[]
        const isWhole = people.every(({ meta }) => meta.course_cards_count === meta.total_course_cards)
        return { finished, initiated, isWhole }
      }),
    )
  const inGeneral = async () => {
    const path = `${own}reports/general/courses`
    const { total_courses_by_date: days } = await metaOf<{ total_courses_by_date: { finished: number }[] }>(
      path,
    )
    return days.reduce((sum, { finished }) => sum + finished, 0)
  }
  const before = await figures()
  const all = await inGeneral()
  expect(before[1].finished).toBeGreaterThan(30)
  const [mod] = world.courseMods.where('courseId', id)
  const [card] = world.courseCards.where('courseModId', mod.id)
  const { id: added } = world.courseCards.add({ ...card, id: undefined, position: 99 })
  expect(await figures()).toEqual(before)
  expect(await inGeneral()).toBe(all)

  // Nobody is through with a course that only comes now.
  const [set] = world.cycleCourses.where('cycleId', cycleId)
  const late = world.courses.all.find((course) => course.published && !set.courseIds.includes(course.id))!
  world.cycles.update({ id: cycleId }, { initiated: false })
  const admin = await signIn(sample, 'admin')
  const place = `${own}cycles/${cycleId}/cycle_courses/${set.id}/relationships/courses`
  expect((await admin.send('POST', place, { data: [{ id: late.id }] })).status).toBe(200)
  const { data } = await read('gestora', `${own}reports/cycles/${cycleId}/courses`)
  expect(data.find((course) => course.id === String(late.id))).toMatchObject({ meta: { finished: 0 } })

  // While it is corrected, what was done still counts.
  world.courseCards.remove({ id: added })
  for (const one of world.courseMods.where('courseId', id)) world.courseMods.update(one, { published: false })
  expect(await figures()).toEqual(before)
})

test('a cycle tells its participant how the most urgent process there stands', async () => {
  const { cycles, growthProcesses } = sample.world
  const [{ id }] = cycles.where('name', 'Alfabetização em rede')
  const userId = sample.world.users.where('email', 'professor@escola.example')[0].id
  const mine = growthProcesses.where('userId', userId).filter(({ cycleId }) => cycleId === id)
  const told = async () => {
    const { data } = await read('professor', `${own}cycles?filter[id][eq]=${id}`)
    const { attributes, meta } = data[0] as (typeof data)[0] & { meta: { percentual_progress: number } }
    return [attributes.status, meta.percentual_progress]
  }
  const running = mine.filter(({ status }) => status === 'initiated')
  expect(running.length).toBeGreaterThan(1)
  const [last] = running.sort((one, other) => Number(other.finishOn) - Number(one.finishOn))
  growthProcesses.update(last, { finishOn: new Date() })
  const stages = sample.world.growthStages.where('processId', last.id)
  const done = stages.filter(({ step }) => step === 'finished').length
  expect(await told()).toEqual(['initiated', Math.round((100 * done) / stages.length)])
  for (const status of ['initiated', 'available', 'locked'] as const) {
    expect((await told())[0]).toBe(status)
    for (const process of mine) {
      const { status: now } = growthProcesses.get(process.id)
      if (now === status) growthProcesses.update(process, { status: 'expired' })
    }
  }
  expect((await told())[0]).toBe('expired')
})

test('reports tell of all that there was, though people, teams and groups were deleted', async () => {
  const { world } = sample
  const idOf = (login: string) => world.users.where('email', `${login}@escola.example`)[0].id
  const [{ id: cycle }] = world.cycles.where('name', 'Docência compartilhada')
  const [{ id: course }] = world.courses.where('name', 'Contação de histórias')
  const people = ['valdete.dornelles', 'mentora', 'maria.nascimento'].map(idOf)
  const [process] = world.growthProcesses
    .where('userId', people[0])
    .filter(({ cycleId }) => cycleId === cycle)
  const deleted = ['Equipe Boa Viagem', 'Unidade Boa Viagem'].map(group)
  const known: Record<string, number> = {
    ':cycle': cycle,
    ':process': process.id,
    ':user': process.userId,
    ':group': process.teamGroupId!,
    ':course': course,
    ':mod': world.courseMods.where('courseId', course)[0].id,
  }
  const [mentor, manager, school] = [idOf('simone.teixeira'), idOf('gestora'), group('Unidade Água Fria')]
  const paths = routes.flatMap(({ method, segments: [, institution, ...segments] }) => {
    const isReport = institution === ':institution' && /^(reports|statistics)$/.test(segments[0])
    if (method !== 'GET' || !isReport || segments.includes('channels')) return []
    const guide = segments.includes('managers') ? manager : mentor
    return own + segments.map((name) => (name === ':guide' ? guide : (known[name] ?? name))).join('/')
  })
  expect(paths.length).toBeGreaterThan(60)
  const overview = `${own}reports/cycles/${cycle}/growth_processes`
  const countAll = async (query = '') =>
    (await metaOf<{ header_section: { total: number } }>(`${overview}?${query}`)).header_section.total
  const total = await countAll()

  const { get, call } = await signIn(sample, 'admin')
  /** Without a filter, and with one, which some of them refuse. */
  async function statuses() {
    const found = []
    for (const filter of ['', `filter[groups.id][in]=${deleted[0]},${school}`])
      for (const path of paths) {
        const { status } = await get(`${path}?${filter}&user_id=${mentor}&group_id=${school}`)
        found.push(`${path} ${status}`)
      }
    return found
  }
  const before = await statuses()
  for (const path of [`users/destroy?users=${people}`, ...deleted.map((id) => `groups/${id}`)])
    expect(await call('DELETE', own + path)).toMatchObject({ status: 204 })
  const after = await statuses()
  expect(after).toEqual(before)
  expect(after.slice(0, paths.length)).toEqual(paths.map((path) => `${path} 200`))
  expect([await countAll(), await countAll(`filter[groups.id][in]=${deleted[0]}`)]).toEqual([total, 0])
  const { data } = await read(
    'admin',
    `${overview}/feedbacks/users?filter[users.name][like]=Usuário excluído`,
  )
  expect(data).toHaveLength(1)
})

test.each([
  ['is deleted', (id: number) => ['DELETE', `users/destroy?users=${id}`]],
  ['is blocked', (id: number) => ['PUT', `users/${id}`, { data: { attributes: { blocked: true } } }]],
  [
    'leaves the team',
    (id: number, team: number) => [
      'DELETE',
      `groups/${team}/relationships/users?data[]=${encodeURIComponent(JSON.stringify({ id }))}`,
    ],
  ],
  [
    'is replaced with the whole team',
    (_: number, team: number, cycle: number) => [
      'PUT',
      `cycles/${cycle}/mentor/relationships/groups`,
      { data: [], excluded_ids: String(team) },
    ],
  ],
] as [string, (...ids: number[]) => [method: string, path: string, body?: object]][])(
  'whom a mentor was accompanying who %s, another one can take',
  async (_, leave) => {
    const { cycles, groups, growthProcesses, users } = sample.world
    const [{ id }] = users.where('email', 'mentora@escola.example')
    const [cycle] = cycles.where('name', 'Observação em rede')
    const [team] = groups.where('name', 'Mentoria')
    const mine = growthProcesses.where('mentorId', id).filter(({ cycleId }) => cycleId === cycle.id)
    const [open, over] = ['initiated', 'finished'].map((state) =>
      mine.find(({ status }) => status === state)!,
    )
    const [method, path, body] = leave(id, team.id, cycle.id)
    expect((await (await signIn(sample, 'admin')).send(method, own + path, body)).status).toBeLessThan(300)
    const { call } = await signIn(sample, 'camila.rezende')
    const take = async (process: { id: number }) =>
      (await call('PUT', `${own}cycles/${cycle.id}/processes/${process.id}/relationships/mentor`)).status
    expect([await take(open), await take(over)]).toEqual([200, 403])
  },
)

test('thousands of processes are counted in less than a second', async () => {
  const { world } = sample
  const [{ id: cycleId }] = world.cycles.where('name', 'Docência compartilhada')
  const [model] = world.growthProcesses.where('cycleId', cycleId)
  const stages = world.growthStages.where('processId', model.id)
  for (let id = 10_001; id <= 15_000; id++) {
    world.growthProcesses.add({ ...model, id })
    for (const stage of stages) {
      const { id: stageId } = world.growthStages.add({ ...stage, id: undefined, processId: id, number: id })
      for (const rate of world.rates.where('stageId', stage.id))
        world.rates.add({ ...rate, id: undefined, stageId })
      for (const answer of world.stageAnswers.where('stageId', stage.id))
        world.stageAnswers.add({ ...answer, id: undefined, stageId })
    }
  }
  const { get } = await signIn(sample, 'admin')
  const { get: getAll } = await signIn(sample, 'super')
  const page = 'page[size]=10&sort='
  const ofCycle = [
    'growth_processes',
    `evidences?${page}_total_comments`,
    `final_projects?${page}_rate_value`,
    ...[
      'levelings/header',
      'levelings/levels_data',
      `levelings/users?${page}_percent`,
      'evidences/stats',
      'evidences/comments',
      'feedbacks/criteria',
      'feedbacks/criteria_by_level',
      'feedbacks/checklists',
      'feedbacks/stats',
      'feedbacks/developments',
      `feedbacks/users?${page}-_score`,
      `courses/mentors/users?${page}-_finished_count`,
      `final_projects/managers/users?${page}_name`,
    ].map((name) => `growth_processes/${name}`),
  ].map((name) => `${own}reports/cycles/${cycleId}/${name}`)
  for (const path of [...reports, ...statistics, ...everywhere, ...ofCycle]) {
    // Other work on the machine doesn't count.
    const start = process.cpuUsage()
    const { status } = await (path.startsWith(own) ? get : getAll)(path)
    const { user } = process.cpuUsage(start)
    expect({ path, status, isQuick: user < 1_000_000 }).toEqual({
      path,
      status: 200,
      isQuick: true,
    })
  }
})

const stagePath = 'growth_processes/'
test.each([
  [
    `${stagePath}levelings/users`,
    '_name _recurrency _competency_finished _answer_count _stage_status _percent',
  ],
  [`${stagePath}feedbacks/users`, '_name _score'],
  [
    'evidences',
    '_user_name _recurrency _total_media _spent_time collecting_finished_at _total_comments _step',
  ],
  ['final_projects', '_user_name _recurrency _manager_name _step _rate_value'],
  [
    `${stagePath}evidences/mentors/users`,
    '_name _waiting_mentored_count _waiting_mentor_count _finished_count',
  ],
  [
    `${stagePath}final_projects/managers/users`,
    '_name _waiting_mentored_count _waiting_manager_count _finished_count',
  ],
  [
    `${stagePath}feedbacks/mentors/users/:simone.teixeira/details`,
    '_user_name initiated_at finished_at _status _score_avg',
  ],
])('in the reports on a cycle, %s can be sorted by %s', async (path, keys) => {
  const { world } = sample
  const [{ id: cycleId }] = world.cycles.where('name', 'Docência compartilhada')
  const filled = path.replace(/:([\w.]+)/, (_, login: string) =>
    String(world.users.where('email', `${login}@escola.example`)[0].id),
  )
  const { get } = await signIn(sample, 'admin')
  for (const key of keys.split(' ')) {
    const { status } = await get(`${own}reports/cycles/${cycleId}/${filled}?sort=-${key}`)
    expect({ key, status }).toEqual({ key, status: 200 })
  }
})

test('a course counts those whom its own report lists, whatever it is narrowed to', async () => {
  const { world } = sample
  const [{ id }] = world.courses.where('name', 'Avaliação formativa')
  const [mod] = world.courseMods.where('courseId', id)
  const period = (days: number) => `filter[updated_at][ge]=${before(days)}`
  const groups = `filter[groups.id][in]=${group('Turma da manhã')}`
  const totals = []
  for (const query of ['', period(500), period(0), groups]) {
    const { data } = await read('gestora', `${own}reports/courses?sort=name&${query}`)
    const row = data.find((course) => course.id === String(id)) as unknown as {
      meta: Record<'total_users' | 'finished' | 'initiated' | 'not_initiated', number>
    }
    const listed = async (filter: string) =>
      (await metaOf(`${own}reports/courses/${id}/course_users?page[size]=1&${query}&${filter}`)).total_count
    const { total_users, finished, initiated, not_initiated } = row.meta
    expect(await listed('')).toBe(total_users)
    expect(await listed('filter[finished_at][notnull]=')).toBe(finished)
    expect(await listed('filter[finished_at][isnull]=&filter[initiated_at][notnull]=')).toBe(initiated)
    expect(await listed('filter[finished_at][isnull]=&filter[initiated_at][isnull]=')).toBe(not_initiated)
    expect(await listed(`filter[course_mod_id][eq]=${mod.id}`)).toBeGreaterThanOrEqual(not_initiated)
    totals.push(total_users)
  }
  // Whoever hasn't begun counts in every period.
  expect(totals).toEqual([58, 58, 32, expect.any(Number)])
  expect(totals[3]).toBeLessThan(58)
})
