import type { MemberCall } from '../access'
import { check, isMaker, members, Refusal, reply, type Resource, type Row } from '../kit'
import {
  answeredBy,
  evaluationOf,
  findGrade,
  gradedBy,
  gradingFigures,
  moderates,
  participantsOf,
  sidesOf,
} from './courseGrading'
import { answersBy, isGradable, viewOf } from './courseLearning'
import { courseOf, findCard, findLearner, isOpen, type Course, type CourseCard } from './courses'
import { findGraded, findStageCard } from './courseStages'
import { readGroups } from './groups'
import { describePerson } from './people'

// Grades

type Card = Readonly<CourseCard>

const checkOpen = ({ world }: MemberCall, card: Card) => {
  if (!isOpen(world, card)) throw new Refusal(422, { code: 'unpublished' })
}

/** Only finished activities get one, and only one. */
function addGrade(call: MemberCall, card: Card, userId: number, isInStage = false) {
  const { world, user } = call
  const [graderRole] = sidesOf(call, courseOf(world, card), userId).filter(
    (side) => side === 'mentor' || !isInStage,
  )
  const isAnswered = isGradable(world, card) && viewOf(world, card, userId)?.finishedAt
  if (!graderRole || !isAnswered) throw new Refusal(403)
  checkOpen(call, card)
  if (findGrade(world, card, userId)) throw new Refusal(422, { code: 'taken' })
  const fields = { userId, courseCardId: card.id, graderId: user.id, graderRole }
  return reply('courseCardEvaluateds', world.courseCardEvaluateds.add({ ...fields, ...readGrade(call) }))
}

/** As long as the evaluation or the stage isn't over. Whoever gave a grade as a mentor corrects it as one. */
function changeGrade(call: MemberCall, card: Card, userId: number) {
  const { world, user } = call
  const grade = findGrade(world, card, userId)
  if (!grade) throw new Refusal(404)
  if (!sidesOf(call, courseOf(world, card), userId, false).includes(grade.graderRole)) throw new Refusal(403)
  checkOpen(call, card)
  const changes = { ...readGrade(call), graderId: user.id }
  return reply('courseCardEvaluateds', world.courseCardEvaluateds.update(grade, changes))
}

function readGrade({ attributes: { text, percent } }: MemberCall) {
  check(typeof text === 'string' && text.trim(), 'text', 'blank')
  check(typeof percent === 'number' && Number.isInteger(percent) && percent >= 0 && percent <= 100, 'percent')
  return { text, percent }
}

const gradePath = 'users/:user/courses/:course/course_cards/:card/course_card_evaluateds'

type Place = { user: string; course: string; card: string }

function findAnswer(call: MemberCall & { params: Place }) {
  const { course, participant } = findLearner(call, call.params)
  return { card: findCard(call.world, course, call.params.card), userId: participant.id }
}

/** Without a grade the answer is empty; in a stage there is none. */
members.get(gradePath, (call) => {
  const { card, userId } = findAnswer(call)
  const grade = findGrade(call.world, card, userId)
  return grade && reply('courseCardEvaluateds', grade)
})
members.post(gradePath, (call) => {
  const { card, userId } = findAnswer(call)
  return addGrade(call, card, userId)
})
members.put(gradePath, (call) => {
  const { card, userId } = findAnswer(call)
  return changeGrade(call, card, userId)
})

const stagePath = 'course_stages/:stage/course_cards/:card/course_card_evaluateds'

members.get(stagePath, (call) => {
  const { card, userId } = findStageCard(call, call.params)
  const grade = findGrade(call.world, card, userId)
  if (!grade) throw new Refusal(404)
  return reply('courseCardEvaluateds', grade)
})
members.post(stagePath, (call) => {
  const { card, userId } = findStageCard(call, call.params)
  return addGrade(call, card, userId, true)
})
members.put(stagePath, (call) => {
  const { card, userId } = findStageCard(call, call.params)
  return changeGrade(call, card, userId)
})

// Evaluations of whole courses

const evaluationPath = 'users/:user/courses/:course/course_evaluations'

members.get(evaluationPath, (call) => {
  const { course, participant } = findLearner(call, call.params)
  return reply('courseEvaluations', evaluationOf(call.world, course, participant.id) ?? null)
})

members.post(evaluationPath, (call) => {
  const { world, user, roles } = call
  const { course, participant } = findLearner(call, call.params)
  const mayClaim = roles.includes('admin') || moderates(world, course, user.id)
  if (!mayClaim || !participantsOf(world, course).has(participant.id)) throw new Refusal(403)
  if (evaluationOf(world, course, participant.id)) throw new Refusal(422, { code: 'taken' })
  for (const old of world.courseEvaluations.where('userId', participant.id))
    if (old.courseId === course.id) world.courseEvaluations.remove(old)
  const fields = { userId: participant.id, courseId: course.id, graderId: user.id, finishedAt: null }
  return reply('courseEvaluations', world.courseEvaluations.add(fields))
})

const isAllGraded = ({ world }: MemberCall, course: Readonly<Course>, id: number) => {
  const { total, graded } = gradingFigures(world, course, { id })
  return graded >= total
}

const checkEnd = ({ attributes }: MemberCall) =>
  check(!Number.isNaN(Date.parse(String(attributes.finishedAt))), 'finished_at')

members.put(`${evaluationPath}/:evaluation`, (call) => {
  const { world, user, roles, params } = call
  const { course, participant } = findLearner(call, params)
  const place = { userId: participant.id, courseId: course.id }
  const evaluation = world.courseEvaluations.get(params.evaluation, place)
  const isOwn = evaluation.graderId === user.id && moderates(world, course, user.id)
  if (!isOwn && !roles.includes('admin')) throw new Refusal(403)
  checkEnd(call)
  if (!evaluation.finishedAt) {
    check(isAllGraded(call, course, participant.id), 'finished_at', 'incomplete')
    world.courseEvaluations.update(evaluation, { finishedAt: new Date() })
  }
  return reply('courseEvaluations', evaluation)
})

/** Those of the caller's own that can end. */
members.put('courses/:course/grader/course_evaluations', (call) => {
  const { world, user, params, find } = call
  const course = find('courses', params.course)
  if (!moderates(world, course, user.id)) throw new Refusal(403)
  checkEnd(call)
  for (const evaluation of world.courseEvaluations.where('graderId', user.id)) {
    const { courseId, userId, finishedAt } = evaluation
    if (courseId === course.id && !finishedAt && isAllGraded(call, course, userId))
      world.courseEvaluations.update(evaluation, { finishedAt: new Date() })
  }
})

// Participants

interface Participant extends Row {
  courseId: number
}

/** By the id of the person. */
export const courseParticipants: Resource<Participant> = {
  type: 'users',
  attributes: [],
  computed: describePerson(({ id }) => id),
  relations: {
    courseEvaluations: {
      many: 'courseEvaluations',
      of: ({ id, courseId }, { world }) =>
        [evaluationOf(world, world.courses.get(courseId), id) ?? []].flat(),
    },
  },
}

members.get('courses/:course/participants', (call) => {
  const { world, user, params, find } = call
  const course = find('courses', params.course)
  if (!isMaker(call) && !moderates(world, course, user.id)) throw new Refusal(403)
  const people = [...participantsOf(world, course)].filter(readGroups(call).hasPerson)
  return reply(
    'courseParticipants',
    people.map((id) => ({ id, courseId: course.id })),
    {
      rowMeta: ({ id }) => {
        const { total, answered, graded } = gradingFigures(world, course, { id })
        return {
          totalActivities: total,
          participantAnswered: answered,
          graderEvaluated: graded,
          courseEvaluated: Boolean(evaluationOf(world, course, id)?.finishedAt),
        }
      },
    },
  )
})

// One activity after the other

interface Answerer extends Row {
  courseCardId: number
}

/** Whoever has answered an activity, by the id of the person. */
export const answerers: Resource<Answerer> = {
  type: 'users',
  attributes: [],
  computed: describePerson(({ id }) => id),
  relations: {
    answers: {
      many: 'courseAnswers',
      of: ({ id, courseCardId }, { world }) => answersBy(world, { id: courseCardId }, id),
    },
    courseCardEvaluated: {
      one: 'courseCardEvaluateds',
      of: ({ id, courseCardId }, { world }) => findGrade(world, { id: courseCardId }, id) ?? null,
    },
    /** By these names lists are filtered and sorted. */
    courseCardEvaluateds: {
      many: 'courseCardEvaluateds',
      of: ({ id, courseCardId }, { world }) => [findGrade(world, { id: courseCardId }, id) ?? []].flat(),
    },
    records: {
      many: 'records',
      of: ({ id, courseCardId }, { world }) => [viewOf(world, { id: courseCardId }, id) ?? []].flat(),
    },
  },
}

for (const path of [
  'courses/:course/grader/course_cards/:card',
  'cycles/:cycle/mentor/courses/:course/course_cards/:card',
] as const) {
  const find = (call: MemberCall & { params: { course: string; card: string; cycle?: string } }) => {
    const course = findGraded(call, call.params)
    const card = findCard(call.world, course, call.params.card)
    const people = gradedBy(call, course)
    if (!people) throw new Refusal(403)
    const isShown = isGradable(call.world, card) && isOpen(call.world, card)
    return { card, people: isShown ? answeredBy(call.world, card, people) : [] }
  }

  members.get(`${path}/users`, (call) => {
    const { card, people } = find(call)
    return reply(
      'answerers',
      people.map((id) => ({ id, courseCardId: card.id })),
    )
  })

  members.get(`${path}/stats`, (call) => {
    const { card, people } = find(call)
    const finished = people.filter((id) => findGrade(call.world, card, id)).length
    return { meta: { waiting: people.length - finished, finished } }
  })
}
