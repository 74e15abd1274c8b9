import { expect, test, vi } from 'vitest'
import { findCard } from '@/domain/courses'
import { dropSaves } from '@/helpers/autosave'
import { rootStore } from '@/store'
import { idOf } from '../../../sample/resources/people'
import { sample, signIn } from '../../../testing/setup'

const { commit, dispatch, getters } = rootStore
const held = () => getters['courses/get']
const read = (courseId = held().id) => dispatch('courses/fetch', { courseId })

/** What is held must be what a later look at the server shows. */
async function expectStored() {
  // Lists count the modules and activities; the open course has them.
  const counted = { updatedAt: undefined, modCount: undefined, cardCount: undefined }
  const copy = () => JSON.parse(JSON.stringify({ ...held(), ...counted }))
  const before = copy()
  await read()
  expect(copy()).toEqual(before)
}

test('a new course goes unless a colleague has gone on with it', async () => {
  await signIn('editora')
  await dispatch('courses/fetchAll')
  const { courses, courseMods, invitedGroups } = sample.world
  const isThere = () => courses.where('name', 'Novo curso').length > 0
  const other = getters['courses/getAll'][0].id
  await dispatch('courses/create', { name: 'Novo curso', styleType: 'color', styleValue: '#106094' })
  const created = { ...held() }
  await read(other)

  const [mod] = courseMods.all
  const built = courseMods.add({ ...mod, courseId: created.id, id: undefined })
  await dispatch('courses/discard', created)
  expect(isThere()).toBe(true)
  courseMods.remove(built)
  const [invitation] = invitedGroups.where('role', 'participant').filter(({ courseId }) => courseId)
  const invited = invitedGroups.add({ ...invitation, courseId: created.id, id: undefined })
  await dispatch('courses/discard', created)
  expect(isThere()).toBe(true)
  invitedGroups.remove(invited)
  sample.next({ method: 'GET', path: new RegExp(`courses/${created.id}$`) }, { status: 500 })
  await dispatch('courses/discard', created)
  expect(isThere()).toBe(true)

  await dispatch('courses/discard', created)
  expect(isThere()).toBe(false)
  expect(held().id).toBe(other)
})

test('a course is made from nothing, put in order, and removed', async () => {
  await signIn('editora')
  await dispatch('courses/fetchAll')
  await dispatch('courses/create', { name: 'Novo curso', styleType: 'color', styleValue: '#106094' })
  const { id: courseId } = held()
  for (const name of ['Um', 'Dois', 'Três'])
    await dispatch('courses/mods/create', { courseId, modData: { name, description: '' } })
  const [first, second, third] = held().$courseMods.map(({ id }) => id)
  await dispatch('courses/mods/reorder', { courseId, sortedIds: [third, first, second] })
  const modData = { ...held().$courseMods[0], name: 'Começo', published: true }
  // Something between the page and the server can't find it.
  sample.next({ method: 'PUT', path: /course_mods/ }, { status: 404 })
  await dispatch('courses/mods/update', { courseId, modData })
  await dispatch('courses/mods/delete', { courseId, modId: first })
  expect(held().$courseMods.map(({ name, position }) => `${position} ${name}`)).toEqual([
    '1 Começo',
    '2 Dois',
  ])
  const listed = () => getters['courses/getAll'].find(({ id }) => id === courseId)
  commit('courses/listCourse')
  expect(listed()).toMatchObject({ modCount: 2, isComplete: false })

  const mod = { courseId, modId: third }
  for (const card_type of ['guidance', 'question'])
    await dispatch('courses/cards/create', { ...mod, params: { card_type } })
  const [guidance, question] = held().$courseMods[0].$courseCards
  await dispatch('courses/cards/update', { ...mod, cardId: guidance.id, params: { title: 'Leia' } })
  const card = { ...mod, cardId: question.id }
  await dispatch('courses/questions/createQuestion', { ...card, params: { text: '', kind: 'ab_columns' } })
  const place = { ...card, questionId: question.$question!.id }
  for (const b_column of [false, true])
    await dispatch('courses/questions/createChoice', { ...place, params: { text: '', b_column } })
  const [theme, item] = question.$question!.$choices!
  await dispatch('courses/questions/updateChoice', {
    ...place,
    choiceId: item.id,
    params: { text: 'Item', a_column_id: theme.id },
  })
  await dispatch('courses/questions/updateQuestion', { ...place, params: { text: '<p>Qual?</p>' } })
  expect(question.$question).toMatchObject({ text: '<p>Qual?</p>', $choices: [{}, { aColumnId: theme.id }] })
  await expectStored()

  await dispatch('courses/update', {
    ...held(),
    published: true,
    instructors: [{ name: 'Ana', thumbUrl: null }],
  })
  await expectStored()
  await dispatch('courses/cards/delete', { ...mod, cardId: guidance.id })
  await read()
  expect(held().$courseMods[0].$courseCards).toMatchObject([{ position: 1 }])
  await dispatch('courses/delete', courseId)
  expect(listed()).toBeUndefined()

  const used = sample.world.cycleCourses.all.flatMap(({ courseIds }) => courseIds)[0]
  await expect(dispatch('courses/delete', used)).rejects.toThrow('faz parte de um processo de formação')
})

const answersOf = (cardId: number) =>
  held()
    .$courseMods.flatMap(({ $courseCards }) => $courseCards)
    .find(({ id }) => id === cardId)!.$answers!

test('what was written without an answer shows, and the next try takes it over', async () => {
  await signIn('editora')
  await dispatch('courses/fetch', { courseId: 8 })
  const mods = () => held().$courseMods.map(({ name }) => name)
  const before = mods()
  const addMod = () =>
    dispatch('courses/mods/create', { courseId: 8, modData: { name: 'Coro', description: '' } })
  sample.next({ method: 'POST', path: /course_mods$/ }, { lose: true })
  await expect(addMod()).rejects.toBeDefined()
  await vi.waitFor(() => expect(mods()).toEqual([...before, 'Coro']))
  await addMod()
  expect(mods()).toEqual([...before, 'Coro'])

  const mod = () => held().$courseMods.at(-1)!
  const addCard = () =>
    dispatch('courses/cards/create', { courseId: 8, modId: mod().id, params: { card_type: 'guidance' } })
  sample.next({ method: 'POST', path: /course_cards$/ }, { lose: true })
  await expect(addCard()).rejects.toBeDefined()
  await addCard()
  expect(mod().$courseCards).toHaveLength(1)
  await addCard()
  expect(mod().$courseCards).toHaveLength(2)
  expect(sample.world.courseCards.where('courseModId', mod().id)).toHaveLength(2)

  sample.next({ method: 'PUT', path: /course_mods/ }, { lose: true })
  const modData = { ...mod(), published: true }
  await expect(dispatch('courses/mods/update', { courseId: 8, modData })).rejects.toBeDefined()
  await vi.waitFor(() => expect(mod().published).toBe(true))
})

test('two quick picks and a lost answer end in one answer, the last one', async () => {
  await signIn('professor')
  await read(1)
  const card = held().$courseMods[1].$courseCards.find(({ $question }) => $question?.kind === 'placement')!
  const [one, other] = card.$question!.$choices!
  const pick = (value: number | null) =>
    dispatch('courses/answer', { cardId: card.id, key: {}, field: 'choiceId', value })

  sample.next({ method: 'POST', path: /answers$/ }, { lose: true })
  await pick(one.id)
  await vi.waitFor(() => expect(sample.requests.at(-1)!.method).toBe('GET'))
  await vi.waitFor(() => expect(answersOf(card.id)).toMatchObject([{ choiceId: one.id }]))
  await pick(other.id)
  await pick(one.id)
  expect(answersOf(card.id)).toMatchObject([{ choiceId: one.id }])
  await dispatch('courses/sendAnswers')
  await read()
  expect(answersOf(card.id)).toMatchObject([{ choiceId: one.id }])
  expect(sample.world.courseAnswers.where('courseCardId', card.id)).toHaveLength(1)
})

/** On another device. */
function finish(courseCardId: number, userId: number) {
  const { recordViews } = sample.world
  for (const view of recordViews.where('courseCardId', courseCardId)) recordViews.remove(view)
  recordViews.add({ courseCardId, userId, finishedAt: new Date(), percent: 0, recurrency: 1 })
}
const openQuestion = () =>
  held()
    .$courseMods.flatMap(({ $courseCards }) => $courseCards)
    .find(({ $question, finished }) => $question?.kind === 'open_question' && !finished)!
const write = (cardId: number, value: string) =>
  dispatch('courses/answer', { cardId, key: {}, field: 'text', value, pause: 60_000 })

test('what waits of a course stands in no course of a participant, and outlives a look at one', async () => {
  await signIn('admin')
  await read(1)
  const { id } = openQuestion()
  await write(id, '<p>Meu</p>')
  const userId = idOf(sample.world, 'professor')
  finish(id, userId)
  await dispatch('courses/fetch', { courseId: 1, path: `users/${userId}/courses/1` })
  expect(findCard(held(), id)).toMatchObject({ finished: true })
  expect(answersOf(id).map(({ text }) => text)).not.toContain('<p>Meu</p>')
  await read(1)
  expect(answersOf(id)).toMatchObject([{ text: '<p>Meu</p>' }])
  dropSaves()
})

test('a text that comes too late for its activity stays until its writer removes it, and is not sent', async () => {
  await signIn('professor')
  await read(1)
  const { id } = openQuestion()
  await write(id, '<p>Tarde demais</p>')
  finish(id, getters.getUser.id!)
  await expect(dispatch('courses/sendAnswers', [id])).rejects.toBeDefined()
  await read()
  const unsent = () => Object.values(getters['unsentTexts/get'])
  expect(unsent()).toEqual(['<p>Tarde demais</p>'])
  await dispatch('endSession')
  await signIn('professor')
  await dispatch('courses/takeUpAnswers')
  await read(1)
  expect(unsent()).toEqual(['<p>Tarde demais</p>'])
  await dispatch('unsentTexts/remove', Object.keys(getters['unsentTexts/get']))
  expect(unsent()).toEqual([])
  expect(sample.requests.filter(({ method, path }) => method !== 'GET' && /answers/.test(path))).toEqual([])
})

test('what is written for an activity that is deleted is shown to its writer, saved or not', async () => {
  await signIn('professor')
  await read(1)
  const { id } = openQuestion()
  const { courseCards } = sample.world
  await write(id, '<p>Na escola</p>')
  await dispatch('courses/sendAnswers', [id])
  // What was saved is no longer told from what was read.
  await read()
  courseCards.remove(courseCards.get(id))
  await read()
  expect(getters.getDialogInfo.content).toContain('Na escola')
  expect(Object.values(getters['unsentTexts/get'])).toEqual(['<p>Na escola</p>'])

  await read(6)
  const other = openQuestion().id
  await write(other, '<p>No celular</p>')
  await dispatch('endSession')
  courseCards.remove(courseCards.get(other))
  await signIn('professor')
  await dispatch('courses/takeUpAnswers')
  await vi.waitFor(() => expect(getters.getDialogInfo.content).toContain('No celular'))
  await expect(dispatch('courses/sendAnswers')).resolves.toBeUndefined()
})

test('a text waits while its module is switched off, and its writer reads so', async () => {
  await signIn('professor')
  await read(1)
  const { id } = openQuestion()
  const { courseCards, courseMods, courseAnswers } = sample.world
  const mod = courseMods.get(courseCards.get(id).courseModId)
  // The line was down before.
  sample.next({ path: /courses\/1$/ }, { drop: true })
  await write(id, '<p>Logo volta</p>')
  await expect(dispatch('courses/sendAnswers', [id])).rejects.toBeDefined()
  courseMods.update(mod, { published: false })
  await expect(dispatch('courses/sendAnswers', [id])).rejects.toThrow('volta com ela')
  expect(getters.getAlerts.map(({ html }) => html).join()).toContain('Seu texto está guardado')
  courseMods.update(mod, { published: true })
  await dispatch('courses/sendAnswers', [id])
  expect(courseAnswers.where('courseCardId', id).map(({ text }) => text)).toContain('<p>Logo volta</p>')
})

test.each([true, false])(
  'a text whose cycle is gone, while the course is open to all: %s',
  async (isOpen) => {
    await signIn('professor')
    const { courses, growthProcesses, courseAnswers } = sample.world
    courses.update(courses.get(9), { public: isOpen })
    await dispatch('courses/fetch', { courseId: 9, path: 'course_stages/1071/courses/9', isLearning: true })
    const { id } = openQuestion()
    await write(id, '<p>No ciclo</p>')
    commit('courses/resetCourse')
    growthProcesses.remove(growthProcesses.get(71))
    await dispatch('courses/sendAnswers').catch(() => {})
    const texts = courseAnswers.where('courseCardId', id).map(({ text }) => text)
    expect(texts.includes('<p>No ciclo</p>')).toBe(isOpen)
    // Nowhere else could its writer read it.
    expect(Object.values(getters['unsentTexts/get']).includes('<p>No ciclo</p>')).toBe(!isOpen)
  },
)

test('what waits outlasts the session, and neither replaces what another device has written since', async () => {
  await signIn('professor')
  await read(1)
  const cards = held().$courseMods.flatMap(({ $courseCards }) => $courseCards)
  const find = (kind: string) =>
    cards.find(({ $question, finished }) => $question?.kind === kind && !finished)!
  const [written, picked] = [find('open_question'), find('placement')]
  const [one, other] = picked.$question!.$choices!
  const userId = getters.getUser.id!
  const answers = sample.world.courseAnswers
  const give = (card: typeof picked, field: 'text' | 'choiceId', value: string | number) =>
    dispatch('courses/answer', { cardId: card.id, key: {}, field, value })
  const stored = (card: typeof picked) =>
    answers.where('courseCardId', card.id).find((one) => one.userId === userId)

  await give(written, 'text', '<p>Na escola</p>')
  await give(picked, 'choiceId', one.id)
  await dispatch('courses/sendAnswers')
  for (const path of [/answers/, /answers/]) sample.next({ method: 'PATCH', path }, { drop: true })
  await give(written, 'text', '<p>Na escola</p><p>No celular</p>')
  await expect(dispatch('courses/sendAnswers')).rejects.toBeDefined()
  await dispatch('endSession')
  const lost = 'As últimas alterações não foram salvas.'
  expect(getters.getAlerts.map(({ html }) => html)).not.toContain(lost)

  answers.update(stored(written)!, { text: '<p>Na escola</p><p>Na mesa</p>' })
  answers.update(stored(picked)!, { choiceId: other.id })
  await signIn('professor')
  await dispatch('courses/takeUpAnswers')
  const all = '<p>Na escola</p><p>No celular</p><p>Na mesa</p>'
  await vi.waitFor(() => expect(stored(written)!.text).toBe(all))
  expect(stored(picked)!.choiceId).toBe(other.id)
})

test('a text that is saved again takes in what came from another device, though nobody came back to this one', async () => {
  await signIn('professor')
  await read(1)
  const { id } = openQuestion()
  const save = async (value: string) => {
    await write(id, value)
    await dispatch('courses/sendAnswers', [id])
  }
  await save('<p>No celular</p>')
  const answers = sample.world.courseAnswers
  const stored = () => answers.where('courseCardId', id).find(({ userId }) => userId === getters.getUser.id)!
  answers.update(stored(), { text: '<p>No celular</p><p>Na mesa</p>' })
  // Whoever presses on must have seen it.
  await expect(save('<p>No celular</p><p>E mais</p>')).rejects.toThrow('Confira antes de continuar')
  expect(stored().text).toBe('<p>No celular</p><p>E mais</p><p>Na mesa</p>')
  expect(answersOf(id)).toMatchObject([{ text: stored().text }])
})

test('each write carries what it is about, and leaves the rest to whoever wrote it', async () => {
  await signIn('editora')
  await read(1)
  const { courseMods, courses, questions, choices } = sample.world
  const [mod] = held().$courseMods
  const card = held()
    .$courseMods.flatMap(({ id: modId, $courseCards }) => $courseCards.map((each) => ({ ...each, modId })))
    .find(({ $question }) => $question?.kind === 'multiple_choice')!
  const question = card.$question!
  const [choice] = question.$choices!
  const place = { courseId: 1, modId: card.modId, cardId: card.id, questionId: question.id }
  courses.update(courses.get(1), { description: 'Nova' })
  courseMods.update(courseMods.get(mod.id), { name: 'Novo', description: 'Nova' })
  questions.update(questions.get(question.id), { text: '<p>Nova?</p>' })
  choices.update(choices.get(choice.id), { text: 'Nova' })

  await dispatch('courses/update', { id: 1, level: 'Médio' })
  await dispatch('courses/mods/update', { courseId: 1, modData: { id: mod.id, published: false } })
  await dispatch('courses/questions/updateQuestion', {
    ...place,
    params: { explanation: '<p>Porque sim.</p>' },
  })
  await dispatch('courses/questions/updateChoice', {
    ...place,
    choiceId: choice.id,
    params: { explanation: 'Isso.' },
  })
  expect(courses.get(1)).toMatchObject({ description: 'Nova', level: 'Médio' })
  expect(courseMods.get(mod.id)).toMatchObject({ name: 'Novo', description: 'Nova', published: false })
  expect(questions.get(question.id)).toMatchObject({
    text: '<p>Nova?</p>',
    explanation: '<p>Porque sim.</p>',
  })
  expect(choices.get(choice.id)).toMatchObject({ text: 'Nova', explanation: 'Isso.' })
})

test('a course that was made without an answer is taken over, and no other one', async () => {
  await signIn('editora')
  const create = () =>
    dispatch('courses/create', { name: 'Novo curso', styleType: 'color', styleValue: '#106094' })
  const made = () => sample.world.courses.where('name', 'Novo curso')
  // Nothing is listed yet, and one is there from before.
  commit('courses/setCourses', [])
  await create()
  commit('courses/setCourses', [])
  sample.next({ method: 'POST', path: /courses$/ }, { lose: true })
  await expect(create()).rejects.toBeDefined()
  await create()
  expect(made().map(({ id }) => id)).toEqual([expect.any(Number), held().id])
})

test('while one course waits to be read again, another one is', async () => {
  await signIn('editora')
  const rename = (courseId: number) =>
    dispatch('courses/mods/update', { courseId, modData: { id: held().$courseMods[0].id, name: 'Outro' } })
  const loseOne = () => sample.next({ method: 'PUT', path: /course_mods/ }, { lose: true })
  await read(1)
  loseOne()
  sample.next({ method: 'GET', path: /courses\/1$/ }, { status: 503 })
  await expect(rename(1)).rejects.toBeDefined()
  await read(8)
  loseOne()
  await expect(rename(8)).rejects.toBeDefined()
  await vi.waitFor(() => expect(held().$courseMods[0].name).toBe('Outro'), 3000)
})

test('a grade that is given while the course is being read stays on screen', async () => {
  await signIn('mentora')
  const place = { courseId: 9, path: 'course_stages/1072/courses/9', isLearning: false }
  await dispatch('courses/fetch', place)
  const answered = () =>
    held()
      .$courseMods.flatMap((mod) => mod.$courseCards)
      .at(-1)!
  const answer = { courseId: 9, cardId: answered().id, stageId: 1072 }
  const change = { was: undefined, mine: { text: 'Muito bem', percent: 80 } }
  let arrive = () => {}
  const until = new Promise<void>((resolve) => (arrive = resolve))
  sample.next({ path: /courses\/9$/ }, { until })
  const { length } = sample.requests
  const reading = dispatch('courses/fetch', place)
  await vi.waitFor(() => expect(sample.requests.length).toBeGreaterThan(length))
  await dispatch('courses/evaluations/evaluate', { answer, change, isModerator: false })
  arrive()
  await reading
  expect(answered().finishedMentor).toBe(true)
})
