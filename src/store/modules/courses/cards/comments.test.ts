import { beforeEach, expect, test } from 'vitest'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../../testing/setup'
import type { About } from './comments'

const { commit, dispatch, getters } = rootStore

/** Activities of course 1: the first has 25 comments and 12 people who applaud. */
let welcome: About
let reading: About

const shown = () => getters['courses/cards/comments/get']
const texts = () => shown().items.map(({ text }) => text)
const open = (about: About) => commit('courses/cards/comments/reset', about)
const readOn = (about: About) => dispatch('courses/cards/comments/fetch', about)

/** The next request of this kind waits. */
function hold(method: string, path: RegExp) {
  let answer = () => {}
  sample.next({ method, path }, { until: new Promise<void>((done) => (answer = done)) })
  return () => answer()
}
const moment = () => new Promise((resolve) => setTimeout(resolve, 100))

beforeEach(async () => {
  await signIn('professor')
  await dispatch('courses/fetch', { courseId: 1 })
  const [first, second] = getters['courses/get'].$courseMods[0].$courseCards
  welcome = { courseId: 1, cardId: first.id }
  reading = { courseId: 1, cardId: second.id }
  open(welcome)
})

test('nothing is missing or doubled where comments are written and deleted between two pages', async () => {
  const { courseComments } = sample.world
  const cardId = Number(welcome.cardId)
  const stored = () => courseComments.where('courseCardId', cardId).filter(({ parentId }) => !parentId)
  const [{ authorId }] = stored()

  await readOn(welcome)
  expect([texts().length, texts()[0], shown().hasMore]).toEqual([10, 'Boa semana a todas e todos!', true])
  const own = shown().items.find(({ text }) => text.startsWith('Dou aula'))!
  await dispatch('courses/cards/comments/delete', { ...welcome, commentId: own.id })
  const older = stored().map(({ id }) => id)
  // So many that the next page holds nothing new.
  for (let count = 0; count < 11; count++) {
    const createdAt = new Date()
    courseComments.add({ courseCardId: cardId, parentId: null, authorId, text: 'Oi!', createdAt })
  }
  const { id } = await dispatch('courses/cards/comments/create', { ...welcome, text: 'Cheguei!' })
  while (shown().hasMore) await readOn(welcome)
  const held = shown().items.map(({ id }) => id)
  expect(held).toHaveLength(new Set(held).size)
  expect(held).toEqual(expect.arrayContaining([...older, id]))
})

test('whoever reads old comments keeps them, however many are new, and misses none', async () => {
  await readOn(welcome)
  const oldest = Math.min(...shown().items.map(({ id }) => id))
  const { courseComments } = sample.world
  const courseCardId = Number(welcome.cardId)
  const { authorId } = courseComments.get(oldest)
  for (let count = 0; count < 25; count++)
    courseComments.add({ courseCardId, parentId: null, authorId, text: 'Oi!', createdAt: new Date() })
  await dispatch('courses/cards/comments/create', { ...welcome, text: 'Cheguei!' })
  await dispatch('courses/cards/comments/follow', welcome)
  expect(texts()).toHaveLength(36)
  expect(shown().items.at(-1)!.id).toBe(oldest)
  while (shown().hasMore) await readOn(welcome)
  const stored = courseComments.where('courseCardId', courseCardId).filter(({ parentId }) => !parentId)
  expect(texts()).toHaveLength(stored.length)
})

test('a page that was asked for before a deletion brings nothing back', async () => {
  await readOn(welcome)
  const own = shown().items.find(({ text }) => text.startsWith('Dou aula'))!
  open(welcome)
  const answer = hold('GET', /comments$/)
  const page = readOn(welcome)
  await moment()
  await dispatch('courses/cards/comments/create', { ...welcome, text: 'Cheguei!' })
  await dispatch('courses/cards/comments/delete', { ...welcome, commentId: own.id })
  answer()
  await page
  expect(texts()).toContain('Cheguei!')
  expect(texts().filter((text) => text.startsWith('Dou aula'))).toEqual([])
})

test('what is said belongs to the activity on which it was begun', async () => {
  const late = hold('GET', /comments$/)
  const former = readOn(welcome)
  const send = hold('POST', /comments$/)
  commit('courses/cards/comments/write', { about: welcome, text: 'Sobre as boas-vindas' })
  const sending = dispatch('courses/cards/comments/sendDraft', welcome)
  await moment()
  open(reading)
  await readOn(reading)
  late()
  send()
  await Promise.all([former, sending])
  expect(texts()).toHaveLength(2)

  open(welcome)
  await readOn(welcome)
  expect(texts()[0]).toBe('Sobre as boas-vindas')
  expect(getters['courses/cards/comments/getDraft'](welcome).text).toBe('')
})

test('a text that the server has not taken stays, and is sent once', async () => {
  const draft = () => getters['courses/cards/comments/getDraft'](welcome)
  commit('courses/cards/comments/write', { about: welcome, text: 'Bom dia!' })
  sample.next({ method: 'POST', path: /comments$/ }, { status: 500 })
  const send = () => dispatch('courses/cards/comments/sendDraft', welcome)
  await expect(send()).rejects.toMatchObject({ status: 500 })
  expect(draft()).toMatchObject({ text: 'Bom dia!', isSending: false })
  await Promise.all([send(), send()])
  expect(texts()).toEqual(['Bom dia!'])
})

test('answers come in pages of their own, and are counted', async () => {
  await readOn(welcome)
  const comment = shown().items.find(({ replyCount }) => replyCount === 7)!
  const answers = () => comment.$replies.items.length
  const more = () => dispatch('courses/cards/comments/fetchReplies', { ...welcome, comment })
  await more()
  expect([answers(), comment.$replies.hasMore]).toEqual([3, true])
  const place = { ...welcome, parentCommentId: comment.id }
  const { id } = await dispatch('courses/cards/comments/createReply', { ...place, text: 'Anotei!' })
  await more()
  await more()
  expect([answers(), comment.replyCount, comment.$replies.hasMore]).toEqual([8, 8, false])
  await dispatch('courses/cards/comments/deleteReply', { ...place, replyId: id })
  expect([answers(), comment.replyCount]).toEqual([7, 7])
  sample.world.courseComments.remove(sample.world.courseComments.get(comment.id))
  await expect(more()).rejects.toMatchObject({ status: 404 })
  expect(shown().items.map((other) => other.id)).not.toContain(comment.id)
})

test('whether somebody has said anything is not known when the check fails', async () => {
  const check = (about: About) =>
    Promise.all([
      dispatch('courses/cards/comments/didUserComment', about),
      dispatch('courses/cards/comments/didUserReply', about),
    ])
  expect(await check(welcome)).toEqual([true, false])
  expect(await check(reading)).toEqual([false, false])
  sample.next({ path: /comments$/ }, { status: 500 })
  await expect(check(welcome)).rejects.toMatchObject({ status: 500 })
})

test('whoever applauds stands among the others with all that the server has counted', async () => {
  const users = () => getters['courses/cards/applauses/getUsers']
  commit('courses/cards/applauses/resetUsers', welcome)
  await dispatch('courses/cards/applauses/fetchUsers', welcome)
  expect(users().items.map(({ meta }) => meta.totalApplauses)).toEqual([7, 5, 4, 3, 3])
  expect(await dispatch('courses/cards/applauses/create', welcome)).toBe(3)
  await dispatch('courses/cards/applauses/create', reading)
  while (users().hasMore) await dispatch('courses/cards/applauses/fetchUsers', welcome)
  expect(users().items).toHaveLength(12)
  const own = users().items.find(({ id }) => id === getters.getUser.id)!
  expect([own.name, own.meta.totalApplauses]).toEqual(['Rafael Tavares', 3])
})

test('a comment whose answer was lost is there once after the second try', async () => {
  const text = 'Vou experimentar na segunda-feira.'
  commit('courses/cards/comments/write', { about: reading, text })
  sample.next({ method: 'POST', path: /comments$/ }, { lose: true })
  await expect(dispatch('courses/cards/comments/sendDraft', reading)).rejects.toBeDefined()
  await dispatch('courses/cards/comments/sendDraft', reading)
  const stored = sample.world.courseComments.where('courseCardId', Number(reading.cardId))
  expect(stored.filter((comment) => comment.text === text)).toHaveLength(1)
})

test('whoever writes the same once more after an outage writes it twice', async () => {
  const text = 'Obrigado!'
  await dispatch('courses/cards/comments/create', { ...welcome, text })
  commit('courses/cards/comments/write', { about: welcome, text })
  sample.next({ method: 'POST', path: /comments$/ }, { drop: true })
  const send = () => dispatch('courses/cards/comments/sendDraft', welcome)
  await expect(send()).rejects.toBeDefined()
  await send()
  expect(texts()).toEqual([text, text])
})

test('what answers a comment that somebody has deleted stays, and can be said to all', async () => {
  await readOn(welcome)
  const { id } = shown().items[0]
  const parent = { id, author: 'Iara' }
  commit('courses/cards/comments/write', { about: welcome, text: 'Para você também!', parent })
  sample.world.courseComments.remove(sample.world.courseComments.get(id))
  const send = () => dispatch('courses/cards/comments/sendDraft', welcome)
  await expect(send()).rejects.toMatchObject({ status: 404 })
  expect(shown().items.map((comment) => comment.id)).not.toContain(id)
  await send()
  expect(texts()).toContain('Para você também!')
})

test('an answer goes to whom it was written, whoever is to be answered next', async () => {
  await readOn(welcome)
  const [first, second] = shown().items.map(({ id }) => ({ id, author: 'Iara' }))
  const draft = () => getters['courses/cards/comments/getDraft'](welcome)
  const change = (parent: typeof first) => commit('courses/cards/comments/write', { about: welcome, parent })
  commit('courses/cards/comments/write', { about: welcome, text: 'Anotei!', parent: first })
  sample.next({ method: 'POST', path: /replies$/ }, { status: 422 })
  const refused = dispatch('courses/cards/comments/sendDraft', welcome)
  change(second)
  await expect(refused).rejects.toBeDefined()
  expect(draft()).toMatchObject({ text: 'Anotei!', parent: first })
  const taken = dispatch('courses/cards/comments/sendDraft', welcome)
  change(second)
  await taken
  expect(draft()).toMatchObject({ text: '', parent: second })
})

test('nobody finds what somebody else was sending', async () => {
  const parent = { id: 1, author: 'Iara' }
  commit('courses/cards/comments/write', { about: welcome, text: 'Para você também!', parent })
  const answer = hold('POST', /replies$/)
  const sending = dispatch('courses/cards/comments/sendDraft', welcome).catch(() => {})
  await moment()
  await signIn('aline.cardoso')
  answer()
  await sending
  expect(getters['courses/cards/comments/getDraft'](welcome)).toEqual({ text: '', isSending: false })
})
