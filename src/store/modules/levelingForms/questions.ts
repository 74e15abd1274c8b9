import type { Choice, Question } from '@/domain/levelings'
import { path } from '@/helpers/path'
import { reorder } from '@/helpers/positions'
import { apiClient } from '@/services/clients'
import { readResource } from '@/services/jsonApi'
import { ask, send } from '../../send'
import { sendRemoval } from '../../sharedRecords'
import type { ModuleContext } from '../../typing'
import { create, edits } from './writes'

interface InMod {
  levelingId: number
  levelingModId: number
}
interface InQuestion extends InMod {
  questionId: number
}
interface InChoice extends InQuestion {
  choiceId: number
}
interface Order {
  params: { sorted_ids_array: number[] }
}

const questionsOf = ({ levelingId, levelingModId }: InMod) =>
  path`leveling_forms/${levelingId}/leveling_mods/${levelingModId}/questions`

const placeOf = (question: InQuestion) => questionsOf(question) + path`/${question.questionId}`
const choicesOf = (question: InQuestion) => `${placeOf(question)}/choices`

/** In the questionnaire that is held by now. */
function findQuestion(
  { rootGetters }: ModuleContext,
  { levelingModId, questionId }: InQuestion,
): Question | undefined {
  const mod = rootGetters['levelingForms/get'].$levelingMods.find(({ id }) => id === levelingModId)
  return mod?.$questions.find(({ id }) => id === questionId)
}

function changeChoices(context: ModuleContext, place: InQuestion, change: (choices: Choice[]) => Choice[]) {
  const question = findQuestion(context, place)
  if (!question) return
  const value = change(question.$choices)
  context.commit('levelingForms/setProperty', { object: question, key: '$choices', value }, { root: true })
}

/** The questions of a competency, and what can be answered to them. */
export default {
  namespaced: true,
  actions: edits({
    /** Resolves with its id, as `createChoice` does. */
    create: (
      context: ModuleContext,
      { params, ...mod }: InMod & { params: Pick<Question, 'text' | 'kind'> },
    ): Promise<number> =>
      create(context, {
        place: questionsOf(mod),
        list: ({ $levelingMods }) => $levelingMods.find(({ id }) => id === mod.levelingModId)?.$questions,
        isMade: ({ text, $choices }) => !text && !$choices.length,
        async make() {
          const data = { attributes: params }
          const result = await ask(apiClient.post(`${questionsOf(mod)}?include=choices`, { data }))
          const question = readResource<Question>(result, 'questions')!
          const place = { levelingModId: mod.levelingModId, question }
          context.commit('levelingForms/addQuestion', place, { root: true })
          return question
        },
      }),

    async update(
      { commit }: ModuleContext,
      { params, ...place }: InQuestion & { params: Partial<Pick<Question, 'text' | 'explanation'>> },
    ) {
      const { levelingId, levelingModId, questionId } = place
      const data = { leveling_id: levelingId, question_id: questionId, attributes: params }
      const result = await ask(apiClient.put(`${placeOf(place)}?include=choices`, { data }))
      const question = readResource<Question>(result, 'questions')!
      commit('levelingForms/editQuestion', { levelingModId, question }, { root: true })
      return result
    },

    async delete({ commit }: ModuleContext, place: InQuestion) {
      const result = await sendRemoval(apiClient.delete(placeOf(place)))
      commit('levelingForms/removeQuestion', place, { root: true })
      return result
    },

    /** One that was added and left without a text, unless a colleague has given it one, or an answer that isn't `made` here. */
    async discard(
      context: ModuleContext,
      { made, ...place }: InQuestion & { made: number[] },
    ): Promise<void> {
      await context.dispatch('levelingForms/follow', place.levelingId, { root: true })
      const question = findQuestion(context, place)
      if (question && !question.text?.trim() && question.$choices.every(({ id }) => made.includes(id)))
        await context.dispatch('levelingForms/questions/delete', place, { root: true })
    },

    async reorderQuestions({ commit }: ModuleContext, { params, ...mod }: InMod & Order) {
      const result = await send(
        apiClient.put(`${questionsOf(mod)}/reorder`, { data: { attributes: params } }),
      )
      const order = { levelingModId: mod.levelingModId, sortedIds: params.sorted_ids_array }
      commit('levelingForms/setQuestionsOrder', order, { root: true })
      return result
    },

    createChoice: (
      context: ModuleContext,
      { params, ...question }: InQuestion & { params: Pick<Choice, 'text' | 'percent'> },
    ): Promise<number> =>
      create(context, {
        place: choicesOf(question),
        list: () => findQuestion(context, question)?.$choices,
        isMade: ({ text }) => !text,
        async make() {
          const result = await ask(apiClient.post(choicesOf(question), { data: { attributes: params } }))
          const choice = readResource<Choice>(result, 'choices')!
          context.commit('levelingForms/addChoice', { ...question, choice }, { root: true })
          return choice
        },
      }),

    /** `params` is what was changed, by the names of the server: `snakeKeys(changes)`. */
    async updateChoice(
      context: ModuleContext,
      { params, choiceId, ...question }: InChoice & { params: Record<string, unknown> },
    ) {
      const place = choicesOf(question) + path`/${choiceId}`
      const result = await ask(apiClient.put(place, { data: { attributes: params } }))
      const choice = readResource<Choice>(result, 'choices')!
      changeChoices(context, question, (held) =>
        held.map((other) => (other.id === choiceId ? choice : other)),
      )
      return result
    },

    async deleteChoice(context: ModuleContext, { choiceId, ...question }: InChoice) {
      const result = await sendRemoval(apiClient.delete(choicesOf(question) + path`/${choiceId}`))
      changeChoices(context, question, (held) => held.filter(({ id }) => id !== choiceId))
      return result
    },

    /** The same for an answer. */
    async discardChoice(context: ModuleContext, choice: InChoice): Promise<void> {
      await context.dispatch('levelingForms/follow', choice.levelingId, { root: true })
      const stored = findQuestion(context, choice)?.$choices.find(({ id }) => id === choice.choiceId)
      if (stored && !stored.text?.trim())
        await context.dispatch('levelingForms/questions/deleteChoice', choice, { root: true })
    },

    async reorderChoices(context: ModuleContext, { params, ...question }: InQuestion & Order) {
      const place = `${choicesOf(question)}/reorder`
      const result = await send(apiClient.put(place, { data: { attributes: params } }))
      changeChoices(context, question, (held) => reorder(held, params.sorted_ids_array))
      return result
    },
  }),
}
