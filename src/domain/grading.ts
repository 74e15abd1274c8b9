import { isSame, settle, type Late } from './late'
import type { CourseTask } from './courseModes'
import type { CycleRole } from './cycles'
import {
  freeWay,
  isGradable,
  openMods,
  type Course,
  type CourseCard,
  type CourseGrade,
  type Place,
} from './courses'
import type { StageStep } from './processes'

type Id = number | string

/** A moderator has taken on a participant. Until that is over, nobody else grades them in the course. */
export interface CourseEvaluation {
  id: number
  finishedAt?: string | null
  /** Not every server tells it. */
  graderId?: Id | null
}

// Who may do what

interface Viewer {
  id: Id
  isAdmin?: boolean
  isEditor?: boolean
}

/** Where grades are given, with the moderators who only read there. */
const readers = {
  /** All that a participant has done, at the desk. */
  participant: ['isAdmin'],
  /** The same in a dialog. */
  dialog: ['isAdmin', 'isEditor'],
  /** What all participants have answered to one activity. */
  activity: [],
  phone: [],
} as const satisfies Record<string, readonly (keyof Viewer)[]>

export type GradingPlace = keyof typeof readers

export interface Grading {
  viewer: Viewer
  /** What the viewer is in the cycle, and outside of one in the course. */
  role?: CycleRole | 'grader' | 'participant' | null
  /** Where the course stage stands, in a cycle. */
  step?: StageStep
  /** Outside of one, as far as it is known. */
  evaluation?: CourseEvaluation | null
}

export const isGradingOver = ({ step, evaluation }: Pick<Grading, 'step' | 'evaluation'>) =>
  step === 'finished' || Boolean(evaluation?.finishedAt)

/** Why a grade can't be corrected then. */
export const gradingOverText = (isInStage: boolean) =>
  isInStage
    ? 'A etapa já foi finalizada e por isso não será possível fazer edições nas avaliações.'
    : 'A avaliação já foi finalizada e por isso não será possível fazer edições.'

/** Another moderator grades the participant. */
export const isOthers = (evaluation: CourseEvaluation | null | undefined, viewerId: Id) =>
  !isGradingOver({ evaluation }) &&
  evaluation?.graderId != null &&
  String(evaluation.graderId) !== String(viewerId)

/** Why a grade isn't given then. */
export const othersText = 'Não foi possível confirmar a moderação deste participante.'

/** Moderates the course, and nobody else has taken on the participant. */
const isModerator = ({ viewer, role, evaluation }: Grading) =>
  role === 'grader' && !isOthers(evaluation, viewer.id)

/**
 * Everybody else reads. An answer has one grade; once the grading is over it stands, but what is answered later still
 * gets one. Whoever studies a course both in a cycle and outside of it has a mentor and a moderator: what one of them
 * has graded, the other only reads.
 */
export function mayGrade(
  grading: Grading & { place: GradingPlace; grade?: Pick<CourseGrade, 'graderRole'> | null },
): boolean {
  const { viewer, role, step, place, grade } = grading
  if (step === 'locked' || (isGradingOver(grading) && (grade || place === 'dialog'))) return false
  if (grade?.graderRole && grade.graderRole !== role) return false
  return role === 'mentor' || (isModerator(grading) && !readers[place].some((kind) => viewer[kind]))
}

/** Once nothing waits any more. */
export const mayEndEvaluation = (grading: Grading) =>
  !isGradingOver(grading) && (Boolean(grading.viewer.isAdmin) || isModerator(grading))

// Grades

/** One value: nobody's text stands beside the percentage of somebody else. */
export interface GradeValue {
  text: string
  percent: number
}

export const valueOf = (grade?: CourseGrade | null): GradeValue | undefined =>
  grade ? { text: grade.text ?? '', percent: grade.percent } : undefined

/** What is given for an answer, in place of what was there when it was begun. */
export type GradeChange = Late<GradeValue | undefined> & { mine: GradeValue }

/** Somebody else has given another grade since: that stays until the grader has seen it. */
export const isOvertaken = (change: GradeChange, theirs?: CourseGrade | null) =>
  Boolean(theirs) && settle(change, valueOf(theirs)).unsent !== undefined

export const isGiven = ({ mine }: GradeChange, theirs: CourseGrade) => isSame(valueOf(theirs), mine)

// What waits

/** How far somebody's course has come. Lists have it from the server, which counts the same. */
interface GradingFigures {
  totalActivities: number
  participantAnswered: number
  graderEvaluated: number
}

/** What isn't published holds nobody up. */
export const needsGrade = (card: CourseCard) => card.published && isGradable(card)

export const gradedActivities = (course: Course): CourseCard[] =>
  openMods(course).flatMap(({ $courseCards }) => $courseCards.filter(needsGrade))

/** What is published after participants have ended their part, or the grading is over, isn't asked of them any more. */
export function gradingFigures(
  course: Course,
  grading: Pick<Grading, 'step' | 'evaluation'> = {},
): GradingFigures {
  const all = gradedActivities(course)
  const answered = all.filter(({ finished, finishedMentor }) => finished || finishedMentor)
  const isAsked = !isGradingOver(grading) && grading.step !== 'mentoring'
  return {
    totalActivities: (isAsked ? all : answered).length,
    participantAnswered: answered.length,
    graderEvaluated: answered.filter(({ finishedMentor }) => finishedMentor).length,
  }
}

/** How many activities wait, and for whom. The grading can end when there are none. */
export const waitingFor = ({ totalActivities, participantAnswered, graderEvaluated }: GradingFigures) => ({
  participant: totalActivities - participantAnswered,
  grader: participantAnswered - graderEvaluated,
})

export const areAllGraded = ({ totalActivities, graderEvaluated }: GradingFigures) =>
  graderEvaluated >= totalActivities

/** The same in a list of participants, where it also tells whether their evaluation is over. */
export interface ParticipantFigures extends GradingFigures {
  courseEvaluated: boolean
}

export const mayFinish = (figures: ParticipantFigures, grading: Grading) =>
  !figures.courseEvaluated && areAllGraded(figures) && mayEndEvaluation(grading)

/** What the list at the desk offers for a participant: first of all to take them on, if nobody has. */
export function offerFor(
  figures: ParticipantFigures,
  grading: Grading,
): 'claim' | 'finish' | 'grade' | 'view' {
  if (figures.courseEvaluated) return 'view'
  const isTheirs = mayGrade({ ...grading, place: 'participant' })
  if (isTheirs && !grading.evaluation) return 'claim'
  if (mayFinish(figures, grading)) return 'finish'
  return isTheirs ? 'grade' : 'view'
}

/** The mentor's progress, in percent. */
export const gradedPercent = ({ totalActivities, graderEvaluated }: GradingFigures) =>
  totalActivities ? (100 * graderEvaluated) / totalActivities : 100

/** How much waits on an activity for whoever opens the course with this task. */
export function waitingOn(task: CourseTask, card: CourseCard): number {
  const { finished, finishedMentor, meta } = card
  if (task === 'comments') return meta?.commentsToApprove ?? 0
  if (!needsGrade(card)) return 0
  if (task === 'activity') return meta?.activitiesToCorrect ?? 0
  return task === 'grade' && finished && !finishedMentor ? 1 : 0
}

/** They have all the grades that they need. By activity, `finishedMentor` says nothing: it is about the moderator. */
export const areGraded = (task: CourseTask, cards: readonly CourseCard[]) =>
  (task === 'grade' || task === 'activity') &&
  cards
    .filter(needsGrade)
    .every((card) => (task === 'activity' ? !waitingOn(task, card) : card.finishedMentor))

/** For the mentor. There are no courses as long as their list hasn't loaded; an empty one holds nobody up. */
export const mayEndCourseStage = (
  { role, step }: Pick<Grading, 'role' | 'step'>,
  courses?: readonly { percentFinishedMentor?: number | string | null }[] | null,
) =>
  role === 'mentor' &&
  step === 'mentoring' &&
  Boolean(courses?.every(({ percentFinishedMentor }) => Number(percentFinishedMentor) >= 100))

// The way through a course

/** Only what is graded, if that is wanted and there is anything. */
export function gradingWay(course: Course, onlyGradable: boolean): Place[] {
  const way = freeWay(course)
  const graded = onlyGradable ? way.filter(({ card }) => isGradable(card)) : []
  return graded.length ? graded : way
}

/** Where grading goes on: at the first activity without its grade, else at the last one. For comments: where some wait. */
export function firstToGrade(task: CourseTask, way: readonly Place[]): Place | undefined {
  const activities = way.filter(({ atEnd }) => !atEnd)
  const there = activities.filter(({ card }) => card.published)
  const commented = task === 'comments' && there.find(({ card }) => waitingOn(task, card))
  return commented || (there.find(({ card }) => !areGraded(task, [card])) ?? there.at(-1) ?? activities[0])
}
