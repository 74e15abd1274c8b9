import type { ItemChange, RatedStageKey } from '@/domain/ratedItems'
import type { RubricAnswer } from '@/domain/rubrics'
import { atMost } from '@/helpers/atMost'
import { sameId } from '@/helpers/ids'
import { path } from '@/helpers/path'
import { readTogether } from '@/helpers/readTogether'
import { toSnakeCase } from '@/helpers/stringHelpers'
import { apiClient } from '@/services/clients'
import type { ApiDocument, ApiResource, HttpResult } from '@/services/http'
import { readAnswer, requestAnswers } from './modules/rubrics/answers'
import { ask } from './send'
import { isTaken } from './sharedRecords'
import type { ModuleContext } from './typing'

export interface Sending {
  /** Its name among those of all stages. */
  id: string
  /** One of many that start the stage anew: whoever does that tells of failures. */
  isRedo?: boolean
  /** The last answer was lost: the server may have more than it has confirmed. */
  isInDoubt?: boolean
  /** The last answer was a refusal. */
  isRefused?: boolean
  /** The phone has a copy of the process: there it waits, however long that takes. */
  isKept?: boolean
  /** What its writer calls the place of a text. */
  title?: string
}

export type RatedChange = ItemChange & Sending
export type ChangeOf<Kind extends RatedChange['kind']> = Extract<RatedChange, { kind: Kind }>

type Context = Pick<ModuleContext, 'dispatch'>
type Learn<C> = (news: Partial<C>) => void

/** Each kind of stage has a store module. */
export const ratedModules = { feedbacks: 'feedback', selfReflections: 'reflection' } as const

/** The names under which either module takes its stage. */
const keysOf = ({ id }: RatedStageKey) => ({ feedbackId: id, reflectionId: id, stageId: id })

function saveRate({ dispatch }: Context, { stage, rateId, value }: ChangeOf<'rate'>) {
  const rate = { ...keysOf(stage), rateId, newValue: value }
  return dispatch(`${ratedModules[stage.type]}/updateRate`, rate, { root: true })
}

/** The comment that is there already, where another one was refused for it. */
const takenId = (failure: HttpResult) =>
  isTaken(failure) ? String(failure.data?.meta?.comment_id) : undefined

/** Another device was faster. */
function ifGone(failure: HttpResult) {
  if (failure.status !== 404) throw failure
}

async function saveComment(
  { dispatch }: Context,
  change: ChangeOf<'comment'>,
  learn: Learn<ChangeOf<'comment'>>,
) {
  const { stage, criterionId, value: text } = change
  const module = ratedModules[stage.type]
  const keys = keysOf(stage)
  const root = { root: true } as const

  const create = (text: string) =>
    criterionId
      ? dispatch(`${module}/createComment`, { ...keys, criterionId, text }, root)
      : dispatch(`${module}/createStageComment`, { ...keys, text }, root)
  // Of what has waited on the phone, the server hears when it was written.
  const updatedAt = change.isKept ? change.updatedAt : undefined
  const update = (commentId: string, newText: string) =>
    criterionId
      ? dispatch(`${module}/updateComment`, { ...keys, commentId, newText, updatedAt }, root)
      : dispatch(`${module}/updateStageComment`, { ...keys, newText }, root)

  function take({ data }: { data?: ApiDocument }) {
    const { id, attributes = {} } = data!.data as ApiResource
    const savedAt = (attributes.updated_at ?? attributes.created_at) as string | undefined
    learn({ commentId: id, savedAt })
    return id
  }
  /** Another device, or a request without an answer, can have made one meanwhile, or have removed it. */
  async function save(text: string): Promise<string> {
    if (change.commentId) {
      const result = await update(change.commentId, text).catch(ifGone)
      if (result) return take(result)
      learn({ commentId: null })
    }
    try {
      return take(await create(text))
    } catch (failure) {
      const commentId = takenId(Object(failure))
      if (!commentId) throw failure
      learn({ commentId })
      return take(await update(commentId, text))
    }
  }

  if (text !== null) return save(text)
  if (!change.commentId && !change.isInDoubt) return
  // The general one has no address of its own: it is emptied.
  const commentId = change.commentId && criterionId ? change.commentId : await save('')
  if (!criterionId) return
  await dispatch(`${module}/deleteComment`, { ...keys, commentId }, root).catch(ifGone)
  learn({ commentId: null, savedAt: undefined })
}

const inTurn = atMost(6)

const isAbout =
  ({ stage, choiceId, questionId }: ChangeOf<'answer'>) =>
  (answer: RubricAnswer) =>
    answer.growthStageType === stage.type &&
    (choiceId ? answer.choiceId === choiceId : answer.rubricQuestionId === questionId)

const together = readTogether()

/** What the server has. All that are sent together learn it from one request. */
const readOnce = <T>(place: string, request: () => Promise<T>) => together(place, () => inTurn(request))

const readAnswers = ({ processId }: RatedStageKey) =>
  readOnce(`processes/${processId}`, () => requestAnswers(processId))

const readPart = ({ type, id }: RatedStageKey, part: 'rates' | 'comments' | 'comment') => {
  const place = path`${toSnakeCase(type)}/${id}/` + part
  return readOnce(place, async () => [(await ask(apiClient.get(place))).data.data ?? []].flat())
}

/** What the server has of an item, with all that is known of its record. */
export async function readItem(
  change: RatedChange,
): Promise<Partial<RatedChange> & Pick<RatedChange, 'value'>> {
  const { stage, kind } = change
  if (kind === 'rate') {
    const rate = (await readPart(stage, 'rates')).find(({ id }) => sameId(id, change.rateId))
    return { value: (rate?.attributes?.value ?? null) as number | null }
  }
  if (kind === 'answer') {
    const answers = (await readAnswers(stage)).filter(isAbout(change))
    return { value: answers.at(-1)?.choiceId ?? null, answers }
  }
  const { criterionId, confirmed, savedAt: knownAt } = change
  const comments = await readPart(stage, criterionId ? 'comments' : 'comment')
  const isIt = ({ relationships }: ApiResource) =>
    sameId((relationships?.criterion?.data as ApiResource | undefined)?.id, criterionId)
  const comment = criterionId ? comments.find(isIt) : comments[0]
  const { text = null, updated_at: savedAt } = (comment?.attributes ?? {}) as Record<string, string>
  // Older copies only know when that was written which they replace.
  const isNewer = confirmed === undefined && savedAt !== knownAt
  return { value: text, commentId: comment?.id ?? null, savedAt, ...(isNewer && { confirmed: null }) }
}

/** Sends the difference from what the server has. */
async function saveAnswer(
  { dispatch }: Context,
  change: ChangeOf<'answer'>,
  learn: Learn<ChangeOf<'answer'>>,
) {
  const { stage, rubricId, questionId, value } = change
  const place = { rubricId, questionId }
  const root = { root: true } as const
  const remove = ({ answerId, choiceId }: Pick<RubricAnswer, 'answerId' | 'choiceId'>) =>
    dispatch('rubrics/answers/delete', { ...place, choiceId, answerId }, root)
  let answers = change.answers!

  if (value === null) {
    try {
      for (const answer of answers) await remove(answer)
    } catch (failure) {
      ifGone(failure as HttpResult)
      // Another device has removed it, and can have given another answer since.
      learn({ answers: undefined })
      const others = (await requestAnswers(stage.processId)).filter(isAbout(change))
      for (const answer of others) await remove(answer)
    }
    answers = []
  } else if (!answers.some(({ choiceId }) => choiceId === value)) {
    const params = { growth_process_id: Number(stage.processId), growth_stage_type: stage.type }
    const { data } = await dispatch('rubrics/answers/create', { ...place, choiceId: value, params }, root)
    answers = [readAnswer(data.data)]
  }
  learn({ answers })
}

function save(context: Context, change: RatedChange, learn: Learn<RatedChange>): Promise<unknown> {
  const { kind } = change
  if (kind === 'rate') return saveRate(context, change)
  return kind === 'comment' ? saveComment(context, change, learn) : saveAnswer(context, change, learn)
}

/** Sends one change, in whatever requests that takes. What it learns on the way, ids and times, is told at once. */
export async function deliver(context: Context, change: RatedChange, learn: Learn<RatedChange>) {
  const isUnread = change.kind === 'answer' && !change.answers
  const news = isUnread && { answers: (await readAnswers(change.stage)).filter(isAbout(change)) }
  await inTurn(() => {
    // While it waited for its turn, somebody else may have signed in.
    learn({ ...news })
    return save(context, { ...change, ...news }, learn)
  })
}
