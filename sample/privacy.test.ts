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
  evidences: 1091,
  feedbacks: 1091,
  final_evaluations: 1091,
  final_projects: 1010,
  levelings: 1091,
  self_reflections: 1091,
  users: find('convidada').id,
  videos: sample.world.videos.where('userId', find('admin').id)[0].id,
  ':cycle': 'mentored',
})

describe('what belongs to another institution', () => {
  test('is found by no path', async () => {
    const known: Record<string, number | string> = numbers()
    const paths = routes
      .filter(
        ({ segments }) =>
          segments[1] === ':institution' && segments.some((name, at) => at > 1 && name[0] === ':'),
      )
      // Channels, whose places these are, aren't there yet.
      .filter(({ segments }) => segments[2] !== 'medium_mediumables')
      .map(({ method, segments }) => {
        const filled = segments.map((name, at) => (name[0] === ':' ? (known[segments[at - 1]] ?? 1) : name))
        return { method, path: filled.slice(2).join('/'), isSimple: filled.length === 4 }
      })
    expect(paths.length).toBeGreaterThan(100)

    const open: string[] = []
    for (const { method, path, isSimple } of paths) {
      const { status } = await ask('diretora', method, path, {}, AURORA)
      if (![403, 404].includes(status)) open.push(`${method} ${path}: ${status}`)
      // It is there for those to whom it belongs.
      if (method === 'GET' && isSimple && (await ask('admin', method, path)).status !== 200)
        open.push(`${path} is missing`)
    }
    expect(open).toEqual([])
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
    ['POST', 'messages', { attributes: { receiver_id: 6, body: 'Oi' } }],
  ])('is not there for %s %s', async (method, path, data) => {
    const make = async (kind: string, attributes: object) =>
      JSON.parse((await ask('diretora', 'POST', kind, { attributes }, AURORA)).text).data.id
    const group = await make('groups', { name: 'Equipe', type: 'team_groups' })
    const cycle = await make('cycles', { name: 'Ciclo' })
    const filled = path.replace(':group', group).replace(':cycle', cycle)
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
