import type { RubricChoice } from '@/domain/rubrics'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { readResource } from '@/services/jsonApi'
import { ask, send } from '../../send'
import type { ModuleContext } from '../../typing'
import { writeBelow } from './writes'

interface Question {
  rubricId: number | string
  questionId: number
}
type Place = Question & { choiceId: number }
type Texts = { params: { text?: string } }

const choicesPath = ({ rubricId, questionId }: Question) =>
  path`rubrics/${rubricId}/questions/${questionId}/choices`
const choicePath = (place: Place) => `${choicesPath(place)}/${path`${place.choiceId}`}`

/** The items of checklists and selection lists. */
export default {
  namespaced: true as const,
  actions: {
    create: (context: ModuleContext, { params, ...question }: Question & Texts) =>
      writeBelow(
        context,
        question.rubricId,
        () => ask(apiClient.post(choicesPath(question), { data: { attributes: params } })),
        (result) => {
          const choice = readResource<RubricChoice>(result, 'choices')!
          context.commit('rubrics/addChoice', { questionId: question.questionId, choice }, { root: true })
        },
      ),

    update: (context: ModuleContext, { params, ...place }: Place & Texts) =>
      writeBelow(
        context,
        place.rubricId,
        () => ask(apiClient.patch(choicePath(place), { data: { attributes: params } })),
        (result) => {
          const { text } = readResource<RubricChoice>(result, 'choices')!
          context.commit('rubrics/editChoice', { ...place, text }, { root: true })
        },
      ),

    delete: (context: ModuleContext, place: Place) =>
      writeBelow(
        context,
        place.rubricId,
        () => send(apiClient.delete(choicePath(place))),
        () => context.commit('rubrics/removeChoice', place, { root: true }),
      ),
  },
}
