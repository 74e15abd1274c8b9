/*
 * Checks over HTTP who may grade, claim, approve and read what, by signing in as different people
 * of one sample server. The server is shared by the whole file and reset before each test, so a
 * test may change the data freely. Requests go through ask, with paths built from logins and card
 * ids; sample.world is used directly to look up ids and to bring about states that the tests don't
 * reach by a request.
 */
import { afterAll, beforeEach, expect, test } from 'vitest'
import { startSample } from './server'
import { signIn, type Resource } from './testClient'

const sample = await startSample({ quiet: true, numeric: true })
beforeEach(() => sample.reset())
afterAll(() => sample.close())

/**
 * Throws for a login without a user, so a misspelt name fails here and not as a puzzling status.
 */
const idOf = (login: string) => sample.world.users.where('email', `${login}@escola.example`)[0].id

/**
 * Signs in anew for each call, so one test can switch between people. An empty body spreads to
 * nothing and leaves just the status, which comes last so that no field of the body can replace
 * it.
 */
async function ask<Data = Resource>(login: string, method: string, path: string, attributes?: object) {
  const { call } = await signIn(sample, login)
  const { status, body } = await call<Data>(method, `institutions/1/${path}`, attributes)
  return { ...body, status }
}

/** The activities of a course that get a grade: of "Avaliação formativa" a question, a form and a link. */
const gradable = (course = 5) =>
  sample.world.courseMods
    .where('courseId', course)
    .flatMap(({ id }) => sample.world.courseCards.where('courseModId', id))
    .filter(({ id, cardType }) => {
      // Only the first question of a card counts. A card without questions yields undefined here
      // and passes only as an external activity.
      const kind = sample.world.questions.where('courseCardId', id)[0]?.kind
      return cardType === 'external_activity' || kind === 'open_question' || kind === 'form'
    })
    .map(({ id }) => id)

const gradeOf = (login: string, card: number, course = 5) =>
  `users/${idOf(login)}/courses/${course}/course_cards/${card}/course_card_evaluateds`
const evaluationOf = (login: string) => `users/${idOf(login)}/courses/5/course_evaluations`

/**
 * The line break and the "<" are there on purpose: the grade is compared whole when it is read
 * back, so altered or escaped text would fail.
 */
const grade = { percent: 80, text: 'Gostei da pergunta.\n5 < 6' }
const end = { finished_at: new Date().toISOString() }

// Each row names the sender, the method, the participant, the position in gradable() and the
// expected status. POST gives a first grade and PUT changes one, hence 404 for a PUT where none
// exists and 422 for a second POST. The data is reset between rows, so a grade from one row
// doesn't affect the next.
test.each([
  ['gestora', 'POST', 'aline.cardoso', 0, 200],
  ['gestora', 'POST', 'bruna.camargo', 2, 200],
  ['gestora', 'POST', 'bruna.camargo', 0, 422],
  // The other moderator has taken him on.
  ['gestora', 'POST', 'davi.leal', 0, 403],
  ['mentora', 'POST', 'davi.leal', 0, 200],
  // Nothing is answered yet.
  ['gestora', 'POST', 'professor', 0, 403],
  ['gestora', 'PUT', 'adriana.lopes', 0, 200],
  ['mentora', 'PUT', 'adriana.lopes', 0, 403],
  // It is over.
  ['gestora', 'PUT', 'elisa.marques', 0, 403],
  ['gestora', 'PUT', 'aline.cardoso', 0, 404],
  ['admin', 'POST', 'aline.cardoso', 0, 403],
  ['editora', 'PUT', 'adriana.lopes', 0, 403],
  ['aline.cardoso', 'POST', 'aline.cardoso', 0, 403],
])('%s sends a grade by %s to %s for activity %i: %i', async (login, method, person, index, status) => {
  const path = gradeOf(person, gradable()[index])
  expect((await ask(login, method, path, grade)).status).toBe(status)
  if (status !== 200) return
  // Read as admin, who may see a grade although the table refuses him to give one.
  const { data } = await ask('admin', 'GET', path)
  expect(data.attributes).toEqual({ ...grade, grader_role: 'grader' })
})

test('who comes second reads that somebody was faster, until that moderator has left', async () => {
  // Claims a participant by creating an evaluation without any fields.
  const claim = async (login: string, person: string) =>
    (await ask(login, 'POST', evaluationOf(person), {})).status
  expect(await claim('editora', 'aline.cardoso')).toBe(403)
  // The order matters: the awaits run from left to right, so mentora is first and gestora gets
  // 422. That differs from the 403 for editora, who may not claim at all.
  expect([await claim('mentora', 'aline.cardoso'), await claim('gestora', 'aline.cardoso')]).toEqual([
    200, 422,
  ])
  const [answer] = gradable()
  // The claim also blocks single grades, here with 403.
  expect((await ask('gestora', 'POST', gradeOf('aline.cardoso', answer), grade)).status).toBe(403)

  const [mentoring] = sample.world.groups.where('name', 'Mentoria')
  // Only the group's invitation to course 5 is removed. The evaluation mentora created isn't
  // touched here, yet it no longer counts: the next read gives null, and gestora can grade and
  // claim.
  for (const row of sample.world.invitedGroups.where('courseId', 5))
    if (row.groupId === mentoring.id) sample.world.invitedGroups.remove(row)
  expect((await ask('gestora', 'GET', evaluationOf('aline.cardoso'))).data).toBeNull()
  expect((await ask('gestora', 'POST', gradeOf('aline.cardoso', answer), grade)).status).toBe(200)
  expect(await claim('gestora', 'aline.cardoso')).toBe(200)
})

test('an evaluation ends once all is graded, by whoever has the participant or an administrator', async () => {
  const { world } = sample
  const finish = async (login: string, person: string) => {
    // Expects the participant to have an evaluation already; without one the destructuring throws.
    const [{ id }] = world.courseEvaluations.where('userId', idOf(person))
    return (await ask(login, 'PUT', `${evaluationOf(person)}/${id}`, end)).status
  }
  // Two different refusals: mentora doesn't have this participant, while gestora has hers but one
  // activity is still without a grade.
  expect([await finish('mentora', 'adriana.lopes'), await finish('gestora', 'bruna.camargo')]).toEqual([
    403, 422,
  ])
  expect(await finish('admin', 'adriana.lopes')).toBe(200)

  // The last grade missing. The card at position 0 already has one, as the 422 in the table above
  // shows.
  await ask('gestora', 'POST', gradeOf('bruna.camargo', gradable()[2]), grade)
  const own = `courses/5/participants?filter[course_evaluations.grader_id][eq]=${idOf('gestora')}&filter[course_evaluations.finished_at][isnull]=`
  const open = async () =>
    (await ask<(Resource & { meta: object })[]>('gestora', 'GET', own)).data.map(({ meta }) => meta)
  // gradable() holds a fourth card, but the total is 3 because that one isn't open yet.
  const all = { total_activities: 3, participant_answered: 3, grader_evaluated: 3, course_evaluated: false }
  expect(await open()).toEqual([all])
  // Names no participant: it ends the grader's open evaluations in the course together, and the
  // list above is empty afterwards.
  expect((await ask('gestora', 'PUT', 'courses/5/grader/course_evaluations', end)).status).toBe(204)
  expect(await open()).toEqual([])

  // What opens later doesn't reopen it, and is graded nevertheless.
  const [, , , late] = gradable()
  const userId = idOf('bruna.camargo')
  // Opens the card. The record view added next stands for the participant's answer, without which
  // the grade would be refused with 403.
  world.courseCards.update({ id: late }, { publishedAt: null })
  world.recordViews.add({ courseCardId: late, userId, finishedAt: new Date(), percent: null, recurrency: 1 })
  // After the end a missing grade can still be given, but once given it can't be changed.
  expect((await ask('gestora', 'POST', gradeOf('bruna.camargo', late), grade)).status).toBe(200)
  expect((await ask('gestora', 'PUT', gradeOf('bruna.camargo', late), grade)).status).toBe(403)
})

test('a list that gets shorter with each grade shows everybody once', async () => {
  const [card] = gradable()
  const place = `courses/5/grader/course_cards/${card}`
  // Lists only participants without a grade for this card, so everyone graded below drops out of
  // the next answer.
  const waiting = `${place}/users?include=answers&page[size]=10&sort=records.finished_at&filter[course_card_evaluateds.id][isnull]=`
  const { meta } = await ask('gestora', 'GET', `${place}/stats`)
  const seen: string[] = []
  for (;;) {
    // Asks for the first page each time instead of following links.next: the ten just graded are
    // gone from the list, so a second page would skip ten who still wait.
    const { data, included, links } = await ask<Resource[]>('gestora', 'GET', waiting)
    if (!data.length) break
    // There is one included answer per participant. seen.length is 0 in the first round and 10 in
    // the second, so a next link is expected in the first round only.
    expect([included!.length, Boolean(links.next)]).toEqual([
      data.length,
      data.length === 10 && seen.length < 8,
    ])
    for (const { id } of data) {
      const path = `users/${id}/courses/5/course_cards/${card}/course_card_evaluateds`
      expect((await ask('gestora', 'POST', path, grade)).status).toBe(200)
      seen.push(id)
    }
  }
  // Makes sure that the list didn't fit on one page, or the test would prove nothing.
  expect(seen.length).toBeGreaterThan(12)
  // The first number rules out repeats, the second omissions; meta was read before any grading.
  expect([new Set(seen).size, seen.length]).toEqual([meta.waiting, meta.waiting])
  const { meta: after } = await ask('gestora', 'GET', `${place}/stats`)
  expect(after).toEqual({ waiting: 0, finished: Number(meta.finished) + seen.length })
})

test('a mentor grades by activity what stands in the stage, and ends it', async () => {
  const [first] = gradable(9)
  const [second] = gradable(10)
  // Addresses a grade by stage and card, without naming the participant.
  const stage = (card: number) => `course_stages/1072/course_cards/${card}/course_card_evaluateds`
  // Here meta lies inside the resource and not beside data, so it is unwrapped first.
  const toCorrect = async () => {
    const { meta } = await ask<Resource & { meta: object }>('mentora', 'GET', 'cycles/4').then(
      ({ data }) => data,
    )
    return meta
  }
  expect(await toCorrect()).toMatchObject({
    mentor_data: { total_activities_to_correct: 2, total_waiting_mentoring: 2 },
  })
  // With no grade yet, the stage's address answers 404 but the participant's 204.
  expect((await ask('mentora', 'GET', stage(first))).status).toBe(404)
  expect((await ask('mentora', 'GET', gradeOf('aline.cardoso', first, 9))).status).toBe(204)
  expect((await ask('gestora', 'POST', stage(first), grade)).status).toBe(403)
  expect((await ask('mentora', 'POST', gradeOf('aline.cardoso', first, 9), grade)).status).toBe(200)
  // Sent to the participant's address and read from the stage's: both lead to the same grade. The
  // role is mentor here, not grader as in course 5.
  expect((await ask('mentora', 'GET', stage(first))).data.attributes).toEqual({
    ...grade,
    grader_role: 'mentor',
  })
  // Refused while the second activity has no grade; the same request succeeds below once it has
  // one.
  expect((await ask('mentora', 'PUT', 'processes/72/finish_stage')).status).toBe(422)
  expect((await ask('mentora', 'POST', stage(second), grade)).status).toBe(200)
  const { data } = await ask<(Resource & { meta: object })[]>('mentora', 'GET', 'course_stages/1072/courses')
  expect(data.map(({ attributes, meta }) => [attributes.percent_finished_mentor, meta])).toEqual(
    Array(2).fill(['100.0', { cards_stats: { total: 1, finished_mentor: 1, finished_mentored: 1 } }]),
  )
  expect((await ask('mentora', 'PUT', 'processes/72/finish_stage')).status).toBe(200)
  // Both activities are done, so 2 to correct became 0, while those waiting for mentoring went
  // from 2 to 1 with the end of this stage.
  expect(await toCorrect()).toMatchObject({
    mentor_data: { total_activities_to_correct: 0, total_waiting_mentoring: 1 },
  })
})

test('others read a comment once it is approved, and only its author one that was refused', async () => {
  const [{ id: card }] = sample.world.courseCards.where('title', 'Ler junto')
  const comments = `courses/6/course_cards/${card}/comments`
  const add = async (text: string) => (await ask('professor', 'POST', comments, { text })).data.id
  const [good, bad] = [await add('Li com a turma ontem.'), await add('Vendo apostilas!')]
  const read = async (login: string) =>
    (await ask<Resource[]>(login, 'GET', comments)).data.map(({ id }) => id)
  // Before any decision the author sees both comments and others see none.
  expect([await read('professor'), await read('aline.cardoso')]).toEqual([[good, bad], []])

  const decide = async (login: string, id: string, approved: boolean) =>
    (await ask(login, 'POST', `${comments}/${id}/approval_comments`, { approved })).status
  expect(await decide('aline.cardoso', good, true)).toBe(403)
  // A decision is final: approving what was refused gives 422.
  expect([await decide('gestora', bad, false), await decide('gestora', bad, true)]).toEqual([204, 422])
  // Without a comment id, this approves what still waits in the whole activity.
  await ask('gestora', 'POST', `courses/6/course_cards/${card}/approval_comments`, { approved: true })
  // The author's list may hold further comments in any order. For aline.cardoso the refused one
  // stays hidden, so her 2 are the good one and one that was already waiting in the sample.
  expect([await read('professor'), (await read('aline.cardoso')).length]).toEqual([
    expect.arrayContaining([good, bad]),
    2,
  ])
  const place = `courses/6/grader/course_cards/${card}/participants`
  expect((await ask('gestora', 'GET', `${place}/stats`)).meta).toEqual({ waiting: 0, finished: 2 })
  const approved = await ask<Resource[]>(
    'gestora',
    'GET',
    `${place}/comments?filter[approval_comments.id][notnull]=`,
  )
  expect(approved.data).toHaveLength(2)
})

test('a mentor decides on comments of the mentored', async () => {
  // Finds the card by the text of its question, so no id has to be written down.
  const [{ courseCardId: card }] = sample.world.questions.where(
    'text',
    '<p>O que abre uma sequência didática?</p>',
  )
  const place = `cycles/4/mentor/courses/9/course_cards/${card}`
  const { data } = await ask<Resource[]>('mentora', 'GET', `${place}/approval/comments`)
  expect(data).toHaveLength(1)
  const path = `courses/9/course_cards/${card}/comments/${data[0].id}/approval_comments`
  // gestora decides on comments in course 6, but this one belongs to the mentor alone.
  expect((await ask('gestora', 'POST', path, { approved: true })).status).toBe(403)
  expect((await ask('mentora', 'POST', path, { approved: true })).status).toBe(204)
  expect((await ask('mentora', 'GET', `${place}/approval/stats`)).meta).toEqual({ waiting: 0, finished: 1 })
})

// Paths carry placeholders, which keeps ids out of the table and the test titles. Reading a
// participant doesn't imply grading: admin gets the list of participants but not the grader's
// list.
test.each([
  ['gestora', 'courses/5/participants', 200],
  ['admin', 'courses/5/participants', 200],
  ['professor', 'courses/5/participants', 403],
  ['professor', 'users/:aline/courses/5', 403],
  ['editora', 'users/:aline/courses/5', 200],
  ['gestora', 'users/:aline/courses/9', 200],
  ['mentora', 'users/:aline/courses/9', 200],
  ['professor', 'users/:aline/courses/9', 403],
  ['admin', 'courses/5/grader/course_cards/:card/users', 403],
  ['professor', 'courses/5/grader/course_cards/:card/users', 403],
  ['gestora', 'cycles/4/mentor/courses/9/course_cards/:other/users', 403],
  ['mentora', 'cycles/4/mentor/courses/9/course_cards/:other/users', 200],
])('%s asks for %s: %i', async (login, path, status) => {
  const filled = path
    .replace(':aline', String(idOf('aline.cardoso')))
    .replace(':card', String(gradable()[0]))
    .replace(':other', String(gradable(9)[0]))
  expect((await ask(login, 'GET', filled)).status).toBe(status)
})

test('a group is found with all below it, but for what was taken out', async () => {
  const { world } = sample
  const group = (name: string) => world.groups.where('name', name)[0].id
  // Takes the total from meta, so the page size doesn't limit the count.
  const count = async (query: string) =>
    (await ask('admin', 'GET', `courses/5/participants?page[size]=10&${query}`)).meta.total_count
  const all = await count('filter[group_ids][in]=')
  const top = `filter[group_ids][in]=${group('Ensino Fundamental')}`
  // Taking out the one class leaves 0 of 12, so all 12 belong to it and are found through the
  // group above.
  expect([await count(top), await count(`${top}&filter[group_ids][nin]=${group('Turma da manhã')}`)]).toEqual(
    [12, 0],
  )
  // The other branch holds everybody but those 12, so the two groups neither overlap nor leave
  // anyone out.
  expect(await count(`filter[group_ids][in]=${group('Rede municipal')}`)).toBe(Number(all) - 12)
})
