import { seed, type Row, type World } from '../kit'
import { judge } from './courseAnswers'
import { openCards, questionOf } from './courses'
import { applause, talk, written } from './courseTalk'
import { idOf } from './people'
import { byPosition } from './questions'

const LITERACY = 'Alfabetização na prática'
const SEQUENCE = 'Planejar uma sequência didática'
const GENRES = 'Gêneros textuais'

/** How many activities of a course somebody has finished: all of them, if there is no number. */
const progress: [login: string, course: string, count?: number][] = [
  ['professor', LITERACY, 8],
  ['professor', 'Matemática com jogos'],
  ['professor', 'Educação inclusiva', 2],
  ['professor', SEQUENCE, 2],
  ['aline.cardoso', SEQUENCE],
  ['aline.cardoso', GENRES],
  ['adriana.lopes', SEQUENCE],
  ['adriana.lopes', GENRES],
  ['aline.cardoso', LITERACY, 5],
  ['adriana.lopes', LITERACY, 5],
  ['bruna.camargo', LITERACY, 4],
  ['camila.rezende', LITERACY, 5],
  ['caio.rocha', LITERACY, 3],
  ['davi.leal', LITERACY, 2],
  ['elisa.marques', LITERACY, 1],
  ['felipe.azevedo', LITERACY, 1],
  ['elisa.marques', 'Contação de histórias', 3],
  ['caio.rocha', 'Contação de histórias', 1],
  ['gabriela.moura', 'Contação de histórias', 1],
]

/** Whose answers have their grades. */
const graded: [login: string, course: string][] = [
  ['professor', LITERACY],
  ['adriana.lopes', SEQUENCE],
  ['adriana.lopes', GENRES],
]

const MINUTE = 60 * 1000
const DAY = 24 * 60 * MINUTE
export const before = (time: number) => new Date(Date.now() - time)

const cardsIn = (world: World, name: string) => openCards(world, world.courses.where('name', name)[0])

const writtenOn = (world: World, card: Row) =>
  written[questionOf(world, card)?.text.replace(/<.*?>/g, '') ?? '']

type Answer = Parameters<World['courseAnswers']['add']>[0]

export function addAnswer(world: World, card: Row, userId: number, fields: Partial<Answer>) {
  const empty = { choiceId: null, trueOrFalse: null, choiceColumnAId: null, text: null }
  world.courseAnswers.add({ userId, courseCardId: card.id, ...empty, updatedAt: before(DAY), ...fields })
}

/** As expected, or with this text. */
export function answerRight(world: World, card: Row, userId: number, text?: string) {
  const question = questionOf(world, card)
  if (!question) return
  if (question.kind === 'open_question') return addAnswer(world, card, userId, { text })
  const choices = byPosition(world.choices.where('questionId', question.id))
  const isPicked = question.kind === 'multiple_choice' || question.kind === 'placement'
  for (const { id: choiceId, percent, trueOrFalse, aColumnId } of choices) {
    if (isPicked ? percent === 100 : question.kind !== 'ab_columns' || aColumnId)
      addAnswer(world, card, userId, { choiceId, trueOrFalse, choiceColumnAId: aColumnId })
  }
}

seed((world) => {
  for (const [login, course, count] of progress) {
    const userId = idOf(world, login)
    const turn = ['professor', 'aline.cardoso', 'adriana.lopes'].indexOf(login)
    cardsIn(world, course)
      .slice(0, count)
      .forEach((card, index) => {
        answerRight(world, card, userId, writtenOn(world, card)?.answers[turn])
        const percent = judge(world, card, userId) ?? null
        const finishedAt = before(6 * DAY - index * 9 * MINUTE)
        world.recordViews.add({ courseCardId: card.id, userId, finishedAt, percent, recurrency: 1 })
      })
  }

  const graderId = idOf(world, 'mentora')
  for (const [login, course] of graded) {
    for (const { id: courseCardId } of cardsIn(world, course)) {
      const grade = writtenOn(world, { id: courseCardId })?.grade
      if (!grade) continue
      const [percent, text] = grade
      const graderRole = course === LITERACY ? 'grader' : 'mentor'
      const userId = idOf(world, login)
      world.courseCardEvaluateds.add({ courseCardId, userId, graderId, graderRole, percent, text })
    }
  }
})

/** What `professor` has left in the middle: an answer that wasn't sent, and two questions that he got wrong. */
seed((world) => {
  const userId = idOf(world, 'professor')
  answerRight(world, cardsIn(world, 'Educação inclusiva')[2], userId)

  const [usedUp, oneLeft] = cardsIn(world, LITERACY).slice(8)
  for (const [card, recurrency] of [
    // There were five attempts when he used four.
    [usedUp, 4],
    [oneLeft, 2],
  ] as const) {
    const question = questionOf(world, card)
    for (const { id: choiceId, trueOrFalse } of world.choices.where('questionId', question.id).slice(-3)) {
      const isTicked = trueOrFalse === undefined ? undefined : !trueOrFalse
      addAnswer(world, card, userId, { choiceId, trueOrFalse: isTicked })
      if (question.kind === 'multiple_choice') break
    }
    const percent = judge(world, card, userId) ?? 0
    world.recordViews.add({ courseCardId: card.id, userId, finishedAt: null, percent, recurrency })
  }
})

seed((world) => {
  const find = (title: string) =>
    world.courseCards.where('title', title)[0]?.id ??
    world.questions.where('text', `<p>${title}</p>`)[0].courseCardId
  for (const [title, threads] of Object.entries(talk)) {
    const courseCardId = find(title)
    let age = threads.length * 5 * 60 * MINUTE
    const add = (login: string, text: string, parentId: number | null = null) => {
      age -= 7 * MINUTE
      const authorId = idOf(world, login)
      return world.courseComments.add({ courseCardId, parentId, authorId, text, createdAt: before(age) }).id
    }
    for (const [login, text, ...replies] of threads) {
      const id = add(login, text)
      for (const [author, reply] of replies) add(author, reply, id)
      age -= 3 * 60 * MINUTE
    }
  }
  for (const [title, people] of Object.entries(applause)) {
    for (const [login, times] of Object.entries(people)) {
      world.applauses.add({ courseCardId: find(title), userId: idOf(world, login), times })
    }
  }
})
