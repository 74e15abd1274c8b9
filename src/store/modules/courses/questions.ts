import type { Course, CourseAnswer, CourseCard, CourseChoice, CourseQuestion } from '@/domain/courses'
import {
  holdTexts,
  isQuestionKind,
  newChoice,
  questionForms,
  whatHolds,
  type QuestionKind,
} from '@/domain/courseQuestions'
import { findCard, isLocked } from '@/domain/courses'
import { path } from '@/helpers/path'
import { reorder } from '@/helpers/positions'
import { apiClient } from '@/services/clients'
import { ErrorForUser } from '@/services/failures'
import type { HttpResult } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { ask, send } from '../../send'
import { isDeleted, sendRemoval } from '../../sharedRecords'
import type { ModuleContext } from '../../typing'
import { create, include, write } from './writes'

interface OnCard {
  courseId: number
  modId: number
  cardId: number
}
interface InQuestion extends OnCard {
  questionId: number
}
interface InChoice extends InQuestion {
  choiceId: number
}
/** With the names of the server. */
type Params = Record<string, unknown>

const questionsOf = ({ courseId, modId, cardId }: OnCard) =>
  path`courses/${courseId}/course_mods/${modId}/course_cards/${cardId}/questions`
const placeOf = (question: InQuestion) => questionsOf(question) + path`/${question.questionId}`
const choicesOf = (question: InQuestion) => `${placeOf(question)}/choices`
const choicePlace = (choice: InChoice) => choicesOf(choice) + path`/${choice.choiceId}`
const answersOf = (question: InQuestion) => `${placeOf(question)}/answers`

/** Changes a card of the course that is open by now. */
function changeCard(
  { commit, rootGetters }: ModuleContext,
  { cardId }: OnCard,
  change: (card: CourseCard) => Partial<CourseCard>,
) {
  const card = findCard(rootGetters['courses/get'], cardId)
  if (!card) return
  for (const [key, value] of Object.entries(change(card)))
    commit('courses/setProperty', { object: card, key, value }, { root: true })
}

/** What an answer says of the question itself. Of its choices, more can have been written meanwhile. */
function takeQuestion(context: ModuleContext, place: OnCard, result: HttpResult) {
  const question = readResource<CourseQuestion>(result, 'questions')!
  delete question.$choices
  changeCard(context, place, ({ $question }) => ({ $question: { ...$question, ...question } }))
}

const changeChoices = (
  context: ModuleContext,
  place: OnCard,
  change: (choices: CourseChoice[]) => CourseChoice[],
) =>
  changeCard(context, place, ({ $question }) => ({
    $question: $question && { ...$question, $choices: change($question.$choices ?? []) },
  }))

const readChoice = (result: HttpResult) => readResource<CourseChoice>(result, 'choices')!
const readAnswer = (result: HttpResult) => readResource<CourseAnswer>(result, 'answers')!

/** The question of an activity and what can be answered to it, for editors; and the answers of learners. */
export default {
  namespaced: true,
  actions: {
    /** A new question, with the first answer of each of its lists. Without them it can be edited as well. */
    async begin({ dispatch }: ModuleContext, { kind, ...card }: OnCard & { kind: QuestionKind }) {
      const root = { root: true } as const
      const params = { text: '', kind }
      const created = await dispatch('courses/questions/createQuestion', { ...card, params }, root)
      const questionId = readResource<CourseQuestion>(created, 'questions')!.id
      for (const list of questionForms[kind].lists) {
        try {
          const choice = { ...card, questionId, params: newChoice(list, []) }
          await dispatch('courses/questions/createChoice', choice, root)
        } catch (failure) {
          const message = list.failure ?? 'Não foi possível criar a primeira alternativa.'
          void dispatch('tellFailure', { message, failure }, root)
          // Criteria need no theme; what is to be matched does.
          if (!list.failure) return
        }
      }
    },

    createQuestion: (context: ModuleContext, { params, ...card }: OnCard & { params: Params }) =>
      write(
        context,
        card.courseId,
        () => ask(apiClient.post(questionsOf(card), { data: { attributes: params } })),
        (result) => takeQuestion(context, card, result),
      ),

    updateQuestion: (context: ModuleContext, { params, ...question }: InQuestion & { params: Params }) =>
      write(
        context,
        question.courseId,
        () => ask(apiClient.patch(placeOf(question), { data: { attributes: params } })),
        (result) => takeQuestion(context, question, result),
      ),

    createChoice: (
      context: ModuleContext,
      { params, ...question }: InQuestion & { params: Params },
    ): Promise<HttpResult> =>
      create(context, {
        address: choicesOf(question),
        list: (course) => findCard(course, question.cardId)?.$question?.$choices,
        isMade: ({ text, bColumn }) => !text && Boolean(bColumn) === Boolean(params.b_column),
        make: () =>
          write(
            context,
            question.courseId,
            () => ask(apiClient.post(choicesOf(question), { data: { attributes: params } })),
            (result) => changeChoices(context, question, (choices) => [...choices, readChoice(result)]),
          ),
        takeOver: (choiceId) =>
          context.dispatch(
            'courses/questions/updateChoice',
            { ...question, choiceId, params },
            { root: true },
          ),
      }),

    updateChoice(context: ModuleContext, { params, ...choice }: InChoice & { params: Params }) {
      const theme = params.a_column_id
      const relationships = theme ? { data: { id: theme, type: 'choices' } } : null
      const data = { attributes: params, relationships }
      return write(
        context,
        choice.courseId,
        () => ask(apiClient.patch(choicePlace(choice), { data })),
        (result) =>
          changeChoices(context, choice, (choices) =>
            choices.map((held) => (held.id === choice.choiceId ? readChoice(result) : held)),
          ),
      )
    },

    /** Unless the question needs it by now: a colleague can have removed others. */
    async removeChoice({ dispatch, rootGetters }: ModuleContext, choice: InChoice) {
      await dispatch('courses/refresh', undefined, { root: true })
      const course = rootGetters['courses/get']
      const mod = course.$courseMods.find(({ id }) => id === choice.modId)
      const { kind, $choices = [] } = findCard(course, choice.cardId)?.$question ?? {}
      const hold =
        mod && isQuestionKind(kind) && whatHolds(kind, choice.choiceId, $choices, isLocked(course, mod))
      if (hold) throw new ErrorForUser(holdTexts[hold])
      return dispatch('courses/questions/deleteChoice', choice, { root: true })
    },

    deleteChoice: (context: ModuleContext, choice: InChoice) =>
      write(
        context,
        choice.courseId,
        () => sendRemoval(apiClient.delete(choicePlace(choice))),
        () => changeChoices(context, choice, (choices) => choices.filter(({ id }) => id !== choice.choiceId)),
      ),

    /** One that was added and left without a text, as long as no colleague has given it one. */
    async discardChoice({ dispatch }: ModuleContext, choice: InChoice): Promise<void> {
      // Another course can be open by now.
      const request = ask(apiClient.get(path`courses/${choice.courseId}`, { include }))
      const result = await request.catch((failure) => {
        if (!isDeleted(failure)) throw failure
      })
      // It is gone with its course.
      if (!result) return
      const card = findCard(readResource<Course>(result, 'courses')!, choice.cardId)
      const stored = card?.$question?.$choices?.find(({ id }) => id === choice.choiceId)
      if (stored && !stored.text?.trim())
        await dispatch('courses/questions/deleteChoice', choice, { root: true })
    },

    reorderChoices: (
      context: ModuleContext,
      { params, ...question }: InQuestion & { params: { ordered_ids: number[] } },
    ) =>
      write(
        context,
        question.courseId,
        () => send(apiClient.put(`${choicesOf(question)}/reorder`, { data: { attributes: params } })),
        () => changeChoices(context, question, (choices) => reorder(choices, params.ordered_ids)),
      ),

    // Answers show in the course before they are sent: `courses/answer`.

    async createAnswer(_: object, { params, ...question }: InQuestion & { params: Params }) {
      const result = await ask(apiClient.post(answersOf(question), { data: { attributes: params } }))
      return { ...result, answer: readAnswer(result) }
    },

    async updateAnswer(
      _: object,
      { params, answerId, ...question }: InQuestion & { answerId: number; params: Params },
    ) {
      const place = answersOf(question) + path`/${answerId}`
      const result = await ask(apiClient.patch(place, { data: { attributes: params } }))
      return { ...result, answer: readAnswer(result) }
    },

    deleteAnswer: (_: object, { answerId, ...question }: InQuestion & { answerId: number }) =>
      sendRemoval(apiClient.delete(answersOf(question) + path`/${answerId}`)),
  },
}
