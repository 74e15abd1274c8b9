/*
 * Takes a learner's answers to the questions of course activities, judges them and closes the
 * activities. A record view per user and card holds the attempts used, the last percentage and the
 * time of finishing; the answers are stored apart from it. Opening an activity creates the view,
 * answers are then sent or changed, and finish_card judges them and uses up an attempt. Finishing
 * a module closes the activities that are still open. Answers are accepted only while the view
 * isn't finished and attempts remain.
 */
import type { MemberCall } from '../access'
import { members, Refusal, reply, type Row, type World } from '../kit'
import { answersBy, isGradable, viewOf } from './courseLearning'
import { cardsOf, findLearnt, isOpen, isPublished, questionOf, type Course, type CourseCard } from './courses'
import { byPosition, type Choice } from './questions'

type Card = Readonly<CourseCard>

/** What somebody has reached, in percent: null where it has to be graded, nothing while an answer is missing. */
export function judge(world: World, card: Card, userId: number): number | null | undefined {
  const question = questionOf(world, card)
  // An activity without a question has nothing to compare: it waits for a grade if it is gradable,
  // and otherwise counts as fully reached.
  if (!question) return isGradable(world, card) ? null : 100
  const answers = answersBy(world, card, userId)
  const choices = byPosition(world.choices.where('questionId', question.id))
  // Choices without bColumn are the themes, or column A; the others are the items matched to them.
  const themes = choices.filter(({ bColumn }) => !bColumn)
  const items = choices.filter(({ bColumn }) => bColumn)
  const picked = choices.find(({ id }) => id === answers[0]?.choiceId)
  const answerTo = (choice: Row) => answers.find(({ choiceId }) => choiceId === choice.id)

  /** How many of them were answered as expected, once they all have an answer. */
  const compare = (all: readonly Readonly<Choice>[], isRight: (choice: Readonly<Choice>) => boolean) =>
    all.length && all.every(answerTo) ? (100 * all.filter(isRight).length) / all.length : undefined

  switch (question.kind) {
    case 'multiple_choice':
      // All or nothing: a choice worth 50 counts as 0 here. With no choice picked the result stays
      // undefined, which finish_card refuses as incomplete.
      return picked && (picked.percent === 100 ? 100 : 0)
    case 'placement':
      // The choice's own percentage is the result, and a choice without one counts as 0.
      return picked && (picked.percent ?? 0)
    case 'true_or_false':
    case 'checklist':
      // Gives a share once every choice has an answer: 3 right out of 4 make 75. A choice with no
      // value set expects false, but an answer stored as null is neither true nor false and so
      // counts as wrong.
      return compare(choices, (choice) => answerTo(choice)?.trueOrFalse === Boolean(choice.trueOrFalse))
    case 'ab_columns':
      // The answer is filed under the item and carries the column A choice that was matched to it,
      // so themes need no answer of their own.
      return compare(items, (item) => answerTo(item)?.choiceColumnAId === item.aColumnId)
    case 'open_question':
      return answers.some(({ text }) => text) ? null : undefined
    case 'form': {
      // One text is expected per cell: 2 themes and 3 items need 6, 3 themes without items need 3,
      // and a form without choices needs 1.
      const cells = Math.max(1, themes.length) * Math.max(1, items.length)
      return answers.filter(({ text }) => text).length >= cells ? null : undefined
    }
  }
}

/** How often an answer can be sent. */
const attemptsOf = (world: World, course: Readonly<Course>, card: Card) =>
  (questionOf(world, card) &&
    !isGradable(world, card) &&
    card.hasRecurrency &&
    course.activitiesRecurrency) ||
  1

/** Makes the record when somebody first opens an activity. */
function openView(world: World, { id: courseCardId }: Row, userId: number) {
  // An existing view is returned untouched, so opening an activity again resets neither its
  // attempts nor its result.
  const known = viewOf(world, { id: courseCardId }, userId)
  const view = { initiatedAt: new Date(), finishedAt: null, percent: null, recurrency: 0 }
  return known ?? world.recordViews.add({ courseCardId, userId, ...view })
}

/** Whoever has used all attempts, or more than there are now, can't do anything about it any more. */
const isUsedUp = (world: World, course: Readonly<Course>, card: Card, userId: number) =>
  (viewOf(world, card, userId)?.recurrency ?? 0) >= attemptsOf(world, course, card)

const findMod = (call: MemberCall, params: { course: string; mod: string }) => {
  const course = findLearnt(call, params.course)
  return { course, mod: call.world.courseMods.get(params.mod, { courseId: course.id }) }
}

/** An activity of which the caller can make something. */
function findOpen(call: MemberCall, card: Card) {
  const { world } = call
  // The card alone is known here, so the course is reached through its module before the caller's
  // access is checked.
  const course = findLearnt(call, world.courseMods.get(card.courseModId).courseId)
  if (!isOpen(world, card)) throw new Refusal(403)
  return course
}

function findQuestion(
  call: MemberCall,
  params: { course: string; mod: string; card: string; question: string },
) {
  const { world, user } = call
  // Each lookup is bound to the one before, from course to module, card and question, so that ids
  // from different courses can't be mixed in one path.
  const { course, mod } = findMod(call, params)
  const card = world.courseCards.get(params.card, { courseModId: mod.id })
  const question = world.questions.get(params.question, { courseCardId: card.id })
  findOpen(call, card)
  // A finished activity is closed to new, changed and deleted answers alike, which keeps the
  // stored percentage in line with the answers it was judged on.
  if (viewOf(world, card, user.id)?.finishedAt) throw new Refusal(422, { code: 'finished' })
  // Without a view no attempt counts as used. With 3 attempts allowed, a view at 3 is refused.
  if (isUsedUp(world, course, card, user.id)) throw new Refusal(422, { code: 'no_attempts' })
  return { card, question }
}

/** Forms send their ids as texts. */
function readAnswer(world: World, question: Row, { attributes }: MemberCall) {
  const { choiceId, choiceColumnAId, trueOrFalse, text } = attributes
  // A choice has to belong to this question; an id that is absent or null is stored as null.
  const find = (id: unknown) => (id ? world.choices.get(String(id), { questionId: question.id }).id : null)
  return {
    choiceId: find(choiceId),
    choiceColumnAId: find(choiceColumnAId),
    trueOrFalse: typeof trueOrFalse === 'boolean' ? trueOrFalse : null,
    text: typeof text === 'string' ? text : null,
    updatedAt: new Date(),
  }
}

const answersPath = 'courses/:course/course_mods/:mod/course_cards/:card/questions/:question/answers'

/** Whoever didn't hear of an answer sends it once more: a question has one, and so has each choice that is judged alone. */
members.post(answersPath, (call) => {
  const { world, user } = call
  const { card, question } = findQuestion(call, call.params)
  const sent = readAnswer(world, question, call)
  // These kinds keep one answer per question. The others keep one per choice, and a form one per
  // pair of choices.
  const isWhole = ['multiple_choice', 'placement', 'open_question'].includes(question.kind)
  // Replacing the former answer matters to judge: it counts a form's texts, so a cell stored twice
  // would make the form look complete too early.
  const former = answersBy(world, card, user.id).find(
    (answer) =>
      isWhole ||
      (answer.choiceId === sent.choiceId &&
        (question.kind !== 'form' || answer.choiceColumnAId === sent.choiceColumnAId)),
  )
  return reply(
    'courseAnswers',
    former
      ? world.courseAnswers.update(former, sent)
      : world.courseAnswers.add({ userId: user.id, courseCardId: card.id, ...sent }),
  )
})

function findAnswer(call: MemberCall, params: Parameters<typeof findQuestion>[1] & { answer: string }) {
  const { card, question } = findQuestion(call, params)
  // Ties the answer to the card and to the caller, so nobody reaches another user's answers.
  const own = { courseCardId: card.id, userId: call.user.id }
  return { question, answer: call.world.courseAnswers.get(params.answer, own) }
}

members.patch(`${answersPath}/:answer`, (call) => {
  const { question, answer } = findAnswer(call, call.params)
  // Every field is written, so whatever the request leaves out becomes null instead of keeping its
  // former value.
  const changes = readAnswer(call.world, question, call)
  return reply('courseAnswers', call.world.courseAnswers.update(answer, changes))
})

members.delete(`${answersPath}/:answer`, (call) =>
  call.world.courseAnswers.remove(findAnswer(call, call.params).answer),
)

members.post('record_views/fetch_record_view', (call) => {
  const { world, user, body } = call
  // The id is read from the raw body, under its name there, and not from the attributes.
  const card = world.courseCards.get((body as { course_card_id: number }).course_card_id)
  findOpen(call, card)
  return reply('recordViews', openView(world, card, user.id), { include: ['record'] })
})

const findView = ({ world, user }: MemberCall, { view }: { view: string }) =>
  world.recordViews.get(view, { userId: user.id })

// Changes nothing and answers with the view as it is.
members.put('record_views/:view/touch', (call) => reply('recordViews', findView(call, call.params)))

/** The last attempt finishes an activity, right or wrong. */
members.put('record_views/:view/finish_card', (call) => {
  const { world, user } = call
  const view = findView(call, call.params)
  const card = world.courseCards.get(view.courseCardId)
  const course = findOpen(call, card)
  // Comes before the check of attempts: a repeated request gets the finished view back, and not a
  // refusal, and uses up nothing.
  if (view.finishedAt) return reply('records', view)
  if (isUsedUp(world, course, card, user.id)) throw new Refusal(422, { code: 'no_attempts' })
  const percent = judge(world, card, user.id)
  // Thrown before the view is updated, so an incomplete answer costs no attempt.
  if (percent === undefined) throw new Refusal(422, { code: 'incomplete' })
  const recurrency = view.recurrency + 1
  // With 2 attempts allowed, 50 percent at the first leaves the activity open and at the second
  // closes it. A full score, or a null that awaits grading, closes it at once.
  const isOver = percent === null || percent === 100 || recurrency >= attemptsOf(world, course, card)
  const finishedAt = isOver ? new Date() : null
  return reply('records', world.recordViews.update(view, { recurrency, percent, finishedAt }))
})

/** Sends what was answered in a module, once nothing in it is left to do. */
members.put('courses/:course/course_mods/:mod/finish', (call) => {
  const { world, user } = call
  const { course, mod } = findMod(call, call.params)
  if (!mod.published) throw new Refusal(403)
  const open = cardsOf(world, mod).filter(
    (card) => isPublished(card) && !viewOf(world, card, user.id)?.finishedAt,
  )
  // The question is required because judge gives a result for a card without one, even if nobody
  // has opened it; such a card has to be finished on its own first.
  const isDone = (card: Card) =>
    isUsedUp(world, course, card, user.id) ||
    (questionOf(world, card) !== undefined && judge(world, card, user.id) !== undefined)
  // All cards are checked before any is written, so a refusal leaves the module as it was.
  if (!open.every(isDone)) throw new Refusal(422, { code: 'incomplete' })
  for (const card of open) {
    // The fallback covers undefined as well as null. A gradable card keeps null for the grader,
    // while one whose attempts are used up with an answer missing gets 0.
    const percent = judge(world, card, user.id) ?? (isGradable(world, card) ? null : 0)
    // The view is created if there is none yet, and its number of attempts isn't raised.
    world.recordViews.update(openView(world, card, user.id), { percent, finishedAt: new Date() })
  }
})
