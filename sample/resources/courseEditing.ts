import { newSettings, settledNames } from '../../src/domain/courses'
import { reorder } from '../../src/helpers/positions'
import { storageKey } from '../../src/helpers/storageKey'
import type { MemberCall } from '../access'
import { changesOf, check, moderators, Refusal, reply, textOf, type Row, type World } from '../kit'
import type { Table } from '../tables'
import {
  cardFields,
  cardsOf,
  modsOf,
  questionOf,
  type Course,
  type CourseCard,
  type CourseMod,
} from './courses'
import { byPosition, nextPosition, type Choice, type Question } from './questions'
import { addressOfOwn } from './uploads'
import { findOwnVideo } from './videos'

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

type Placed = Row & { position: number }

/** Numbers what stands below another record without gaps, in the order of these ids. */
function sort<R extends Placed, Key extends keyof R>(
  table: Table<R>,
  column: Key,
  parentId: R[Key],
  ids: number[] = [],
) {
  for (const row of reorder(byPosition(table.where(column, parentId)), ids)) table.update(row, row)
}

function readOrder(ids: unknown): number[] {
  if (!Array.isArray(ids)) throw new Refusal(400)
  return ids.map(Number)
}

/** Whoever sends a position along, be it an old one, moves the row there. */
function save<R extends Placed>(
  table: Table<R>,
  column: keyof R,
  row: Readonly<R>,
  changes: Partial<R>,
  { position = row.position }: Record<string, unknown>,
) {
  const ids = byPosition(table.where(column, row[column])).map(({ id }) => id)
  ids.splice(row.position - 1, 1)
  ids.splice(Number(position) - 1, 0, row.id)
  sort(table, column, row[column], ids)
  return table.update(row, changes)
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

function readCourse({ attributes }: MemberCall, former = '') {
  const fields = { name: former, ...changesOf<Course>(attributes, ...settledNames) }
  const { name, styleType, activitiesRecurrency: attempts } = fields
  check(textOf(name) !== '', 'name', 'blank')
  check(!styleType || ['color', 'custom', 'gallery'].includes(styleType), 'style_type')
  check(!attempts || (Number.isInteger(attempts) && attempts > 1 && attempts <= 10), 'activities_recurrency')
  const people = fields.instructors as unknown as { name: string; thumb_url?: string | null }[] | undefined
  const instructors = people?.map(({ name, thumb_url: thumbUrl = null }) => ({ name, thumbUrl }))
  check(!instructors?.some(({ name, thumbUrl }) => !textOf(name) && !thumbUrl), 'instructors')
  return { ...fields, ...(instructors && { instructors }) }
}

moderators.post('courses', (call) => {
  const course: Omit<Course, 'id'> = {
    institutionId: call.institution.id,
    ...newSettings,
    createdAt: new Date(),
    updatedAt: new Date(),
    ...readCourse(call),
  }
  return reply('courses', call.world.courses.add(course))
})

moderators.put('courses/:course', (call) => {
  const course = change(call, call.params.course)
  return reply('courses', call.world.courses.update(course, readCourse(call, course.name)))
})

moderators.delete('courses/:course', (call) => {
  const { world } = call
  const course = call.find('courses', call.params.course)
  if (world.cycleCourses.all.some(({ courseIds }) => courseIds.includes(course.id)))
    throw new Refusal(422, { code: 'in_use' })
  for (const mod of modsOf(world, course)) removeMod(world, mod)
  for (const row of world.invitedGroups.where('courseId', course.id)) world.invitedGroups.remove(row)
  for (const row of world.courseEvaluations.where('courseId', course.id)) world.courseEvaluations.remove(row)
  world.courses.remove(course)
})

const modsPath = 'courses/:course/course_mods'

function readMod({ attributes }: MemberCall, former = '') {
  const fields = { name: former, ...changesOf<CourseMod>(attributes, 'name', 'description', 'published') }
  check(textOf(fields.name) !== '', 'name', 'blank')
  return fields
}

moderators.post(modsPath, (call) => {
  const { world } = call
  const course = change(call, call.params.course)
  const position = nextPosition(modsOf(world, course))
  const mod = { courseId: course.id, description: null, published: false, position }
  return reply('courseMods', world.courseMods.add({ ...mod, ...readMod(call) }))
})

moderators.put(`${modsPath}/:mod`, (call) => {
  const { world, attributes } = call
  const mod = changeMod(call, call.params)
  return reply('courseMods', save(world.courseMods, 'courseId', mod, readMod(call, mod.name), attributes))
})

moderators.delete(`${modsPath}/:mod`, (call) => {
  const { world } = call
  const mod = changeMod(call, call.params)
  removeMod(world, mod)
  sort(world.courseMods, 'courseId', mod.courseId)
})

moderators.put(`${modsPath}/reorder`, (call) => {
  const { world, attributes } = call
  const { id } = change(call, call.params.course)
  sort(world.courseMods, 'courseId', id, readOrder(attributes.sortedIdsArray))
})

const cardsPath = `${modsPath}/:mod/course_cards` as const

const cardTypes = 'audio embed external_activity file guidance presentation question video'.split(' ')

moderators.post(cardsPath, (call) => {
  const { world, attributes } = call
  const { id: courseModId } = changeMod(call, call.params)
  check(cardTypes.includes(String(attributes.cardType)), 'card_type')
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

function readCard({ world, user, attributes }: MemberCall, card: Readonly<CourseCard>) {
  const fields = changesOf<CourseCard>(attributes, ...cardFields, 'templateFileUrl', 'mentorGuidance')
  const { publishedAt, hasComments = {}, templateFileUrl: file } = fields
  check(!publishedAt || /^\d{4}-\d\d-\d\d$/.test(publishedAt), 'published_at')
  check(hasComments !== null && typeof hasComments === 'object', 'has_comments')
  const isKnown =
    !file || file === card.templateFileUrl || file === addressOfOwn(world, user, storageKey(file))
  check(isKnown, 'template_file_url')
  return fields
}

moderators.patch(
  `${cardsPath}/:card`,
  (call) => {
    const { world, attributes } = call
    const card = changeCard(call, call.params)
    const changes = readCard(call, card)
    return reply('courseCards', save(world.courseCards, 'courseModId', card, changes, attributes))
  },
  { takesRecords: true },
)

moderators.patch(`${cardsPath}/:card/relationships/videos`, (call) => {
  const { data } = call.body as { data: { id: number } }
  const card = changeCard(call, call.params)
  const { id: videoId } = findOwnVideo(call, data.id)
  check(card.cardType === 'video', 'card_type')
  return reply('courseCards', call.world.courseCards.update(card, { videoId }))
})

moderators.delete(`${cardsPath}/:card`, (call) => {
  const { world } = call
  const card = changeCard(call, call.params)
  removeCard(world, card)
  sort(world.courseCards, 'courseModId', card.courseModId)
})

moderators.put(`${cardsPath}/reorder`, (call) => {
  const { world, attributes } = call
  const { id } = changeMod(call, call.params)
  sort(world.courseCards, 'courseModId', id, readOrder(attributes.sortedIdsArray))
})

const questionsPath = `${cardsPath}/:card/questions` as const

const kinds = 'ab_columns checklist form multiple_choice open_question placement true_or_false'.split(' ')

function readQuestion({ attributes }: MemberCall) {
  const fields = changesOf<Question>(attributes, 'text', 'explanation', 'kind')
  check(fields.kind === undefined || kinds.includes(fields.kind), 'kind')
  return fields
}

/** An activity asks one thing. */
moderators.post(questionsPath, (call) => {
  const { world } = call
  const card = changeCard(call, call.params)
  check(card.cardType === 'question', 'card_type')
  check(!questionOf(world, card), 'kind', 'taken')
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

function readChoice({ world, attributes }: MemberCall, questionId: number) {
  const fields = changesOf<Choice>(
    attributes,
    'text',
    'percent',
    'explanation',
    'explanationWrongAnswer',
    'trueOrFalse',
    'bColumn',
    'aColumnId',
  )
  const { percent, aColumnId } = fields
  check(!percent || (typeof percent === 'number' && percent > 0 && percent <= 100), 'percent')
  if (aColumnId) world.choices.get(aColumnId, { questionId, bColumn: false })
  return fields
}

moderators.post(choicesPath, (call) => {
  const { world } = call
  const { id: questionId } = changeQuestion(call, call.params)
  const position = nextPosition(choicesOf(world, { id: questionId }))
  return reply(
    'choices',
    world.choices.add({ questionId, text: '', position, ...readChoice(call, questionId) }),
  )
})

moderators.patch(
  `${choicesPath}/:choice`,
  (call) => {
    const { world, attributes } = call
    const choice = changeChoice(call, call.params)
    const changes = readChoice(call, choice.questionId)
    return reply('choices', save(world.choices, 'questionId', choice, changes, attributes))
  },
  { takesRecords: true },
)

moderators.delete(`${choicesPath}/:choice`, (call) => {
  const { world } = call
  const choice = changeChoice(call, call.params)
  removeChoice(world, choice)
  sort(world.choices, 'questionId', choice.questionId)
})

moderators.put(`${choicesPath}/reorder`, (call) => {
  const { world, attributes } = call
  const { id } = changeQuestion(call, call.params)
  sort(world.choices, 'questionId', id, readOrder(attributes.orderedIds))
})
