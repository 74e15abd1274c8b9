import { recordAnswer, type RubricAnswer } from '@/domain/rubrics'
import { sameId } from '@/helpers/ids'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { ApiDocument, ApiResource } from '@/services/http'
import { fetchInto } from '../../fetchInto'
import { ofProcess } from '../../ofProcess'
import { ask, send } from '../../send'
import type { ModuleContext } from '../../typing'
import { writeBelow } from './writes'

export interface State {
  all: RubricAnswer[]
}

interface Choice {
  rubricId: number | string
  questionId: number
  choiceId: number
}

export function readAnswer({ id, attributes = {} }: ApiResource) {
  return {
    answerId: id,
    choiceId: attributes.choice_id,
    growthProcessId: attributes.growth_process_id,
    growthStageType: attributes.growth_stage_type,
    rubricQuestionType: attributes.rubric_question_type,
    rubricQuestionId: attributes.rubric_question_id,
    rubricId: attributes.rubric_id,
  } as RubricAnswer
}

const answersOf = (processId: number | string): [string] => [path`processes/${processId}/answers`]

const readAnswers = ({ data }: ApiDocument) => [data ?? []].flat().map(readAnswer)

/** Asks for the answers of any process, and shows them nowhere. */
export const requestAnswers = async (processId: number | string): Promise<RubricAnswer[]> =>
  readAnswers((await ask(apiClient.get(...answersOf(processId)))).data)

const mutations = {
  set: (state: State, answers: RubricAnswer[]) => void (state.all = answers),
}

type Context = ModuleContext<State, object, typeof mutations>

const answersPath = ({ rubricId, questionId, choiceId }: Choice) =>
  path`rubrics/${rubricId}/questions/${questionId}/choices/${choiceId}/answers`

/** What was ticked and chosen in one process. `rubrics/getAnswers` and `rubrics/setAnswers` reach it, too. */
export default {
  namespaced: true as const,
  belongsTo: 'process' as const,
  state: (): State => ({ all: [] }),
  mutations,
  actions: {
    fetch: ofProcess(fetchInto(mutations, 'set', readAnswers, answersOf)),

    create: (
      context: Context,
      { params, ...choice }: Choice & { params: { growth_process_id: number; growth_stage_type: string } },
    ) =>
      writeBelow(
        context,
        choice.rubricId,
        () =>
          ask(apiClient.post<{ data: ApiResource }>(answersPath(choice), { data: { attributes: params } })),
        ({ data }) => context.commit('set', recordAnswer(context.state.all, readAnswer(data.data))),
      ),

    delete: (context: Context, { answerId, ...choice }: Choice & { answerId: number | string }) =>
      writeBelow(
        context,
        choice.rubricId,
        () => send(apiClient.delete(`${answersPath(choice)}/${path`${answerId}`}`)),
        () =>
          context.commit(
            'set',
            context.state.all.filter((answer) => !sameId(answer.answerId, answerId)),
          ),
      ),
  },
}
