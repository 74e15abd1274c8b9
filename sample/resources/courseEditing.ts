import { reorder } from '../../src/helpers/positions'
import type { MemberCall } from '../access'
import { changesOf, moderators, Refusal, reply, textOf, type Row, type World } from '../kit'
import type { Table } from '../tables'
import { cardsOf, modsOf, questionOf, settled, type Course, type CourseCard, type CourseMod } from './courses'
import { byPosition, nextPosition, type Choice, type Question } from './questions'

const choicesOf = (world: World, { id }: Row) => byPosition(world.choices.where('questionId', id))

/** The course of a path, which changes with all that is in it. */
function change(call: MemberCall, id: string) {
  const course = call.find('courses', id)
  return call.world.courses.update(course, { updatedAt: new Date() })
}

type ModPlace = { course: string; mod: string }
type CardPlace = ModPlace & { card: string }
type QuestionPlace = CardPlace & { question: string }
type ChoicePlace = QuestionPlace & { choice: string }

const changeMod = (call: MemberCall, { course, mod }: ModPlace) =>
  call.world.courseMods.get(mod, { courseId: change(call, course).id })

const changeCard = (call: MemberCall, params: CardPlace) =>
  call.world.courseCards.get(params.card, { courseModId: changeMod(call, params).id })

const changeQuestion = (call: MemberCall, params: QuestionPlace) =>
  call.world.questions.get(params.question, { courseCardId: changeCard(call, params).id })

const changeChoice = (call: MemberCall, params: ChoicePlace) =>
  call.world.choices.get(params.choice, { questionId: changeQuestion(call, params).id })

/** In the order of these ids, and numbered without gaps. */
function sort<R extends Row & { position: number }>(
  table: Table<R>,
  rows: readonly Readonly<R>[],
  ids: unknown = [],
) {
  for (const row of reorder(rows, ids as number[])) table.update(row, row)
}

/** What people have made of an activity. */
const made = ['courseAnswers', 'recordViews', 'courseCardEvaluateds', 'courseComments', 'applauses'] as const

function removeChoice(world: World, choice: Row) {
  for (const item of world.choices.where('aColumnId', choice.id))
    world.choices.update(item, { aColumnId: null })
  for (const column of ['choiceId', 'choiceColumnAId'] as const) {
    for (const answer of world.courseAnswers.where(column, choice.id)) world.courseAnswers.remove(answer)
  }
  world.choices.remove(choice)
}

function removeCard(world: World, card: Row) {
  for (const name of made) {
    const table = world[name] as unknown as Table<Row & { courseCardId: number }>
    for (const row of table.where('courseCardId', card.id)) table.remove(row)
  }
  const question = questionOf(world, card)
  if (question) {
    for (const choice of choicesOf(world, question)) world.choices.remove(choice)
    world.questions.remove(question)
  }
  world.courseCards.remove(card)
}

function removeMod(world: World, mod: Row) {
  for (const card of cardsOf(world, mod)) removeCard(world, card)
  world.courseMods.remove(mod)
}

function readCourse({ attributes }: MemberCall): Partial<Course> {
  const fields = changesOf<Course>(attributes, ...settled)
  if (fields.name !== undefined && !textOf(fields.name)) {
    throw new Refusal(422, { code: 'blank', attribute: 'name' })
  }
  const people = fields.instructors as unknown as { name: string; thumb_url?: string | null }[] | undefined
  const instructors = people?.map(({ name, thumb_url: thumbUrl = null }) => ({ name, thumbUrl }))
  return { ...fields, ...(instructors && { instructors }) }
}

moderators.post('courses', (call) => {
  const course: Omit<Course, 'id'> = {
    institutionId: call.institution.id,
    name: '',
    description: null,
    published: false,
    public: false,
    videoUrl: null,
    level: null,
    duration: null,
    activitiesRecurrency: null,
    feedbackRecurrencyAttempts: false,
    instructors: [],
    styleType: 'color',
    styleValue: '',
    updatedAt: new Date(),
    ...readCourse(call),
  }
  return reply('courses', call.world.courses.add(course))
})

moderators.put('courses/:course', (call) => {
  const changes = readCourse(call)
  return reply('courses', call.world.courses.update(change(call, call.params.course), changes))
})

moderators.delete('courses/:course', (call) => {
  const { world } = call
  const course = call.find('courses', call.params.course)
  for (const mod of modsOf(world, course)) removeMod(world, mod)
  for (const row of world.invitedGroups.where('courseId', course.id)) world.invitedGroups.remove(row)
  for (const set of world.cycleCourses.all) {
    const courseIds = set.courseIds.filter((id) => id !== course.id)
    if (courseIds.length < set.courseIds.length) world.cycleCourses.update(set, { courseIds })
  }
  world.courses.remove(course)
})

const modsPath = 'courses/:course/course_mods'

const readMod = ({ attributes }: MemberCall) =>
  changesOf<CourseMod>(attributes, 'name', 'description', 'published')

moderators.post(modsPath, (call) => {
  const { world } = call
  const course = change(call, call.params.course)
  const position = nextPosition(modsOf(world, course))
  const mod = { courseId: course.id, name: '', description: null, published: false, position }
  return reply('courseMods', world.courseMods.add({ ...mod, ...readMod(call) }))
})

moderators.put(`${modsPath}/:mod`, (call) =>
  reply('courseMods', call.world.courseMods.update(changeMod(call, call.params), readMod(call))),
)

moderators.delete(`${modsPath}/:mod`, (call) => {
  const { world } = call
  const mod = changeMod(call, call.params)
  removeMod(world, mod)
  sort(world.courseMods, modsOf(world, { id: mod.courseId }))
})

moderators.put(`${modsPath}/reorder`, (call) => {
  const { world, attributes } = call
  sort(world.courseMods, modsOf(world, change(call, call.params.course)), attributes.sortedIdsArray)
})

const cardsPath = `${modsPath}/:mod/course_cards` as const

moderators.post(cardsPath, (call) => {
  const { world, attributes } = call
  const { id: courseModId } = changeMod(call, call.params)
  const card: Omit<CourseCard, 'id'> = {
    courseModId,
    cardType: attributes.cardType as CourseCard['cardType'],
    title: null,
    description: null,
    text: null,
    html: null,
    iframelyHtml: null,
    externalLink: null,
    templateFileUrl: null,
    mentorGuidance: null,
    publishedAt: null,
    hasComments: {},
    hasRecurrency: false,
    mandatory: null,
    videoId: null,
    position: nextPosition(cardsOf(world, { id: courseModId })),
  }
  return reply('courseCards', world.courseCards.add(card))
})

moderators.patch(
  `${cardsPath}/:card`,
  (call) => {
    const changes = changesOf<CourseCard>(
      call.attributes,
      'title',
      'description',
      'text',
      'html',
      'iframelyHtml',
      'externalLink',
      'templateFileUrl',
      'mentorGuidance',
      'publishedAt',
      'hasComments',
      'hasRecurrency',
      'mandatory',
    )
    return reply('courseCards', call.world.courseCards.update(changeCard(call, call.params), changes))
  },
  { takesRecords: true },
)

moderators.patch(`${cardsPath}/:card/relationships/videos`, (call) => {
  const { world, user, institution, body } = call
  const own = { userId: user.id, institutionId: institution.id }
  const video = world.videos.get((body as { data: { id: number } }).data.id, own)
  return reply('courseCards', world.courseCards.update(changeCard(call, call.params), { videoId: video.id }))
})

moderators.delete(`${cardsPath}/:card`, (call) => {
  const { world } = call
  const card = changeCard(call, call.params)
  removeCard(world, card)
  sort(world.courseCards, cardsOf(world, { id: card.courseModId }))
})

moderators.put(`${cardsPath}/reorder`, (call) => {
  const { world, attributes } = call
  sort(world.courseCards, cardsOf(world, changeMod(call, call.params)), attributes.sortedIdsArray)
})

const questionsPath = `${cardsPath}/:card/questions` as const

const readQuestion = ({ attributes }: MemberCall) =>
  changesOf<Question>(attributes, 'text', 'explanation', 'kind')

/** An activity asks one thing. */
moderators.post(questionsPath, (call) => {
  const { world } = call
  const card = changeCard(call, call.params)
  if (questionOf(world, card)) throw new Refusal(422, { code: 'taken' })
  const question = { courseCardId: card.id, kind: 'multiple_choice', text: '', position: 1 } as const
  return reply('questions', world.questions.add({ ...question, ...readQuestion(call) }))
})

moderators.patch(
  `${questionsPath}/:question`,
  (call) =>
    reply('questions', call.world.questions.update(changeQuestion(call, call.params), readQuestion(call))),
  { takesRecords: true },
)

const choicesPath = `${questionsPath}/:question/choices` as const

const readChoice = ({ attributes }: MemberCall) =>
  changesOf<Choice>(
    attributes,
    'text',
    'percent',
    'explanation',
    'explanationWrongAnswer',
    'trueOrFalse',
    'bColumn',
    'aColumnId',
  )

moderators.post(choicesPath, (call) => {
  const { world } = call
  const { id: questionId } = changeQuestion(call, call.params)
  const position = nextPosition(choicesOf(world, { id: questionId }))
  return reply('choices', world.choices.add({ questionId, text: '', position, ...readChoice(call) }))
})

moderators.patch(
  `${choicesPath}/:choice`,
  (call) => reply('choices', call.world.choices.update(changeChoice(call, call.params), readChoice(call))),
  { takesRecords: true },
)

moderators.delete(`${choicesPath}/:choice`, (call) => {
  const { world } = call
  const choice = changeChoice(call, call.params)
  removeChoice(world, choice)
  sort(world.choices, choicesOf(world, { id: choice.questionId }))
})

moderators.put(`${choicesPath}/reorder`, (call) => {
  const { world, attributes } = call
  sort(world.choices, choicesOf(world, changeQuestion(call, call.params)), attributes.orderedIds)
})
