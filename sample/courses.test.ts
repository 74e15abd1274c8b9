/*
 * Tests courses as learners, mentors and editors meet them: access, attempts at activities, the
 * end of modules and stages, comments, editing, cycles and invitations. `signIn` gives a function
 * for requests in institution 1 that also carries `look` and `send`; `finish` builds on `look` to
 * open an activity and hand it in. `makeCourse` supplies a small course whose cards the tests on
 * attempts and modules take by their order. Other states are written straight into `sample.world`,
 * which is reset before each test, and the effect is then read through the API or from the tables.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { byPosition } from '../src/helpers/positions'
import { addCourse, guidance, judgeEach, pickOne, writeText } from './resources/describedCourses'
import { startSample } from './server'
// Its seeds need those that come with the server.
import { isPublished } from './resources/courses'
import { signIn as enter, type Resource } from './testClient'

const sample = await startSample({ quiet: true, numeric: true })
beforeEach(() => sample.reset())
afterAll(() => sample.close())

/**
 * `ask` passes plain attributes to `call`; requests that need relationships or ids in their body
 * go through `send`.
 */
async function signIn(login: string) {
  const { call, send } = await enter(sample, login)
  const ask = async <Data = Resource>(method: string, path: string, attributes?: object) => {
    const { status, body } = await call<Data>(method, `institutions/1/${path}`, attributes)
    return { ...body, status }
  }
  /** The record of an activity. */
  const look = (card: number) =>
    send('POST', 'institutions/1/record_views/fetch_record_view', { course_card_id: card })
  return Object.assign(ask, { look, send })
}

/** The stage "Cursos" of a process. */
const stage = (process: number) => `course_stages/${1000 + process}`

// The same course can be open by one path and closed by another: professor is refused courses/9
// but gets it through the stage of process 71, and mentora through that stage or as a mentor of
// cycle 4.
test.each([
  ['professor', 'courses/1', 200],
  ['professor', 'courses/8', 403],
  ['professor', 'courses/9', 403],
  ['professor', `${stage(71)}/courses/9`, 200],
  ['professor', `${stage(71)}/courses/1`, 404],
  ['professor', `${stage(72)}/courses/9`, 403],
  ['professor', 'courses/9/course_cards/:card/stats', 200],
  ['professor', 'courses/11/course_cards/:card/stats', 403],
  ['professor', 'cycles/4/mentor/courses/9', 403],
  ['mentora', 'courses/9', 403],
  ['mentora', `${stage(71)}/courses/9`, 200],
  ['mentora', 'cycles/4/mentor/courses/9', 200],
  ['mentora', 'cycles/4/cycle_courses', 200],
  ['mentora', 'courses/9/course_cards/:card/comments', 200],
  ['mentora', 'users/6/courses/1', 200],
  ['gestora', 'users/6/courses/1', 200],
  ['rede', 'users/6/courses/1', 403],
  ['gestora', 'courses/11', 200],
  ['rede', 'courses/12', 200],
  ['rede', 'courses/1', 403],
  ['editora', 'courses/8', 200],
])('%s asks for %s: %i', async (login, path, status) => {
  // Takes the number after `courses/`, so users/6/courses/1 gives 1. A path without one, like
  // cycles/4/cycle_courses, leaves `course` undefined, which does no harm as it has no `:card` to
  // fill.
  const [, course] = /courses\/(\d+)/.exec(path) ?? []
  const [mod] = sample.world.courseMods.where('courseId', Number(course))
  const card = mod && sample.world.courseCards.where('courseModId', mod.id)[0].id
  const ask = await signIn(login)
  expect((await ask('GET', path.replace(':card', String(card)))).status).toBe(status)
})

test('whoever only looks through a course says nothing there', async () => {
  const [{ id }] = sample.world.courseCards.where('title', 'Escrever para alguém')
  const say = async (login: string) => {
    const ask = await signIn(login)
    const path = `courses/9/course_cards/${id}`
    const comment = await ask('POST', `${path}/comments`, { text: 'Oi!' })
    return [comment.status, (await ask('POST', `${path}/applauses`)).status]
  }
  expect(await say('mentora')).toEqual([403, 403])
  expect(await say('professor')).toEqual([200, 200])
})

test('no number of another institution leads anywhere', async () => {
  const { call } = await enter(sample, 'secretaria')
  // The list is empty and single records are not found, so the answer doesn't tell that they exist
  // elsewhere.
  expect((await call('GET', 'institutions/6/courses')).body.data).toEqual([])
  for (const path of ['courses/1', 'courses/1/course_cards/1/stats', 'users/6/courses/1'])
    expect((await call('GET', `institutions/6/${path}`)).status).toBe(404)
  const { status } = await call('DELETE', 'institutions/6/courses/1')
  // The row is looked up too, since a 404 alone wouldn't prove that nothing was deleted.
  expect([status, sample.world.courses.find(1)]).toMatchObject([404, { id: 1 }])
})

/** A course with one activity of each behaviour, with its ids as `professor` needs them. */
function makeCourse() {
  const { world } = sample
  // The order of the cards matters, since tests take them apart by position. The last one isn't
  // open yet, which leaves four that count towards the end of the module.
  const course = addCourse(world, {
    name: 'Caligrafia',
    description: '',
    activitiesRecurrency: 2,
    mods: [
      {
        name: 'Traços',
        cards: [
          guidance('A postura', ''),
          pickOne(
            'multiple_choice',
            'De que lado fica a luz?',
            [
              ['Do mesmo', 0],
              ['Do outro', 100],
            ],
            { hasRecurrency: true },
          ),
          judgeEach('true_or_false', 'Vale para a caneta:', [
            ['Escorrega', true],
            ['Arranha', false],
          ]),
          writeText('O que mudou?'),
          guidance('Amanhã', '', { opensIn: 1 }),
        ],
      },
    ],
  })
  const [mod] = world.courseMods.where('courseId', course.id)
  const cards = world.courseCards.where('courseModId', mod.id).map(({ id }) => {
    const [question] = world.questions.where('courseCardId', id)
    // A guidance card has no question, so it gets no choices, and its `answers` path leads
    // nowhere.
    const choices = question ? world.choices.where('questionId', question.id) : []
    return {
      id,
      answers: `courses/${course.id}/course_mods/${mod.id}/course_cards/${id}/questions/${question?.id}/answers`,
      choices: choices.map((choice) => choice.id),
    }
  })
  return { course, mod: `courses/${course.id}/course_mods/${mod.id}`, cards }
}

type Ask = Awaited<ReturnType<typeof signIn>>

/** Opens an activity and sends it. */
async function finish(ask: Ask, card: number) {
  // Looking at the card comes first because the answer holds the id of the record that is then
  // finished. When that is refused there is no `data`, and the result is e.g. [422, undefined,
  // undefined, false].
  const { body } = await ask.look(card)
  const { status, data } = await ask('PUT', `record_views/${body.data.id}/finish_card`)
  const { recurrency, percent, finished_at } = data?.attributes ?? {}
  return [status, recurrency, percent, Boolean(finished_at)]
}

test('a question can be tried again as often as its course says; the last attempt finishes it', async () => {
  const { course, cards } = makeCourse()
  const ask = await signIn('professor')
  const [, { id, answers, choices }] = cards
  expect(await finish(ask, id)).toEqual([422, undefined, undefined, false])

  const { data: answer } = await ask('POST', answers, { choice_id: choices[0] })
  // The course allows two attempts: a wrong first one leaves the activity open.
  expect(await finish(ask, id)).toEqual([200, 1, 0, false])
  // It was sent once more, since nobody heard of it.
  expect((await ask('POST', answers, { choice_id: choices[0] })).data.id).toBe(answer.id)
  expect(await finish(ask, id)).toEqual([200, 2, 0, true])
  // Once finished, the answer is fixed, though the other choice would be the right one.
  expect((await ask('PATCH', `${answers}/${answer.id}`, { choice_id: choices[1] })).status).toBe(422)
  // Finishing again is accepted and changes nothing; the count stays at 2.
  expect(await finish(ask, id)).toEqual([200, 2, 0, true])

  const other = await signIn('aline.cardoso')
  await other('POST', answers, { choice_id: choices[1] })
  expect(await finish(other, id)).toEqual([200, 1, 100, true])

  // Whoever tried more often than one can now has nothing left.
  const [view] = sample.world.recordViews.where('courseCardId', id)
  // professor opened the card first, so the first record is theirs. Reopened with two attempts
  // behind it, in a course that no longer grants repeats, it takes neither an answer nor an end.
  sample.world.recordViews.update(view, { finishedAt: null })
  sample.world.courses.update(course, { activitiesRecurrency: null })
  expect((await ask('POST', answers, { choice_id: choices[1] })).status).toBe(422)
  expect(await finish(ask, id)).toEqual([422, undefined, undefined, false])
})

test('a module ends once all in it that is published is done, and then counts as a whole', async () => {
  const { course, mod, cards } = makeCourse()
  const ask = await signIn('professor')
  const progress = async () =>
    (await ask('GET', `courses/${course.id}?fields[courses]=percent_finished`)).data.attributes
  const [first, picked, judged, written, later] = cards

  // Three activities get answers but aren't sent, and one of the two statements is still missing.
  await ask('POST', picked.answers, { choice_id: picked.choices[1] })
  await ask('POST', written.answers, { text: '<p>A letra.</p>' })
  await ask('POST', judged.answers, { choice_id: judged.choices[0], true_or_false: true })
  expect(await finish(ask, first.id)).toEqual([200, 1, 100, true])
  // One finished activity of the four published gives 25; the card that opens tomorrow isn't
  // counted.
  expect(await progress()).toEqual({ percent_finished: 25 })
  expect((await ask('PUT', `${mod}/finish`)).status).toBe(422)

  // The second statement is false, so calling it true is wrong: one right of two gives the 50
  // below.
  await ask('POST', judged.answers, { choice_id: judged.choices[1], true_or_false: true })
  // With an answer everywhere, ending the module also finishes the activities that weren't sent.
  expect((await ask('PUT', `${mod}/finish`)).status).toBe(204)
  expect(await progress()).toEqual({ percent_finished: 100 })
  const results = cards.map(({ id }) => sample.world.recordViews.where('courseCardId', id)[0]?.percent)
  // A written text has no percent, hence null; the card that isn't open has no record at all,
  // hence undefined.
  expect(results).toEqual([100, 100, 50, null, undefined])
  expect((await ask.look(later.id)).status).toBe(403)
})

test('the stage of courses ends for its participant, and then for the mentor who has graded them', async () => {
  const { world } = sample
  const participant = await signIn('professor')
  const mentor = await signIn('mentora')
  const end = async (ask: Ask) => (await ask('PUT', 'processes/71/finish_stage')).status
  // The mentor comes too early and gets 403; the participant may end the stage but hasn't finished
  // the courses, hence 422.
  expect([await end(mentor), await end(participant)]).toEqual([403, 422])

  const cards = [9, 10].flatMap((id) =>
    world.courseMods.where('courseId', id).flatMap((mod) => world.courseCards.where('courseModId', mod.id)),
  )
  // These records make courses 9 and 10 complete for the user of process 71 without a single
  // request.
  const userId = world.growthProcesses.get(71).userId
  for (const { id: courseCardId } of cards)
    world.recordViews.add({ courseCardId, userId, finishedAt: new Date(), percent: 100, recurrency: 1 })
  const [set] = world.cycleCourses.all
  const { courseIds } = set
  // One that is closed for a correction will be back.
  world.cycleCourses.update(set, { courseIds: [...courseIds, 7] })
  expect(await end(participant)).toBe(422)
  // Nobody could finish a course in which there is nothing.
  const { id: empty } = addCourse(world, { name: 'Em breve', description: '', mods: [] })
  // `courseIds` still holds the list from before the first update, so this swaps course 7 for the
  // empty one, and doesn't keep both.
  world.cycleCourses.update(set, { courseIds: [...courseIds, empty] })
  expect(await end(participant)).toBe(200)
  for (const mod of world.courseMods.all) world.courseMods.update(mod, { published: false })
  // Unpublishing the modules doesn't release the mentor: process 71 stays refused, while 73 can be
  // ended.
  expect(await end(mentor)).toBe(422)
  expect((await mentor('PUT', 'processes/73/finish_stage')).status).toBe(200)
})

test('an activity opens when its day begins in Brazil', () => {
  const isOpenAt = (time: string) => {
    vi.setSystemTime(time)
    return isPublished({ publishedAt: '2026-03-05' })
  }
  // Brazil is three hours behind UTC, so 5 March starts there at 03:00 UTC; a minute earlier, the
  // card is still closed.
  const states = ['2026-03-05T02:59:00Z', '2026-03-05T03:00:00Z'].map(isOpenAt)
  // Before the check, so that a failure doesn't leave the clock changed for the tests that follow.
  vi.useRealTimers()
  expect(states).toEqual([false, true])
})

test('comments come page by page, whatever was deleted meanwhile', async () => {
  const [{ id }] = sample.world.courseCards.where('title', 'Boas-vindas')
  const ask = await signIn('professor')
  const comments = `courses/1/course_cards/${id}/comments`
  const page = async (number: number) =>
    (await ask<Resource[]>('GET', `${comments}?sort=-created_at&page[size]=10&page[number]=${number}`)).data
  const first = await page(1)
  expect(first.map(({ relationships }) => (relationships.comments.data as object[]).length)).toContain(7)
  // Must come from the first page, because its deletion is what shifts the later pages.
  const own = first.find(({ attributes }) => String(attributes.text).startsWith('Dou aula'))!
  expect((await ask('DELETE', `${comments}/${first[0].id}`)).status).toBe(403)
  expect((await ask('DELETE', `${comments}/${own.id}`)).status).toBe(204)
  const { meta } = await ask('GET', `courses/1/course_cards/${id}/stats`)
  // Replies count as comments: 24 are left after the deletion, and there are 7 replies.
  expect(meta).toEqual({ all_applauses: 31, my_applauses: 2, total_comments: 24 + 7 })

  // Of the 24 left, pages of ten put 10 on the second and 4 on the third. With the ten read
  // before, deleted one included, that makes 24 different ids out of 25.
  const rest = [...(await page(2)), ...(await page(3))]
  const seen = new Set([...first, ...rest].map((comment) => comment.id))
  // The eleventh has moved to the first page.
  expect([rest.length, seen.size]).toEqual([14, 24])

  expect((await ask('POST', comments, { text: 'Voltei!' })).data.attributes.text).toBe('Voltei!')
  await ask('POST', `${comments}/${first[1].id}/replies`, { text: 'Isso!' })
  const counter = await ask('GET', `courses/1/course_cards/${id}/my_comment_replies_counter`)
  expect(counter.data).toMatchObject({ meta: { comment_reply_count: 1 } })
  const { data: people } = await ask<(Resource & { meta: object })[]>(
    'GET',
    `courses/1/course_cards/${id}/users?sort=-_total_applauses&page[size]=5`,
  )
  expect(people.map(({ meta }) => meta)).toEqual(
    [7, 5, 4, 3, 3].map((total_applauses) => ({ total_applauses })),
  )

  // A date far ahead closes the activity again, even to somebody who has commented there before.
  sample.world.courseCards.update({ id }, { publishedAt: '2999-01-01' })
  expect((await ask('POST', comments, { text: 'Cheguei antes!' })).status).toBe(403)
})

test('an editor builds a course, and what is taken out leaves no gap', async () => {
  const ask = await signIn('editora')
  const add = async (path: string, attributes: object) => (await ask('POST', path, attributes)).data.id
  const course = `courses/${await add('courses', { name: 'Novo curso', style_type: 'color', style_value: '#106094' })}`
  const [first, second] = [
    await add(`${course}/course_mods`, { name: 'Um', description: '' }),
    await add(`${course}/course_mods`, { name: 'Dois', description: '' }),
  ]
  // Putting `Dois` first moves `Um` to position 2. After `Dois` is deleted, `Um` has to be back at
  // 1, which shows that the gap was closed.
  await ask('PUT', `${course}/course_mods/reorder`, { sorted_ids_array: [Number(second), Number(first)] })
  await ask('DELETE', `${course}/course_mods/${second}`)

  const card = `${course}/course_mods/${first}/course_cards/${await add(`${course}/course_mods/${first}/course_cards`, { card_type: 'question' })}`
  const question = `${card}/questions/${await add(`${card}/questions`, { text: '', kind: 'ab_columns' })}`
  const theme = await add(`${question}/choices`, { text: 'Tema', percent: 0, b_column: false })
  const item = await add(`${question}/choices`, { text: '', percent: 1, b_column: true })
  const sent = { id: item, position: 2, meta: {}, text: 'Item', a_column_id: Number(theme) }
  await ask('PATCH', `${question}/choices/${item}`, sent)
  await ask('PATCH', card, { published_at: '2999-01-01', $question: {}, has_comments: { mandatory: true } })

  const { included } = await ask('GET', `${course}?include=course_mods.course_cards.question.choices`)
  // The list has to match in length as well, so the deleted module may not appear; the order is
  // module, card, question, choices.
  expect(included!.map(({ type, attributes }) => ({ type, ...attributes }))).toMatchObject([
    { type: 'course_mods', name: 'Um', position: 1 },
    { type: 'course_cards', published: false, has_comments: { mandatory: true } },
    { type: 'questions', kind: 'ab_columns' },
    { text: 'Tema', position: 1, b_column: false },
    { text: 'Item', position: 2, a_column_id: Number(theme) },
  ])
  expect((await (await signIn('professor'))('PUT', course, { name: 'Meu' })).status).toBe(403)
  expect((await ask('DELETE', course)).status).toBe(204)
  expect(sample.world.choices.find(Number(item))).toBeUndefined()
})

test('an old position that is sent along spoils the order, and what makes no sense is refused', async () => {
  const { world } = sample
  const ask = await signIn('editora')
  const course = 'courses/1'
  const mods = () =>
    byPosition(world.courseMods.where('courseId', 1)).map(({ id, position }) => [position, id])
  const [[, first], [, second], ...rest] = mods()
  expect((await ask('PUT', `${course}/course_mods/${second}`, { position: 1 })).status).toBe(200)
  // Position 1 moves the second module to the front and the first down to 2; those after them stay
  // where they were.
  expect(mods()).toEqual([[1, second], [2, first], ...rest])

  // Leaves out questions without a card, since the card makes up part of the path.
  const [placement] = world.questions.where('kind', 'placement').filter(({ courseCardId }) => courseCardId)
  const [columns] = world.questions.where('kind', 'ab_columns')
  const [foreign] = world.choices.where('questionId', columns.id)
  const [choice] = world.choices.where('questionId', placement.id)
  const card = world.courseCards.get(placement.courseCardId!)
  const cards = `${course}/course_mods/${card.courseModId}/course_cards`
  const question = `${cards}/${card.id}/questions/${placement.id}`
  // A wrong value gives 422, a body without the expected list 400, and a choice from elsewhere
  // 404. The number sent as text, '90', is refused, not converted.
  const refusals: [string, string, object, number][] = [
    ['POST', 'courses', { style_type: 'color' }, 422],
    ['PUT', course, { name: ' ' }, 422],
    ['PUT', course, { instructors: [{ name: '', thumb_url: null }] }, 422],
    ['DELETE', 'courses/9', {}, 422],
    ['POST', `${course}/course_mods`, { description: 'Sem nome' }, 422],
    ['PUT', `${course}/course_mods/${first}`, { name: '' }, 422],
    ['PUT', `${course}/course_mods/reorder`, { ordered_ids: [first] }, 400],
    ['POST', cards, { card_type: 'placement' }, 422],
    ['PATCH', `${cards}/${card.id}`, { published_at: '07/02/2031' }, 422],
    ['PATCH', `${cards}/${card.id}`, { template_file_url: 'https://escola.example/gabarito.pdf' }, 422],
    ['POST', `${cards}/${card.id}/questions`, { kind: 'form' }, 422],
    ['PATCH', `${question}/choices/${choice.id}`, { percent: '90' }, 422],
    ['PATCH', `${question}/choices/${choice.id}`, { a_column_id: foreign.id }, 404],
  ]
  // Path and attributes stand on both sides so that a failing check shows which request it was.
  for (const [method, path, attributes, status] of refusals)
    expect({ path, attributes, ...(await ask(method, path, attributes)) }).toMatchObject({
      path,
      attributes,
      status,
    })

  const { data: upload } = await ask('POST', 'uploads', { file_name: 'gabarito.pdf' })
  // What precedes the query is the address of the file. A template is accepted from there, whereas
  // one from another address was refused above.
  const [template_file_url] = String(upload.attributes.signed_url).split('?')
  expect((await ask('PATCH', `${cards}/${card.id}`, { template_file_url })).status).toBe(200)
})

test('a cycle starts once each result has courses, and keeps them while it runs', async () => {
  const { world } = sample
  const ask = await signIn('editora')
  const [{ id: levelingFormId }] = world.levelingForms.where('name', 'Tecnologia na sala de aula')
  const [cycle] = world.cycles.where('name', 'Horta na escola')
  world.cycles.update(cycle, { levelingFormId })
  for (const stage of world.cycleStages.where('cycleId', cycle.id))
    if (stage.kind === 'Leveling' || stage.kind === 'CourseStage')
      world.cycleStages.update(stage, {
        active: true,
        duration: 5,
        configuration: { courseByLeveling: stage.kind === 'CourseStage' },
      })
  const start = async () => (await ask('PUT', `cycles/${cycle.id}`, { initiated: true })).status
  const sets = `cycles/${cycle.id}/cycle_courses`
  const courses = { data: [{ type: 'courses', id: 1 }] }
  const choose = async (id: number | null) => {
    const leveling_form_rule = { data: { type: 'leveling_form_rules', id } }
    return ask.send('POST', `institutions/1/${sets}`, {
      data: { relationships: { courses, leveling_form_rule } },
    })
  }

  const [first, ...others] = world.levelingFormRules.where('levelingFormId', levelingFormId)
  // A set without a rule is chosen too. The first rule is left out, and so the start is refused
  // until it has courses of its own.
  for (const { id } of [{ id: null }, ...others]) expect((await choose(id)).status).toBe(200)
  expect(await start()).toBe(422)
  const { body } = await choose(first.id)
  expect(await start()).toBe(200)
  const list = `${sets}/${body.data.id}/relationships/courses`
  const data = encodeURIComponent(JSON.stringify({ type: 'courses', id: 1 }))
  // While the cycle runs, its sets can neither lose nor gain a course.
  expect((await ask('DELETE', `${list}?data[]=${data}`)).status).toBe(422)
  expect((await ask.send('POST', `institutions/1/${list}`, courses)).status).toBe(422)

  // Once the cycle no longer uses the form, deleting a rule takes along the set of courses chosen
  // for it.
  world.cycles.update(cycle, { levelingFormId: null })
  await ask('DELETE', `leveling_forms/${levelingFormId}/leveling_form_rules/${first.id}`)
  expect(world.cycleCourses.where('levelingFormRuleId', first.id)).toEqual([])
})

test('a group is invited with all below it, but for what was taken out', async () => {
  const { world } = sample
  const ask = await signIn('editora')
  const idOf = (name: string) => world.groups.where('name', name)[0].id
  const place = 'courses/13/participant'
  const invite = async (role: string, names: string[], excluded = '') =>
    await ask.send('PUT', `institutions/1/courses/13/${role}/relationships/groups`, {
      data: names.map((name) => ({ type: 'groups', id: idOf(name) })),
      excluded_ids: excluded,
    })
  const learner = await signIn('professor')
  const isOpen = async () => (await learner('GET', 'courses/13')).status === 200

  // Taking out the participants leaves the grader alone, and closes the course to professor.
  expect((await ask('DELETE', `${place}/relationships/groups`)).meta).toEqual({
    role_count: { participant: 0, grader: 1 },
  })
  expect(await isOpen()).toBe(false)
  const { body } = await invite('participant', ['Alfabetização'], String(idOf('Turma da manhã')))
  expect(body.meta).toEqual({ role_count: { participant: 3, grader: 1 } })
  expect(await isOpen()).toBe(false)
  const { data } = await ask<(Resource & { meta: object })[]>('GET', `${place}/groups?page[size]=100`)
  const marks = ['Alfabetização', 'Turma da manhã', 'Turma da tarde'].map(
    (name) => data.find(({ id }) => id === String(idOf(name)))!.meta,
  )
  // The parent is partly chosen because one group below it is out: Turma da manhã, which is also
  // why professor still can't open the course.
  expect(marks).toMatchObject([{ indeterminate: true }, { selected: false }, { selected: true }])

  // The group left out as participants comes in as graders, and with it professor.
  await invite('grader', ['Turma da manhã'])
  expect((await learner('GET', 'courses/13')).data.attributes.user_role).toBe('grader')
  expect((await invite('author', [])).status).toBe(404)
})

test('the service for link previews embeds pages, but for one, and mustn’t learn who asks', async () => {
  const ask = async (url: string, headers = {}) => {
    const query = new URLSearchParams({ url, key: 'sample', omit_script: 'true' })
    return (await fetch(`${sample.url}/api/oembed?${query}`, { headers })).json()
  }
  expect(await ask('https://escola.example/jogo')).toMatchObject({
    type: 'rich',
    html: expect.stringContaining('<iframe'),
  })
  expect(await ask('https://escola.example/mural')).toMatchObject({ type: 'link' })
  // With credentials in the header the service answers with errors, even for a page it would
  // embed.
  expect(await ask('https://escola.example/jogo', { Authorization: 'Bearer 1' })).toHaveProperty('errors')
})
