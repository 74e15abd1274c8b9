import {
  findAnswer,
  layAnswer,
  lostAnswers,
  nameOf,
  titleOf,
  unsentAnswer,
  type GivenAnswer,
  type WrittenAnswer,
} from '@/domain/courseAnswers'
import {
  createCourse,
  findCard,
  finishCards,
  finishMod,
  isUntouched,
  settledNames,
  whatIsMissing,
  type Course,
  type CardMeta,
  type CourseCard,
  type CourseGrade,
  type CourseMod,
  type ListedCourse,
} from '@/domain/courses'
import { loaded } from '@/domain/pendingChanges'
import { keepSaves } from '@/helpers/autosave'
import { addRecord } from '@/helpers/ids'
import { latest } from '@/helpers/latest'
import { path } from '@/helpers/path'
import { hasContent } from '@/helpers/plainText'
import { byPosition, reorder } from '@/helpers/positions'
import { snakeKeys } from '@/helpers/stringHelpers'
import { apiClient } from '@/services/clients'
import { ErrorForUser } from '@/services/failures'
import type { HttpResult, Query } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { fetchInto } from '../../fetchInto'
import { pendingChanges } from '../../pendingChanges'
import { ask } from '../../send'
import { createOnce, isDeleted, isRefusedAs, sendRemoval } from '../../sharedRecords'
import type { ModuleContext } from '../../typing'
import { setProperty } from '../../setProperty'
import { tellDeletion } from '../../sharedEditors'
import { deliverAnswer, joinOf, readGiven, type AnswerChange } from './answers'
import cards from './cards'
import commentsApproval from './commentsApproval'
import evaluations from './evaluations'
import groups from './groups'
import mods from './mods'
import participants from './participants'
import questions from './questions'
import recordView, { type ViewRecord } from './recordView'
import { include, reads, write } from './writes'

interface State {
  courses: ListedCourse[]
  course: Course
  /** Where the open one is read. */
  path: string
  /** It is the user's own, and not that of a participant. */
  isOwn: boolean
  /** The module that an editor created or saved last. */
  mod: Pick<CourseMod, 'name' | 'description'>
  saving: boolean
  /** Answers that the server doesn't have yet, or has taken since the course was read. */
  changes: Record<string, AnswerChange>
  /** How often something was finished after its course was closed: lists show what was before. */
  lateEnds: number
  /** Activities whose answers are being sent, to be judged. */
  sending: number[]
  /** When the open one was read. */
  readAt: number
}

type Context = ModuleContext<State, object, typeof mutations>

const inUse = 'Este curso faz parte de um processo de formação e não pode ser excluído.'

/** Reads of the list. */
const lists = latest()

/** Its course can be open by another address than the one where it was begun. */
async function read(
  { dispatch, rootGetters }: Pick<ModuleContext, 'dispatch' | 'rootGetters'>,
  change: AnswerChange,
): ReturnType<typeof readGiven> {
  try {
    const path = rootGetters['courses/ownPath'](change.place.courseId) ?? change.path
    return await readGiven({ ...change, path })
  } catch (failure) {
    if (joinOf(change) && isDeleted(failure)) void dispatch('courses/loseAnswer', change, { root: true })
    throw failure
  }
}

const answers = pendingChanges<AnswerChange>('courses', ({ dispatch, rootGetters }) => ({
  hasDrafts: true,
  read: (change) => read({ dispatch, rootGetters }, change),
  joinOf,
  deliver: (change, learn) => deliverAnswer(dispatch, change, learn),
  tell(_, failure) {
    void dispatch('tellFailure', { message: 'Não foi possível salvar a resposta.', failure }, { root: true })
    // Another device can have sent what this one still shows as open.
    void dispatch('courses/refresh', undefined, { root: true }).catch(() => {})
  },
}))

/** Everything in its order, with what was answered here since it was read. */
function arrange(course: Course, { course: held, changes, isOwn }: State): Course {
  const attempts = new Map(
    held.id === course.id
      ? held.$courseMods.flatMap(({ $courseCards }) => $courseCards.map((card) => [card.id, card.attempts]))
      : [],
  )
  const arranged = {
    ...course,
    percentFinished: Number(course.percentFinished) || 0,
    $courseMods: byPosition(course.$courseMods ?? []).map((mod) => ({
      ...mod,
      name: mod.name ?? '',
      $courseCards: byPosition(mod.$courseCards ?? []).map((card) => ({
        ...card,
        attempts: attempts.get(card.id),
        ...(card.$question && {
          $question: { ...card.$question, $choices: byPosition(card.$question.$choices ?? []) },
        }),
      })),
    })),
  }
  if (isOwn) for (const change of Object.values(changes)) show(arranged, change)
  return arranged
}

/** What is finished takes no answers any more: it has those that were sent. */
function show(course: Course, given: GivenAnswer) {
  const card = findCard(course, given.cardId)
  if (card && !card.finished) layAnswer(card, given)
}

/** Whatever comes too late for its place is the only copy of that. */
function setAside({ dispatch }: Context, card: CourseCard, given: GivenAnswer) {
  const stored = findAnswer(card.$answers ?? [], given)?.text ?? ''
  const text = joinOf(given)?.('', { before: [stored], now: String(given.value ?? '') }).trim()
  const answer = unsentAnswer({ ...given, title: titleOf(card, given.key) })
  if (text) void dispatch('unsentTexts/add', { ...answer, text }, { root: true })
}

/** Their activities are gone: whoever wrote them reads them at once, and nothing more of them is sent. */
function lose(context: Context, lost: WrittenAnswer[]) {
  for (const answer of lost) {
    const text = { ...unsentAnswer(answer), reason: 'Esta atividade não está mais disponível.' }
    if (hasContent(text.text)) void context.dispatch('unsentTexts/lose', text, { root: true })
  }
  const names = lost.map(nameOf)
  answers.actions.drop(context, ({ id }) => names.includes(id))
}

/** What is being typed can lose its place, and so can what was saved a moment ago. */
function followAnswers(context: Context, now: Course) {
  keepSaves()
  const { course, isOwn } = context.state
  if (isOwn && course.id === now.id) lose(context, lostAnswers(course, now))
}

const findMod = ({ course }: State, modId: number) => course.$courseMods.find(({ id }) => id === modId)

/** An answer about a record itself doesn't bring what stands below it. */
const mutations = {
  ...answers.mutations,
  keepChange(state: State, change: AnswerChange) {
    answers.mutations.keepChange(state, change)
    if (state.isOwn) show(state.course, change)
  },

  setProperty,
  setSaving: (state: State, isSaving: boolean) => void (state.saving = isSaving),
  updateDate: (state: State, date: Date) => void (state.course.updatedAt = date),
  /** Of another place nothing is known. */
  setPlace(state: State, place: Pick<State, 'path' | 'isOwn'>) {
    if (place.path !== state.path) state.course = createCourse()
    Object.assign(state, place)
  },
  setReadAt: (state: State, readAt: number) => void (state.readAt = readAt),
  setCourse: (state: State, course: Course) => void (state.course = arrange(course, state)),
  /** What its makers have settled about it. */
  editCourse({ course }: State, settled: Course) {
    const { $courseMods, percentFinished } = course
    Object.assign(course, settled, { $courseMods, percentFinished })
  },
  /** The answers that wait are sent all the same. */
  resetCourse: (state: State) => void Object.assign(state, { course: createCourse(), path: '', isOwn: true }),

  setCourses: (state: State, courses: ListedCourse[]) => void (state.courses = courses),
  addCourse: (state: State, course: ListedCourse) => void (state.courses = addRecord(state.courses, course)),
  /** What has become of the open one. How far the user is in it, and what they are there, only the list says. */
  listCourse(state: State) {
    const { $courseMods, ...course } = state.course
    state.courses = state.courses.map((held) => {
      if (held.id !== course.id) return held
      const { percentFinished, userRole, meta } = held
      const modCount = $courseMods.length
      const cardCount = $courseMods.flatMap(({ $courseCards }) => $courseCards).length
      const isComplete = !whatIsMissing(state.course)
      return { ...held, ...course, percentFinished, userRole, meta, modCount, cardCount, isComplete }
    })
  },
  removeCourse(state: State, removedId: number) {
    state.courses = state.courses.filter(({ id }) => id !== removedId)
  },

  setMod: (state: State, mod: CourseMod) => void (state.mod = mod),
  addMod(state: State, mod: CourseMod) {
    state.course.$courseMods = addRecord(state.course.$courseMods, { ...mod, $courseCards: [] })
  },
  editMod(state: State, mod: CourseMod) {
    const held = findMod(state, mod.id)
    if (held) Object.assign(held, mod, { $courseCards: held.$courseCards })
  },
  removeMod(state: State, removedId: number) {
    const rest = state.course.$courseMods.filter(({ id }) => id !== removedId)
    state.course.$courseMods = reorder(rest, [])
  },
  setModsOrder: ({ course }: State, ids: number[]) =>
    void (course.$courseMods = reorder(course.$courseMods, ids)),

  putCard(state: State, { modId, card }: { modId: number; card: CourseCard }) {
    const mod = findMod(state, modId)
    if (!mod) return
    const held = mod.$courseCards.find(({ id }) => id === card.id)
    if (held) Object.assign(held, card)
    else mod.$courseCards.push(card)
  },
  setCardsOrder(state: State, { modId, ids }: { modId: number; ids: number[] }) {
    const mod = findMod(state, modId)
    if (mod) mod.$courseCards = reorder(mod.$courseCards, ids)
  },
  removeCard({ course }: State, removedId: number) {
    const mod = course.$courseMods.find(({ $courseCards }) => $courseCards.some(({ id }) => id === removedId))
    if (!mod) return
    const rest = mod.$courseCards.filter(({ id }) => id !== removedId)
    mod.$courseCards = reorder(rest, [])
  },

  // What a learner has done

  addSending: (state: State, cardIds: number[]) => void state.sending.push(...cardIds),
  removeSending(state: State, cardIds: number[]) {
    state.sending = state.sending.filter((id) => !cardIds.includes(id))
  },
  setAttempts({ course, isOwn }: State, { cardId, attempts }: { cardId: number; attempts: number }) {
    const card = isOwn ? findCard(course, cardId) : undefined
    // They only grow: this can be an answer that was overtaken.
    if (card) card.attempts = Math.max(card.attempts ?? 0, attempts)
  },
  takeResult(state: State, { cardId, record }: { cardId: number; record: ViewRecord }) {
    const { course, isOwn } = state
    const card = isOwn ? findCard(course, cardId) : undefined
    if (!card) return void state.lateEnds++
    card.attempts = record.recurrency ?? card.attempts
    if (!card.hasRecurrency || record.finishedAt || record.percent === 100) finishCards(course, [card])
  },
  finishMod(state: State, modId: number) {
    const mod = state.isOwn ? findMod(state, modId) : undefined
    if (mod) finishMod(state.course, mod)
    else state.lateEnds++
  },

  // What is said of it

  /** The course of somebody else can be open by then. */
  setGrade(state: State, { path, cardId, grade }: { path: string; cardId: number; grade?: CourseGrade }) {
    const card = state.path === path ? findCard(state.course, cardId) : undefined
    if (card) Object.assign(card, { $courseCardEvaluated: grade, finishedMentor: Boolean(grade) })
  },
  /** One answer less waits for the user, or one comment; or as many as the server says. */
  countDecision(
    { course }: State,
    { cardId, key, waiting }: { cardId: number; key: keyof CardMeta; waiting?: number },
  ) {
    const meta = findCard(course, cardId)?.meta
    if (meta) meta[key] = waiting ?? Math.max(0, (meta[key] ?? 0) - 1)
  },
}

/** Courses: the list, and the one that is open, whoever looks at it and wherever it is read. */
export default {
  namespaced: true as const,
  belongsTo: 'institution' as const,
  stop: answers.stop,
  modules: { cards, commentsApproval, evaluations, groups, mods, participants, questions, recordView },

  state: (): State => ({
    ...answers.state(),
    courses: [],
    course: createCourse(),
    path: '',
    isOwn: true,
    mod: { name: '', description: '' },
    saving: false,
    lateEnds: 0,
    sending: [],
    readAt: 0,
  }),

  getters: {
    isSaving: (state: State) => state.saving,
    isSending: (state: State) => (cardId: number) => state.sending.includes(cardId),
    /** An answer to it was given, and the server didn't take it. */
    hasFailed: (state: State) => (cardId: number) =>
      Object.values(state.changes).some((change) => change.cardId === cardId && change.hasFailed),
    /** The server has taken one since the course was read. */
    hasSettled: (state: State) => (cardId: number) =>
      Object.values(state.changes).some((change) => change.cardId === cardId && !change.mustSync),
    get: (state: State) => state.course,
    /** Where the user has this course open as their own. */
    ownPath: (state: State) => (courseId: number) =>
      state.isOwn && state.course.id === courseId ? state.path : undefined,
    /** Answers that the server doesn't have yet. */
    waiting: (state: State) => Object.values(state.changes).filter(({ mustSync }) => mustSync),
    getAll: (state: State) => state.courses,
    lateEnds: (state: State) => state.lateEnds,
    getMod: (state: State) => state.mod,
  },

  mutations,

  actions: {
    fetchAll: fetchInto(mutations, 'setCourses', 'courses', (query?: Query) => ['courses', query], lists),

    /**
     * Opens a course. `path` says where it is read, unless that is its own address: then it is a participant's, if the user
     * isn't `isLearning` there.
     */
    async fetch(
      context: Context,
      {
        courseId,
        path: place = path`courses/${courseId}`,
        isLearning = place === path`courses/${courseId}`,
      }: { courseId: number; path?: string; isLearning?: boolean },
    ) {
      const { state, commit, dispatch } = context
      const before = { ...state.changes }
      let readAt = 0
      const [result, isNewest] = await reads.read(() => {
        readAt = Date.now()
        return ask(apiClient.get(place, { include }))
      })
      if (!isNewest) return result
      const course = readResource<Course>(result, 'courses')!
      followAnswers(context, course)
      const settled = Object.values(state.changes).filter((one) => !loaded(one, before[one.id]))
      commit('forgetChanges', settled)
      commit('setPlace', { path: place, isOwn: isLearning })
      commit('setReadAt', readAt)
      commit('setCourse', course)
      // Nothing more is sent for what is finished.
      void dispatch('courses/dropAnswers', undefined, { root: true })
      return result
    },

    /** Reads the open one again: it can have changed, and another device can have gone on with it. */
    async refresh({ state, dispatch }: Context): Promise<void> {
      const { course, path, isOwn } = state
      const place = { courseId: course.id, path, isLearning: isOwn }
      if (course.id) await dispatch('courses/fetch', place, { root: true })
    },

    /** Only how far the learner is. */
    async fetchProgress({ state, commit }: Context, courseId: number) {
      const query = { fields: { courses: 'percent_finished' } }
      const result = await ask(apiClient.get(state.path || path`courses/${courseId}`, query))
      const { id, percentFinished } = readResource<Course>(result, 'courses')!
      if (state.course.id !== id) return result
      commit('setProperty', { object: state.course, key: 'percentFinished', value: percentFinished })
      return result
    },

    /**
     * Reads what is settled about a course before its editor goes on: others edit it, too. Resolves with nothing if it is gone,
     * and says so.
     */
    async follow(context: Context, courseId: number): Promise<Course | undefined> {
      const { state, commit } = context
      try {
        const course = readResource<Course>(await ask(apiClient.get(path`courses/${courseId}`)), 'courses')!
        if (state.course.id === courseId) commit('editCourse', course)
        return course
      } catch (failure) {
        const known = [state.course, ...state.courses].find(({ id }) => id === courseId)
        const name = known?.name || 'Este curso'
        await tellDeletion(context, failure, { list: 'courses', id: courseId, name })
        commit('removeCourse', courseId)
        return undefined
      }
    },

    async create(
      { state, commit, rootGetters }: Context,
      { name, styleType, styleValue }: Pick<Course, 'name' | 'styleType' | 'styleValue'>,
    ): Promise<HttpResult> {
      const data = { attributes: { name, style_type: styleType, style_value: styleValue } }
      const readAll = async () =>
        readResource<ListedCourse[]>(await ask(apiClient.get('courses')), 'courses') ?? []
      const result = await createOnce(
        { rootGetters },
        {
          place: 'courses',
          // In a cycle nobody has listed them yet.
          known: state.courses.length ? state.courses : await readAll(),
          read: readAll,
          isMade: (course) =>
            course.name === name &&
            course.styleValue === styleValue &&
            !course.description &&
            !course.modCount,
          make: () => ask(apiClient.post('courses', { data })),
          takeOver: ({ id }) => ask(apiClient.get(path`courses/${id}`)),
        },
      )
      const read = () => readResource<Course>(result, 'courses')!
      reads.drop()
      lists.change()
      commit('setPlace', { path: path`courses/${read().id}`, isOwn: true })
      commit('setCourse', read())
      commit('addCourse', read())
      return result
    },

    /** Sends only what is given. */
    update(context: Context, course: Pick<Course, 'id'> & Partial<Course>) {
      const settled = Object.fromEntries(settledNames.map((name) => [name, course[name]]))
      const instructors = course.instructors?.map(snakeKeys)
      const attributes = snakeKeys({ ...settled, instructors })
      return write(
        context as ModuleContext,
        course.id,
        () => ask(apiClient.put(path`courses/${course.id}`, { data: { attributes } })),
        (result) => context.commit('editCourse', readResource<Course>(result, 'courses')!),
      )
    },

    async delete({ commit }: Context, id: number) {
      const result = await sendRemoval(apiClient.delete(path`courses/${id}`)).catch((failure) => {
        throw isRefusedAs('in_use', failure) ? new ErrorForUser(inUse) : failure
      })
      lists.change()
      commit('removeCourse', id)
      return result
    },

    /** Removes one that was just made, as long as nothing has come to it. What can't be read stays. */
    async discard({ commit, dispatch }: Context, created: Course): Promise<void> {
      // Another one can be open by now.
      const result = await ask(apiClient.get(path`courses/${created.id}`, { include })).catch(() => {})
      if (!result) return
      const course = readResource<Course>(result, 'courses')!
      const isInvited = Object.values(result.data.meta?.role_count ?? {}).some(Boolean)
      if (isInvited || !isUntouched({ ...course, $courseMods: course.$courseMods ?? [] }, created))
        return commit('addCourse', course)
      await dispatch('courses/delete', created.id, { root: true })
    },

    /**
     * The learner gives an answer, or takes it back with `null`. It shows at once and is sent, texts after a pause. Refused, a
     * pick goes back to what the server has, and the user is told; a text stays, and goes again.
     */
    answer(context: Context, { pause, ...given }: Omit<GivenAnswer, 'answerId'> & { pause?: number }): void {
      const { course, path } = context.state
      const mod = course.$courseMods.find(({ $courseCards }) =>
        $courseCards.some(({ id }) => id === given.cardId),
      )
      const card = findCard(course, given.cardId)
      if (!mod || !card?.$question) return
      if (card.finished) return setAside(context, card, given)
      const held = findAnswer(card.$answers ?? [], given)
      const change: AnswerChange = {
        ...given,
        id: nameOf(given),
        answerId: held?.id,
        confirmed: held?.[given.field] ?? null,
        place: { courseId: course.id, modId: mod.id, cardId: card.id, questionId: card.$question.id },
        path,
        title: titleOf(card, given.key),
      }
      answers.actions.change(context, { change, pause, readAt: context.state.readAt })
    },

    /** Goes on with the answers that the device has kept. */
    takeUpAnswers: (context: Context): void => answers.actions.takeUp(context),

    /** Sends at once what waits of these activities, or of all. Rejects as long as anything of it isn't saved. */
    sendAnswers: (context: Context, cardIds?: number[]): Promise<void> =>
      answers.actions.flush(context, cardIds && (({ cardId }) => cardIds.includes(cardId))),

    /** The place of a text is gone. If it is on screen, so may be others. */
    loseAnswer(context: Context, answer: WrittenAnswer): void {
      lose(context, [answer])
      void context.dispatch('courses/refresh', undefined, { root: true }).catch(() => {})
    },

    /** Nothing more is sent for activities that are finished by now. What was written stays. */
    dropAnswers(context: Context): void {
      const { course, changes, isOwn } = context.state
      const finished = ({ cardId }: AnswerChange) => {
        const card = isOwn ? findCard(course, cardId) : undefined
        return card?.finished ? card : undefined
      }
      for (const change of Object.values(changes)) {
        const card = change.mustSync && finished(change)
        if (card) setAside(context, card, change)
      }
      answers.actions.drop(context, (change) => Boolean(finished(change)))
    },
  },
}
