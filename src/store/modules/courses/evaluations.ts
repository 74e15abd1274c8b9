import { coursePath } from '@/domain/courseModes'
import type { CourseAnswer, CourseGrade } from '@/domain/courses'
import {
  gradingOverText,
  isGiven,
  isOthers,
  isOvertaken,
  othersText,
  type CourseEvaluation,
  type GradeChange,
} from '@/domain/grading'
import type { Person } from '@/domain/people'
import { sameId } from '@/helpers/ids'
import { latest } from '@/helpers/latest'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { ErrorForUser } from '@/services/failures'
import type { HttpResult } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { decisions, type DecidedCard, type Decisions } from '../../decisions'
import { ask, send } from '../../send'
import { isTaken } from '../../sharedRecords'
import type { ModuleContext } from '../../typing'
import { reads as courseReads } from './writes'

type Id = number | string

/** Whose course is graded. */
interface Graded {
  courseId: number
  userId: number
}

/** An answer: somebody's in a course, or that of the participant of a stage. */
export interface GradedAnswer {
  courseId: number
  cardId: number
  userId?: number
  stageId?: Id
}

/** Somebody who has finished an activity, with what they have answered. */
export interface GradedPerson extends Person {
  $answers?: (CourseAnswer & { updatedAt?: string })[]
  $courseCardEvaluated?: CourseGrade
}

interface State extends Decisions<GradedPerson> {
  /** The participant whose course is open, with whoever has taken them on. */
  held?: Graded & { evaluation?: CourseEvaluation }
}

/** Names the activity and the learner, too. */
export const gradePath = ({ courseId, cardId, userId, stageId }: GradedAnswer) =>
  stageId
    ? path`course_stages/${stageId}/course_cards/${cardId}/course_card_evaluateds`
    : path`users/${userId!}/courses/${courseId}/course_cards/${cardId}/course_card_evaluateds`

const evaluationsOf = ({ userId, courseId }: Graded) =>
  path`users/${userId}/courses/${courseId}/course_evaluations`

const readGrade = (result: HttpResult) => readResource<CourseGrade>(result, 'course_card_evaluateds')

const finishNow = () => ({ finished_at: new Date().toISOString() })

const answers = decisions<GradedPerson>({
  paths({ courseId, cardId, cycleId }) {
    const place = cycleId
      ? path`cycles/${cycleId}/mentor/courses/${courseId}/course_cards/${cardId}`
      : path`courses/${courseId}/grader/course_cards/${cardId}`
    return { list: `${place}/users`, stats: `${place}/stats` }
  },
  filter: 'course_card_evaluateds.id',
  sort: 'records.finished_at',
  query: (list) => ({ include: list === 'waiting' ? 'answers' : 'answers,course_card_evaluated' }),
  read: (result) => readResource<GradedPerson[]>(result, 'users')!,
  key: 'activitiesToCorrect',
})

const isOf = (one: Graded | undefined, { userId, courseId }: Graded) =>
  sameId(one?.userId, userId) && sameId(one?.courseId, courseId)

const mutations = {
  ...answers.mutations,
  hold: (state: State, held?: Graded) => void (state.held = held && { ...held }),
  setEvaluation({ held }: State, { evaluation, ...graded }: Graded & { evaluation?: CourseEvaluation }) {
    if (held && isOf(held, graded)) held.evaluation = evaluation
  },
  /** Whoever grades them holds the same record: the next click corrects it. */
  putGrade({ lists }: State, { person, grade }: { person: GradedPerson; grade?: CourseGrade }) {
    for (const held of [person, ...lists.finished.items])
      if (held.id === person.id) held.$courseCardEvaluated = grade
  },
}

type Context = ModuleContext<State, object, typeof mutations>

/** Reads of grades. What is given meanwhile, they don't know of. */
const reads = latest()

interface GivenGrade {
  answer: GradedAnswer
  change: GradeChange
  isModerator: boolean
  /** Where all answers to it are graded. */
  about?: DecidedCard & { person: GradedPerson }
}

async function readStored(answer: GradedAnswer): Promise<CourseGrade | undefined> {
  const result = await apiClient.get(gradePath(answer))
  if (!result.ok && result.status !== 404) throw result
  return result.ok ? readGrade(result) : undefined
}

const refuseOthers = () => Object.assign(new ErrorForUser(othersText), { status: 422 })

/** Whoever grades a participant has taken them on. Somebody else's get no grade. */
async function claim({ dispatch, rootGetters }: Context, graded: Graded) {
  try {
    const evaluation = await dispatch('courses/evaluations/takeOn', graded, { root: true })
    if (isOthers(evaluation, rootGetters.getUser.id!)) throw refuseOthers()
  } catch (failure) {
    throw isTaken(failure) ? refuseOthers() : failure
  }
}

/** Resolves with whether the answer has another grade by now. That is read, and nothing is sent. */
async function giveGrade(
  context: Context,
  { answer, change, isModerator, about }: GivenGrade,
): Promise<boolean> {
  const { commit } = context
  const { courseId, cardId, userId } = answer
  const { was, mine, tried } = change
  const body = { data: { attributes: { percent: mine.percent, text: mine.text } } }
  const address = gradePath(answer)
  let stored = was || tried?.length ? await readStored(answer) : undefined
  if (!stored) {
    if (isModerator) await claim(context, { userId: userId!, courseId })
    try {
      await send(apiClient.post(address, body))
    } catch (failure) {
      if (!isTaken(failure)) throw failure
      stored = await readStored(answer)
    }
  }
  const isOther = isOvertaken(change, stored)
  if (stored && !isOther && !isGiven(change, stored)) await send(apiClient.put(address, body))
  const graderRole = stored?.graderRole ?? (isModerator ? 'grader' : 'mentor')
  const grade: CourseGrade = isOther ? stored! : { ...stored, ...mine, graderRole }
  reads.change()
  courseReads.change()
  const place = coursePath({ task: 'grade', ...answer }, answer.stageId)
  commit('courses/setGrade', { path: place, cardId, grade }, { root: true })
  if (about) {
    const { person, ...card } = about
    commit('putGrade', { person, grade })
    if (!was) answers.settle(context, { about: card, id: person.id, isKept: true })
  }
  return isOther
}

/** It can have ended on another device. By activity, nobody knows beforehand whose grades can't change any more. */
async function explain(
  { dispatch, rootGetters }: Context,
  { answer, change, about }: GivenGrade,
  failure: unknown,
) {
  const { status } = Object(failure) as HttpResult
  if (status !== 403 || !change.was) throw failure
  const isInStage = Boolean(answer.stageId || about?.cycleId)
  const refusal = Object.assign(new ErrorForUser(gradingOverText(isInStage)), { status })
  if (isInStage) throw refusal
  const graded = { userId: answer.userId!, courseId: answer.courseId }
  const evaluation = await dispatch('courses/evaluations/fetchCourseEvaluations', graded, { root: true })
  if (evaluation?.finishedAt) throw refusal
  throw isOthers(evaluation, rootGetters.getUser.id!) ? refuseOthers() : failure
}

/** Grades, and the moderators who have taken on a participant. */
export default {
  namespaced: true,
  state: (): State => ({ ...answers.state(), held: undefined }),
  getters: {
    /** The answers to the open activity. */
    getAnswers: (state: State): Decisions<GradedPerson> => state,
    /** Who has taken on the participant whose course is open. */
    getEvaluation: ({ held }: State) => held?.evaluation,
  },
  mutations,

  actions: {
    ...answers.actions,

    /** Reads the grade of an answer into the open course, if it has one. Where all answers are graded, it goes to its person. */
    async fetch(
      { commit }: Context,
      { person, ...answer }: GradedAnswer & { person?: GradedPerson },
    ): Promise<void> {
      const [result, isNewest] = await reads.read(() => apiClient.get(gradePath(answer)))
      if (!result.ok && result.status !== 404) throw result
      const grade = result.ok ? readGrade(result) : undefined
      if (isNewest) {
        const place = coursePath({ task: 'grade', ...answer }, answer.stageId)
        commit('courses/setGrade', { path: place, cardId: answer.cardId, grade }, { root: true })
        if (person) commit('putGrade', { person, grade })
      }
    },

    /**
     * Gives a grade, or corrects it. A moderator takes on the participant first: else two of them could overwrite each other.
     * Where there is another one than the grader knows, that is read, and what was to be given is refused.
     */
    async evaluate(context: Context, grading: GivenGrade): Promise<void> {
      const { about } = grading
      const give = () => giveGrade(context, grading)
      const given = about ? answers.decide(context, about, give) : give()
      const isOther = await given.catch((failure) => explain(context, grading, failure))
      if (!isOther) return
      const text = grading.change.was
        ? 'Esta avaliação mudou desde que você a abriu. Confira a atual antes de enviar a sua.'
        : 'Esta atividade já tinha sido avaliada. Confira a avaliação dada.'
      throw Object.assign(new ErrorForUser(text), { status: 422 })
    },

    /** Who has taken on a participant, if anybody has. */
    async fetchCourseEvaluations({ commit }: Context, graded: Graded): Promise<CourseEvaluation | undefined> {
      const result = await apiClient.get(evaluationsOf(graded))
      if (!result.ok && result.status !== 404) throw result
      const evaluation = result.ok ? readResource<CourseEvaluation>(result, 'course_evaluations') : undefined
      commit('setEvaluation', { ...graded, evaluation })
      return evaluation
    },

    /** The user takes on a participant. Refused if somebody else has. */
    async createCourseEvaluation(context: Context, graded: Graded): Promise<CourseEvaluation> {
      const { commit, dispatch, rootGetters } = context
      const { id: graderId } = rootGetters.getUser
      try {
        const result = await ask(apiClient.post(evaluationsOf(graded), { data: {} }))
        const evaluation = { graderId, ...readResource<CourseEvaluation>(result, 'course_evaluations')! }
        commit('setEvaluation', { ...graded, evaluation })
        return evaluation
      } catch (failure) {
        if (!isTaken(failure)) throw failure
        const theirs = await dispatch('courses/evaluations/fetchCourseEvaluations', graded, { root: true })
        if (theirs && sameId(theirs.graderId, graderId)) return theirs
        throw failure
      }
    },

    /** Finds out who has taken on a participant. If nobody has, the user does. */
    async takeOn({ dispatch }: Context, graded: Graded): Promise<CourseEvaluation> {
      const found = await dispatch('courses/evaluations/fetchCourseEvaluations', graded, { root: true })
      return found ?? dispatch('courses/evaluations/createCourseEvaluation', graded, { root: true })
    },

    /** All is graded: the participant hears so, and nothing is corrected any more. */
    async updateCourseEvaluation({ commit, dispatch }: Context, graded: Graded): Promise<void> {
      const evaluation = await dispatch('courses/evaluations/takeOn', graded, { root: true })
      const attributes = finishNow()
      await send(
        apiClient.put(`${evaluationsOf(graded)}${path`/${evaluation.id}`}`, { data: { attributes } }),
      )
      const finishedAt = attributes.finished_at
      commit('setEvaluation', { ...graded, evaluation: { ...evaluation, finishedAt } })
    },

    /** The same for everybody whom the user has taken on and graded. */
    finishAll: (_: Context, courseId: number): Promise<HttpResult> =>
      send(
        apiClient.put(path`courses/${courseId}/grader/course_evaluations`, {
          data: { type: 'course_evaluations', attributes: finishNow() },
        }),
      ),
  },
}
