import { writePdf } from '../pdf'
import { seed, type Row, type World } from '../kit'
import { doubtful, feedbacks, grades, helpful } from './formativeAnswers'
import { answersBy, isGradable } from './courseLearning'
import { openCards, questionOf } from './courses'
import { joinTeam } from './groups'
import { addAnswer, answerRight, before } from './learnerSeeds'
import { idOf } from './people'

const HOUR = 60 * 60 * 1000

interface Described {
  login: string
  /** How many activities are done: all of them, if there is no number. */
  done?: number
  /** Who has taken them on. What she has said of their answers stands in `grades`. */
  grader?: string
  isOver?: boolean
}

const known: Described[] = [
  { login: 'aline.cardoso' },
  { login: 'adriana.lopes', grader: 'gestora' },
  { login: 'bruna.camargo', grader: 'gestora' },
  { login: 'elisa.marques', grader: 'gestora', isOver: true },
  { login: 'davi.leal', grader: 'mentora' },
  { login: 'professor', done: 1 },
]

/** Of the many others some have done all, a few are in the middle, and the rest hasn't begun. */
function others(world: World): Described[] {
  const [team] = world.groups.where('name', 'Rede municipal')
  const people = world.teamMembers.where('groupId', team.id)
  return Array.from({ length: 20 }, (_, index) => ({
    // Neighbours in the list have the same first name.
    login: world.users.get(people[(index * 7) % people.length].userId).email!.split('@')[0],
    done: index < 14 ? undefined : index < 17 ? 3 : 1,
  }))
}

function answer(world: World, card: Row, userId: number, turn: number) {
  const question = questionOf(world, card)
  if (question?.kind !== 'form') return answerRight(world, card, userId, feedbacks[turn])
  const choices = world.choices.where('questionId', question.id)
  const criteria = choices.filter(({ bColumn }) => bColumn)
  // No two forms are the same.
  const rows = [helpful[turn % 8], doubtful[(turn + 3 * Math.floor(turn / 8)) % 8]]
  choices
    .filter(({ bColumn }) => !bColumn)
    .forEach((theme, row) =>
      criteria.forEach(({ id: choiceId }, column) =>
        addAnswer(world, card, userId, { choiceId, choiceColumnAId: theme.id, text: rows[row][column] }),
      ),
    )
}

seed((world, _documents, files) => {
  const [{ id: courseId }] = world.courses.where('name', 'Avaliação formativa')
  const cards = openCards(world, { id: courseId })
  const gradable = cards.filter((card) => isGradable(world, card))

  ;[...known, ...others(world)].forEach(({ login, done, grader, isOver }, turn) => {
    const userId = idOf(world, login)
    cards.slice(0, done).forEach((card, index) => {
      const finishedAt = before((5 * turn + 30 - index / 5) * HOUR)
      answer(world, card, userId, turn)
      for (const one of answersBy(world, card, userId))
        world.courseAnswers.update(one, { updatedAt: finishedAt })
      const percent = isGradable(world, card) ? null : 100
      world.recordViews.add({ courseCardId: card.id, userId, finishedAt, percent, recurrency: 1 })
    })
    if (!grader) return
    const graderId = idOf(world, grader)
    world.courseEvaluations.add({ userId, courseId, graderId, finishedAt: isOver ? before(5 * HOUR) : null })
    grades[login]?.forEach(([percent, text], index) => {
      const place = { userId, courseCardId: gradable[index].id }
      world.courseCardEvaluateds.add({ ...place, graderId, graderRole: 'grader', percent, text })
    })
  })

  // Invited, and without a profile so far.
  joinTeam(world, world.groups.where('name', 'Rede municipal')[0].id, idOf(world, 'vitor.hugo'))

  const [question, form] = gradable
  const keep = (name: string, title: string, lines: string[]) => files.keep(name, writePdf(title, lines))
  world.courseCards.update(question, {
    templateFileUrl: keep('gabarito-devolutiva.pdf', 'Gabarito: uma devolutiva que ajuda', [
      '1. Diz algo preciso sobre o que já funciona.',
      '2. Faz uma pergunta que leva de volta ao texto.',
      '3. Propõe um único próximo passo.',
      'Respostas que só corrigem a concordância valem até 50%.',
    ]),
  })
  world.courseCards.update(form, {
    templateFileUrl: keep('gabarito-comparacao.pdf', 'Gabarito: comparar duas devolutivas', [
      'A primeira linha mostra uma mudança no trabalho do estudante.',
      'A segunda explica por que ela não aconteceu.',
    ]),
  })

  // Whoever comments on the video has seen it. Two of the comments are approved.
  const [video] = world.courseCards.where('title', 'Uma página, três perguntas')
  const comments = world.courseComments.where('courseCardId', video.id)
  for (const comment of comments.slice(0, 2)) world.courseComments.update(comment, { approved: true })
  for (const userId of new Set(comments.map(({ authorId }) => authorId))) {
    const view = { finishedAt: before(80 * HOUR), percent: 100, recurrency: 1 }
    world.recordViews.add({ courseCardId: video.id, userId, ...view })
  }
})
