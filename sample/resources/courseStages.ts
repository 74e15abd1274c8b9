import type { StageConfiguration } from '../../src/domain/cycles'
import type { MemberCall } from '../access'
import { isMaker, members, moderators, Refusal, reply, type Resource, type Row, type World } from '../kit'
import type { Context } from '../resource'
import { countToGrade, gradingFigures } from './courseGrading'
import { percentFinished } from './courseLearning'
import type { Course } from './courses'
import { checkUnbegun, findResting, mentorWork, roleOf } from './cycles'
import {
  findStage,
  growthStages,
  isComplete,
  stagesOf,
  type GrowthProcess,
  type GrowthStage,
} from './processes'
import { resultOf } from './stageQuestions'

/** The courses of a cycle, for one result of its questionnaire or for everybody. */
interface CycleCourses extends Row {
  cycleId: number
  levelingFormRuleId: number | null
  courseIds: number[]
  /** When each of them came, by its id. Those without a date were there from the start. */
  addedAt?: Record<number, Date>
}

const coursesIn = ({ courses }: World, { courseIds }: CycleCourses) =>
  courseIds.flatMap((id) => courses.find(id) ?? [])

export const cycleCourses: Resource<CycleCourses> = {
  attributes: [],
  relations: {
    cycle: { one: 'cycles', by: 'cycleId' },
    levelingFormRule: { one: 'levelingFormRules', by: 'levelingFormRuleId' },
    courses: { many: 'courses', of: (set, { world }) => coursesIn(world, set) },
  },
}

type Stage = Readonly<GrowthStage>

/** Those that the participant has been given. */
export function coursesOf(stage: Stage, context: Context) {
  const { world } = context
  const process = world.growthProcesses.get(stage.processId)
  const leveling = stagesOf(world, process).find(({ type }) => type === 'levelings')
  const { courseByLeveling } = growthStages.computed.configuration(stage, context) as StageConfiguration
  const ruleId = courseByLeveling && leveling ? resultOf(world, leveling).ruleId : null
  return world.cycleCourses
    .where('cycleId', process.cycleId)
    .filter(({ levelingFormRuleId }) => levelingFormRuleId === ruleId)
    .flatMap((set) => coursesIn(world, set))
}

/** Those stages of some processes in which a course lies open. */
export const stagesWith = (context: Context, course: Row, processes: readonly Readonly<GrowthProcess>[]) =>
  processes
    .flatMap((process) => stagesOf(context.world, process))
    .filter(({ type, step }) => type === 'courseStages' && step !== 'locked')
    .filter((stage) => coursesOf(stage, context).some(({ id }) => id === course.id))

/** Whether a course lies open in a stage of the caller's own. */
export const studies = (call: MemberCall, course: Row) =>
  stagesWith(call, course, call.world.growthProcesses.where('userId', call.user.id)).length > 0

/** Who mentors or manages a cycle looks through its courses, as its makers do. */
const mayPreview = (context: Context, cycle: Row) =>
  isMaker(context) ||
  (['mentor', 'manager'] as const).some((role) => roleOf(context.world, cycle, context.user, role) !== null)

/** Whether somebody meets a course in the preview of a cycle. */
export const previews = (context: Context, course: Row) =>
  context.world.cycleCourses.all.some(
    ({ cycleId, courseIds }) => courseIds.includes(course.id) && mayPreview(context, { id: cycleId }),
  )

/** Whoever had ended the stage by then hasn't taken the course there. */
export const cameLate = (world: World, { id }: Row, { processId, collectingFinishedAt, finishedAt }: Stage) =>
  world.cycleCourses
    .where('cycleId', world.growthProcesses.get(processId).cycleId)
    .some(({ addedAt }) => Number(addedAt?.[id]) > Number(collectingFinishedAt ?? finishedAt ?? Infinity))

const learnerIn = (world: World, stage: Stage) => ({
  id: world.growthProcesses.get(stage.processId).userId,
  stage,
})

/** Participants go through all courses; then their mentor grades them. */
isComplete.courseStages = (stage, context) => {
  const learner = learnerIn(context.world, stage)
  const isDone = (course: Readonly<Course>) => {
    if (stage.step !== 'mentoring') return percentFinished(course, { ...context, learner }) === 100
    const { total, graded } = gradingFigures(context.world, course, learner)
    return graded >= total
  }
  return coursesOf(stage, context).every(isDone)
}

members.get('course_stages/:stage/courses', (call) => {
  const { world, params } = call
  const { stage } = findStage(call, 'courseStages', params.stage)
  const learner = (call.learner = learnerIn(world, stage))
  return reply('courses', coursesOf(stage, call), {
    /** Of what needs a grade. */
    rowMeta: (course) => {
      const { total, graded, answered } = gradingFigures(world, course, learner)
      return { cardsStats: { total, finishedMentor: graded, finishedMentored: answered } }
    },
  })
})

/** A course of a stage, with what its participant has made of it. They have it once the stage is open. */
export function findStageCourse(call: MemberCall, params: { stage: string; course: string }) {
  const { stage, role } = findStage(call, 'courseStages', params.stage)
  const course = coursesOf(stage, call).find(({ id }) => id === Number(params.course))
  if (!course) throw new Refusal(404)
  if (role === 'mentored' && stage.step === 'locked') throw new Refusal(403)
  call.learner = learnerIn(call.world, stage)
  return course
}

members.get('course_stages/:stage/courses/:course', (call) =>
  reply('courses', findStageCourse(call, call.params)),
)

/** An activity of any of them, with whoever answers it there. */
export function findStageCard(call: MemberCall, params: { stage: string; card: string }) {
  const card = call.world.courseCards.get(Number(params.card))
  const { courseId } = call.world.courseMods.get(card.courseModId)
  findStageCourse(call, { stage: params.stage, course: String(courseId) })
  return { card, userId: call.learner!.id }
}

function findPreviewed(call: MemberCall, id: string) {
  const cycle = call.find('cycles', id)
  if (!mayPreview(call, cycle)) throw new Refusal(403)
  return cycle
}

export const coursesOfCycle = (world: World, { id }: Row) => [
  ...new Set(world.cycleCourses.where('cycleId', id).flatMap((set) => coursesIn(world, set))),
]

/** Answers in its courses. */
mentorWork.totalActivitiesToCorrect = (cycle, context) =>
  coursesOfCycle(context.world, cycle).reduce(
    (sum, course) => sum + (countToGrade({ ...context, cycle }, course) ?? 0),
    0,
  )

members.get('cycles/:cycle/mentor/courses', (call) => {
  call.cycle = findPreviewed(call, call.params.cycle)
  return reply('courses', coursesOfCycle(call.world, call.cycle))
})

/** A course as those who grade in it have it: its moderators, or in a cycle those who mentor there. */
export function findGraded(call: MemberCall, params: { cycle?: string; course: string }) {
  if (!params.cycle) return call.find('courses', params.course)
  const cycle = (call.cycle = findPreviewed(call, params.cycle))
  const found = coursesOfCycle(call.world, cycle).find(({ id }) => id === Number(params.course))
  if (!found) throw new Refusal(404)
  return found
}

members.get('cycles/:cycle/mentor/courses/:course', (call) => reply('courses', findGraded(call, call.params)))

members.get('cycles/:cycle/cycle_courses', (call) =>
  reply('cycleCourses', call.world.cycleCourses.where('cycleId', findPreviewed(call, call.params.cycle).id)),
)

type Links = { data: { id: number | string }[] }

/** Each course once. Only published ones can be chosen. */
function addCourses(
  call: MemberCall,
  { courseIds, addedAt }: Pick<CycleCourses, 'courseIds' | 'addedAt'>,
  { data }: Links,
) {
  const chosen = data.map(({ id }) => call.find('courses', id))
  if (!chosen.every(({ published }) => published)) throw new Refusal(422, { code: 'unpublished' })
  const added = [...new Set(chosen.map(({ id }) => id))].filter((id) => !courseIds.includes(id))
  const dates = Object.fromEntries(added.map((id) => [id, new Date()]))
  return { courseIds: [...courseIds, ...added], addedAt: { ...addedAt, ...dates } }
}

moderators.post('cycles/:cycle/cycle_courses', (call) => {
  const { world, body, find } = call
  const { id: cycleId } = findResting(call)
  const { relationships } = (body as { data: { relationships: Record<string, { data: unknown }> } }).data
  const rule = relationships.leveling_form_rule?.data as { id: string | null } | null
  const levelingFormRuleId = rule?.id ? Number(rule.id) : null
  if (levelingFormRuleId)
    find('levelingForms', world.levelingFormRules.get(levelingFormRuleId).levelingFormId)
  const isKnown = world.cycleCourses
    .where('cycleId', cycleId)
    .some((set) => set.levelingFormRuleId === levelingFormRuleId)
  if (isKnown) throw new Refusal(422, { code: 'taken', attribute: 'leveling_form_rule' })
  const added = addCourses(call, { courseIds: [] }, relationships.courses as Links)
  return reply('cycleCourses', world.cycleCourses.add({ cycleId, levelingFormRuleId, ...added }))
})

const setPath = 'cycles/:cycle/cycle_courses/:set/relationships/courses'

const findSet = (call: MemberCall & { params: { cycle: string; set: string } }) =>
  call.world.cycleCourses.get(call.params.set, { cycleId: findResting(call).id })

moderators.post(setPath, (call) => {
  const set = findSet(call)
  const added = addCourses(call, set, call.body as Links)
  return reply('courses', coursesIn(call.world, call.world.cycleCourses.update(set, added)))
})

moderators.delete(setPath, (call) => {
  const set = findSet(call)
  const leaving = call.query.getAll('data[]').map((text) => Number(JSON.parse(text).id))
  const courseIds = set.courseIds.filter((id) => !leaving.includes(id))
  if (courseIds.length < set.courseIds.length) checkUnbegun(call.world, { id: set.cycleId })
  call.world.cycleCourses.update(set, { courseIds })
})
