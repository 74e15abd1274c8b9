import { sameId } from '@/helpers/ids'
import { path } from '@/helpers/path'
import { toSnakeCase } from '@/helpers/stringHelpers'
import type { RatedStageType } from '@/domain/ratedStage'
import { apiClient } from '@/services/clients'
import type { ApiDocument, ApiResource, HttpResult } from '@/services/http'
import { fetchInto } from './fetchInto'
import { ofProcess } from './ofProcess'
import { ask, send } from './send'
import type { RootGetters } from './typing'

type Id = number | string

/** The level that a criterion was given, as the server writes it. There is one for each criterion of the form. */
interface Rate {
  id: string
  type: string
  attributes: { value: number | null }
  relationships: Record<string, { data: { id: string; type: string } }>
}

/** What was written about one criterion. */
export interface CriterionComment {
  id: string
  text: string
  criterionId: string
  feedbackId?: string
  reflectionId?: string
  created_at?: string
  updated_at?: string
}

/** What was written about all of it. Without an `id` there is none yet. */
export interface StageComment {
  id: string | null
  author_id: Id
  text: string
  updated_at: string
  created_at: string
}

export interface RatedState {
  rates: Rate[]
  comments: CriterionComment[]
  stageComment: StageComment
}

const createStageComment = (): StageComment => ({
  id: null,
  author_id: '',
  text: '',
  updated_at: '',
  created_at: '',
})

export const createRatedState = (): RatedState => ({
  rates: [],
  comments: [],
  stageComment: createStageComment(),
})

/** The mutations of feedbacks and self-reflections, which each calls by its own names. */
export function ratedMutations(stageKey: 'feedbackId' | 'reflectionId', relation: string) {
  const idOf = ({ relationships }: ApiResource, name: string) =>
    (relationships![name].data as { id: string }).id

  /** What just came to be has no times until the next load. */
  const read = (resource: ApiResource): CriterionComment => ({
    id: resource.id,
    text: resource.attributes!.text as string,
    criterionId: idOf(resource, 'criterion'),
    [stageKey]: idOf(resource, relation),
  })

  return {
    read,

    setRates: (state: RatedState, rates: Rate[]) => void (state.rates = rates),
    updateArrayRates: (state: RatedState, rate: Rate) =>
      void (state.rates = state.rates.map((one) => (one.id === rate.id ? { ...rate } : one))),
    clearRates: (state: RatedState) => void (state.rates = []),

    setComments: (state: RatedState, resources: ApiResource[]) =>
      void (state.comments = resources.map((resource) => {
        const { created_at, updated_at } = resource.attributes as Record<string, string>
        return { ...read(resource), created_at, updated_at }
      })),
    addComment: (state: RatedState, resource: ApiResource) => void state.comments.push(read(resource)),
    updateComment: (state: RatedState, { id, attributes }: ApiResource) =>
      void Object.assign(state.comments.find((comment) => sameId(comment.id, id)) ?? {}, attributes),
    deleteComment: (state: RatedState, id: Id) =>
      void (state.comments = state.comments.filter((comment) => !sameId(comment.id, id))),

    /** Takes an answer about the general comment; one that names none leaves it as it is. */
    updateStageComment(state: RatedState, { data }: ApiDocument) {
      if (!data) return
      const { id, attributes } = data as ApiResource
      const { author_id, text, updated_at, created_at } = attributes as unknown as StageComment
      state.stageComment = { id, author_id, text, updated_at, created_at }
    },
    clearStageComment: (state: RatedState) => void (state.stageComment = createStageComment()),
  }
}

type Change = [mutation: string, payload: unknown]

interface Context {
  commit(mutation: never, payload: never): void
  rootGetters: Pick<RootGetters, 'getGrowthStages'>
}

/**
 * The requests of feedbacks and self-reflections. `key` names the stage in their payloads, `commentKey` does so for the
 * general comment. Changes are still sent when another process is open: their answers fill the state only for the stage
 * that belongs to the open one.
 */
export function ratedActions<Key extends string, CommentKey extends string>(
  type: RatedStageType,
  key: Key,
  commentKey: CommentKey,
  names: Record<
    'setComments' | 'addComment' | 'updateComment' | 'deleteComment' | 'updateStageComment',
    string
  >,
) {
  type Of<Payload> = Record<Key, Id> & Payload
  type CommentOf<Payload> = Record<CommentKey, Id> & Payload
  const below = (id: Id) => path`${toSnakeCase(type)}/${id}`
  const body = (attributes: object) => ({ data: { attributes } })

  const read = (mutation: string, part: string, pick: (document: ApiDocument) => unknown) => {
    const mutations = {} as Record<string, (state: never, payload: unknown) => void>
    return ofProcess(fetchInto(mutations, mutation, pick, (id: Id) => [`${below(id)}/${part}`]))
  }

  async function write<R extends HttpResult>(
    { commit, rootGetters }: Context,
    id: Id,
    request: Promise<R>,
    readChange: (result: R) => Change,
  ): Promise<R> {
    const result = await request
    const isOpen = rootGetters.getGrowthStages.some((stage) => stage.type === type && sameId(stage.id, id))
    if (isOpen) commit(...(readChange(result) as [never, never]))
    return result
  }
  const into =
    (mutation: string) =>
    ({ data }: { data: ApiDocument }): Change => [mutation, data.data]
  const intoStageComment = ({ data }: { data: ApiDocument }): Change => [names.updateStageComment, data]

  return {
    fetchRates: read('setRates', 'rates', ({ data }) => data ?? []),

    updateRate(context: Context, payload: Of<{ rateId: Id; newValue: number | null }>) {
      const { [key]: id, rateId, newValue } = payload
      const request = apiClient.put(below(id) + path`/rates/${rateId}`, body({ value: newValue }))
      return write(context, id, ask(request), into('updateArrayRates'))
    },

    fetchComments: read(names.setComments, 'comments', ({ data }) => data ?? []),

    createComment(context: Context, payload: Of<{ criterionId: Id; text: string }>) {
      const { [key]: id, criterionId, text } = payload
      const request = apiClient.post(`${below(id)}/comments`, body({ text, criterion_id: criterionId }))
      return write(context, id, ask(request), into(names.addComment))
    },

    updateComment(context: Context, payload: Of<{ commentId: Id; newText: string; updatedAt?: string }>) {
      const { [key]: id, commentId, newText, updatedAt } = payload
      const attributes = { text: newText, updated_at: updatedAt }
      const request = apiClient.put(below(id) + path`/comments/${commentId}`, body(attributes))
      return write(context, id, ask(request), into(names.updateComment))
    },

    deleteComment(context: Context, payload: Of<{ commentId: Id }>) {
      const { [key]: id, commentId } = payload
      const request = apiClient.delete(below(id) + path`/comments/${commentId}`)
      return write(context, id, send(request), () => [names.deleteComment, commentId])
    },

    fetchStageComment: read(names.updateStageComment, 'comment', (document) => document),

    createStageComment(context: Context, payload: CommentOf<{ text: string }>) {
      const { [commentKey]: id, text } = payload
      const request = apiClient.post(`${below(id)}/comment/`, body({ text }))
      return write(context, id, ask(request), intoStageComment)
    },

    updateStageComment(context: Context, payload: CommentOf<{ newText: string }>) {
      const { [commentKey]: id, newText } = payload
      const request = apiClient.put(`${below(id)}/comment/`, body({ text: newText }))
      return write(context, id, ask(request), intoStageComment)
    },
  }
}
