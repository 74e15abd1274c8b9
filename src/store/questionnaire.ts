import type { GrowthStage } from '@/domain/processes'
import type { LevelingResult, ScoredMod, StageAnswer, StageQuestion } from '@/domain/questionnaires'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { Query } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { fetchInto } from './fetchInto'
import { ofProcess } from './ofProcess'
import { ask } from './send'
import type { ModuleContext } from './typing'

type Id = number | string

interface State {
  /** The one on screen; empty until there is one. */
  question: StageQuestion
}

interface Answered {
  question: StageQuestion
  answer: StageAnswer
  nextQuestionId: number | null
}

const questionMutations = {
  /** Read anew, it stays the same object, since it can be answered meanwhile. An answer is for good. */
  setQuestion(state: State, question: StageQuestion) {
    const { id, $answer } = state.question
    if (id !== question.id) state.question = question
    else if (question.$answer || !$answer) Object.assign(state.question, question)
  },
}

const answerMutations = {
  /** Wherever the question is shown, the way on follows from its answer. */
  setAnswer(_: object, { question, answer, nextQuestionId }: Answered) {
    question.$answer = answer
    question.finished = true
    question.meta.nextQuestionId = nextQuestionId
  },
}

/** What a participant answers in one kind of stage. The server decides which question follows. */
export const questionnaire = (stages: 'levelings' | 'final_evaluations') => ({
  namespaced: true as const,
  belongsTo: 'process' as const,
  modules: {
    questions: {
      namespaced: true as const,
      state: (): State => ({ question: {} as StageQuestion }),
      getters: { get: (state: State) => state.question },
      mutations: questionMutations,
      actions: {
        fetch: ofProcess(
          fetchInto(
            questionMutations,
            'setQuestion',
            'questions',
            ({ levelingId, questionId, params }: { levelingId: Id; questionId: Id; params?: Query }) => [
              `${stages}/${path`${levelingId}/questions/${questionId}`}`,
              params,
            ],
          ),
        ),
      },
    },

    answers: {
      namespaced: true as const,
      mutations: answerMutations,
      actions: {
        async create(
          { commit }: ModuleContext<object, object, typeof answerMutations>,
          {
            leveling,
            question,
            choiceId,
          }: { leveling: Pick<GrowthStage, 'id'>; question: StageQuestion; choiceId: number },
        ) {
          const place = path`${leveling.id}/questions/${question.id}/choices/${choiceId}/answers`
          const result = await ask(apiClient.post(`${stages}/${place}`))
          commit('setAnswer', {
            question,
            answer: readResource<StageAnswer>(result, 'answers')!,
            nextQuestionId: (result.data.meta?.next_question_id as number | null | undefined) ?? null,
          })
          return result
        },
      },
    },

    result: {
      namespaced: true as const,
      actions: {
        async fetch(_: object, stageId: Id): Promise<LevelingResult> {
          const place = `${stages}/${path`${stageId}/leveling_result`}`
          const result = await ask(apiClient.get(place, { include: 'leveling_form_rule' }))
          return readResource<LevelingResult>(result, 'leveling_results')!
        },
      },
    },

    mods: {
      namespaced: true as const,
      actions: {
        async fetchList(_: object, stageId: Id): Promise<ScoredMod[]> {
          const place = `${stages}/${path`${stageId}/leveling_mods`}`
          const result = await ask(apiClient.get(place, { include: 'questions,leveling_form_rules' }))
          return readResource<ScoredMod[]>(result, 'leveling_mods')!
        },
      },
    },
  },
})
