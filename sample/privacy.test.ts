import { afterAll, beforeEach, describe, expect, test } from 'vitest'
import { AURORA, HORIZONTE } from './resources/institutions'
import { routes } from './router'
import { startSample } from './server'

const sample = await startSample({ quiet: true })

beforeEach(() => sample.reset())
afterAll(() => sample.close())

const find = (login: string) => sample.world.users.where('email', `${login}@escola.example`)[0]

/** What the server answers to somebody who has signed in. */
async function ask(login: string, method: string, path: string, data?: object, institution = HORIZONTE) {
  const { token } = sample.world.sessions.add({ userId: find(login).id, token: `${login} ${method} ${path}` })
  const response = await fetch(`${sample.url}/api/institutions/${institution}/${path}`, {
    method,
    headers: { Authorization: `Bearer ${token}` },
    body: method === 'GET' ? undefined : JSON.stringify({ data: data ?? {} }),
  })
  return { status: response.status, text: await response.text() }
}

/** Of Escola Horizonte, by what stands before them in a path. It has a first one of everything else. */
const numbers = () => ({
  channels: 'boas-vindas',
  evidences: 1091,
  feedbacks: 1091,
  final_evaluations: 1091,
  final_projects: 1010,
  levelings: 1091,
  medium_mediumables: sample.world.channelVideos.all[0].id,
  self_reflections: 1091,
  users: find('convidada').id,
  videos: sample.world.videos.where('userId', find('admin').id)[0].id,
  ':cycle': 'mentored',
  ':course': 'participant',
})

/** Every path that takes a number, with one that Escola Horizonte has. */
function numberedPaths(others = {}) {
  const known: Record<string, number | string> = { ...numbers(), ...others }
  return routes.flatMap(({ method, segments: [, institution, ...segments] }) => {
    if (institution !== ':institution' || !segments.some((name) => name[0] === ':')) return []
    const filled = segments.map((name, at) => (name[0] === ':' ? (known[segments[at - 1]] ?? 1) : name))
    return { method, path: filled.join('/'), isRecord: method === 'GET' && filled.length === 2 }
  })
}

const isClosed = (status: number) => status === 403 || status === 404

describe('what belongs to another institution', () => {
  test('is found by no path', async () => {
    const paths = numberedPaths()
    expect(paths.length).toBeGreaterThan(100)
    for (const { method, path, isRecord } of paths) {
      const { status } = await ask('diretora', method, path, {}, AURORA)
      expect({ method, path, isClosed: isClosed(status) }).toEqual({ method, path, isClosed: true })
      // It is there for those to whom it belongs.
      if (isRecord)
        expect({ path, ...(await ask('admin', method, path)) }).toMatchObject({ path, status: 200 })
    }
  })

  // `diretora` names in her own school what Escola Horizonte has.
  test.each([
    ['POST', 'groups', { attributes: { name: 'Nova', parent_id: 1 } }],
    ['POST', 'groups/:group/relationships/users', [{ id: '6' }]],
    ['GET', 'groups?filter[cycles_groups.cycle_id][eq]=1&filter[cycles_groups.role][eq]=mentored', undefined],
    ['POST', 'rubrics', { attributes: { name: 'Nova', scale_id: 1 } }],
    ['PUT', 'cycles/:cycle/relationships/rubric', { id: '1' }],
    ['PUT', 'cycles/:cycle/relationships/leveling_form', { id: '1' }],
    ['PUT', 'cycles/:cycle/mentored/relationships/groups', [{ id: '1' }]],
    ['PUT', 'courses/:course/grader/relationships/groups', [{ id: '1' }]],
    ['POST', 'cycles/:cycle/cycle_courses', { relationships: { courses: { data: [{ id: 1 }] } } }],
    ['POST', 'messages', { attributes: { receiver_id: 6, body: 'Oi' } }],
  ])('is not there for %s %s', async (method, path, data) => {
    const make = async (kind: string, attributes: object) =>
      JSON.parse((await ask('diretora', 'POST', kind, { attributes }, AURORA)).text).data.id
    const group = await make('groups', { name: 'Equipe', type: 'team_groups' })
    const cycle = await make('cycles', { name: 'Ciclo' })
    const course = await make('courses', { name: 'Curso' })
    const filled = path.replace(':group', group).replace(':cycle', cycle).replace(':course', course)
    expect((await ask('diretora', method, filled, data, AURORA)).status).toBe(404)
  })
})

describe('in a process', () => {
  test('a mentor begins another one for participants alone', async () => {
    const begin = async (login: string) => {
      const attributes = { mentored_id: find(login).id }
      return (await ask('mentora', 'POST', 'cycles/1/processes', { attributes })).status
    }
    expect([await begin('professor'), await begin('murilo.antunes'), await begin('diretora')]).toEqual([
      200, 403, 404,
    ])
  })

  test('a comment speaks of criteria of the form, or keeps what it has', async () => {
    const { criteria, cycles, evidenceComments, growthProcesses, rubrics } = sample.world
    const criterionOf = (name: string) => criteria.where('name', name)[0].id
    const [comment] = evidenceComments.all.filter(
      ({ kind, criterionIds }) => kind === 'negative' && criterionIds.length === 2,
    )
    const { videoId } = sample.world.evidenceVideos.get(comment.evidenceVideoId)
    const change = async (...criterion_ids: number[]) => {
      const attributes = { text: 'Oi', kind: 'neutral', commented_at: 0, criterion_ids }
      const path = `evidences/1005/videos/${videoId}/comments/${comment.id}`
      return (await ask('mentora', 'PUT', path, { attributes })).status
    }
    const [own] = comment.criterionIds
    expect(await change(own, criterionOf('Objetivos de aprendizagem'))).toBe(422)
    const other = rubrics.where('name', 'Gestão da aula')[0]
    cycles.update({ id: growthProcesses.get(5).cycleId }, { rubricId: other.id })
    expect(await change(own, criterionOf('Objetivos de aprendizagem'))).toBe(200)
  })

  test('a participant sends lessons of the same institution', async () => {
    const [video] = sample.world.videos.where('userId', find('professor').id)
    const add = async () =>
      (await ask('professor', 'POST', 'evidences/1003/relationships/videos', [{ id: video.id }])).status
    expect(await add()).toBe(200)
    sample.world.videos.update(video, { institutionId: AURORA })
    expect(await add()).toBe(404)
  })
})

test('a teacher without a part in anything finds cycles, forms and groups, and changes nothing', async () => {
  const open: string[] = []
  for (const { method, path } of numberedPaths()) {
    if (/^(public|classes|channels|medium_mediumables)/.test(path)) continue
    if (!isClosed((await ask('murilo.antunes', method, path)).status)) open.push(`${method} ${path}`)
  }
  expect(open.sort()).toEqual([
    'GET cycles/1',
    'GET cycles/1/mentored/groups',
    'GET groups/1',
    'GET groups/1/users',
    'GET leveling_forms/1',
    'GET rubrics/1',
  ])
})

test('a private channel, and all that is in it, is there for its people alone', async () => {
  const { channels, channelVideos } = sample.world
  const [{ id, slug }] = channels.where('accessType', 'invitees')
  const [place] = channelVideos.where('channelId', id)
  const paths = numberedPaths({ channels: slug, videos: place.videoId, medium_mediumables: place.id })
  const own = paths.filter(({ path }) => /^(channels|medium_mediumables)/.test(path))
  expect(own.length).toBeGreaterThan(12)
  for (const { method, path, isRecord } of own) {
    for (const login of ['adriana.lopes', 'admin'])
      expect({ path, status: (await ask(login, method, path)).status }).toEqual({ path, status: 404 })
    if (isRecord) expect((await ask('camila.rezende', method, path)).status).toBe(200)
  }
  expect((await ask('adriana.lopes', 'GET', 'channels')).text).not.toContain(slug)
})

test.each([
  ['editora', true],
  ['mentora', true],
  ['gestora', true],
  ['professor', false],
  ['murilo.antunes', false],
])('%s gets the correction key of a cycle: %s', async (login, isTold) => {
  const { status, text } = await ask(login, 'GET', 'cycles/4?include=stages')
  expect([status, text.includes('gestor_orientation')]).toEqual([200, isTold])
})

test.each([
  ['professor', 'courses/1', false],
  ['mentora', 'courses/1', true],
  ['editora', 'courses/1', true],
  ['professor', 'course_stages/1071/courses/9', false],
  ['mentora', 'course_stages/1071/courses/9', true],
  ['mentora', 'cycles/4/mentor/courses/9', true],
])('%s reads in %s what answers are judged by: %s', async (login, path, isTold) => {
  const { courseCards } = sample.world
  for (const card of courseCards.all) {
    // Of a file it is the address.
    const key = card.cardType === 'file' ? {} : { templateFileUrl: 'https://escola.example/gabarito.pdf' }
    courseCards.update(card, { mentorGuidance: 'Elogie algo preciso', ...key })
  }
  const { status, text } = await ask(login, 'GET', `${path}?include=course_mods.course_cards`)
  const isIn = (part: string) => text.includes(part)
  expect([status, isIn('Elogie algo preciso'), isIn('gabarito.pdf')]).toEqual([200, isTold, isTold])
})

test('only who makes questionnaires learns what a choice scores', async () => {
  const form = 'leveling_forms/1?include=leveling_mods.questions.choices'
  const [{ id }] = sample.world.questions.where('levelingModId', 1)
  const question = `levelings/1002/questions/${id}?include=choices`
  const told = async (login: string, path: string) =>
    /"percent":\d/.test((await ask(login, 'GET', path)).text)
  expect([await told('editora', form), await told('mentora', form), await told('professor', form)]).toEqual([
    true,
    false,
    false,
  ])
  expect([await told('editora', question), await told('professor', question)]).toEqual([true, false])
})

test.each([
  ['editora', true],
  ['mentora', true],
  ['professor', false],
])('%s reads in a questionnaire what is said of its answers: %s', async (login, isTold) => {
  const form = 'leveling_forms/1?include=leveling_mods.questions.choices'
  const { status, text } = await ask(login, 'GET', form)
  expect([status, text.includes('É a hipótese silábica.')]).toEqual([200, isTold])
})

test('whoever signs up for a public cycle learns nothing of the people in its teams', async () => {
  const teams = `${sample.url}/api/institutions/1/public/cycles/1/team_groups`
  const told = await (await fetch(`${teams}?include=users`)).text()
  expect([told.includes('Turma da manhã'), told.includes('users')]).toEqual([true, false])
  const search = await fetch(`${teams}?filter[users.email][eq]=professor@escola.example`)
  expect(await search.json()).toMatchObject({ data: [] })
})

test('private comments are their author’s alone', async () => {
  const read = async (login: string) => {
    const { text } = await ask(login, 'GET', 'evidences/1005/videos')
    return ['Da próxima vez, com menos pressa', 'Levar o texto sobre leitura', 'Cada criança é chamada'].map(
      (part) => text.includes(part),
    )
  }
  expect(await read('aline.cardoso')).toEqual([true, false, true])
  expect(await read('mentora')).toEqual([false, true, true])
  expect(await read('admin')).toEqual([false, false, true])
})
