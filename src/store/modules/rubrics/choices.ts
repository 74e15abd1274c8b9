import type { RubricChoice } from '@/domain/rubrics'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { readResource } from '@/services/jsonApi'
import { sendRemoval } from '../../sharedRecords'
import { ask } from '../../send'
import type { ModuleContext } from '../../typing'
import { createBelow, editBelow } from './writes'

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
      createBelow(context, {
        rubricId: question.rubricId,
        address: choicesPath(question),
        text: params.text,
        list: ({ checklists, selectionLists }) =>
          [...checklists, ...selectionLists].find(({ id }) => id === question.questionId)?.$choices,
        request: () => ask(apiClient.post(choicesPath(question), { data: { attributes: params } })),
        show(result) {
          const choice = readResource<RubricChoice>(result, 'choices')!
          context.commit('rubrics/addChoice', { questionId: question.questionId, choice }, { root: true })
        },
      }),

    update: (context: ModuleContext, { params, ...place }: Place & Texts) =>
      editBelow(
        context,
        place.rubricId,
        () => ask(apiClient.patch(choicePath(place), { data: { attributes: params } })),
        (result) => {
          const { text } = readResource<RubricChoice>(result, 'choices')!
          context.commit('rubrics/editChoice', { ...place, text }, { root: true })
        },
      ),

    delete: (context: ModuleContext, place: Place) =>
      editBelow(
        context,
        place.rubricId,
        () => sendRemoval(apiClient.delete(choicePath(place))),
        () => context.commit('rubrics/removeChoice', place, { root: true }),
      ),
  },
}
