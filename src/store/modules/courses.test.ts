import { expect, test, vi } from 'vitest'
import { unsentName } from '@/domain/courseAnswers'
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
  await vi.waitFor(() => expect(answersOf(card.id)).toEqual([]))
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
  await read()
  const name = unsentName({ cardId: id, key: {} })
  expect(getters['unsentTexts/get']).toEqual({ [name]: '<p>Tarde demais</p>' })
  await dispatch('courses/sendAnswers')
  // The app begins anew.
  commit('unsentTexts/set', null as never)
  await read()
  expect(getters['unsentTexts/get'][name]).toBe('<p>Tarde demais</p>')
  await dispatch('unsentTexts/remove', [name])
  expect(getters['unsentTexts/get']).toEqual({})
  expect(sample.requests.filter(({ method, path }) => method !== 'GET' && /answers/.test(path))).toEqual([])
})
