import { sameId } from '@/helpers/ids'
import type { GrowthStage } from './processes'
import type { Item } from './pendingChanges'
import { itemNames, nameOf, type ItemChange } from './ratedItems'
import type { RubricAnswer } from './rubrics'

type Id = number | string

/** What each part of a copy can have besides. Phones hold such records: their names stay. */
interface Kept<V = unknown> {
  /** Waits for the server. */
  mustSync?: boolean
  updatedAt?: string
  /** What it is to replace, and what was sent of it without an answer. */
  was?: V
  tried?: V[]
}

interface OfflineRate {
  id: string
  type: string
  attributes: Kept<number | null> & { value: number | null }
  relationships: Record<string, { data: { id: string; type: string } }>
}

interface OfflineComment extends Kept<string | null> {
  /** Missing as long as the server has none. */
  id?: string
  text: string
  criterionId: string
  feedbackId?: string
  created_at?: string
  updated_at?: string
}

interface OfflineStageComment extends Kept<string | null> {
  id: string | null
  author_id: Id
  text: string
  updated_at: string
  created_at: string
  feedbackId?: string
}

interface OfflineAnswer extends RubricAnswer, Kept<number | null> {
  /** It was taken back here. */
  deletedAt?: string | null
}

interface OfflineProcess {
  id?: string
  attributes: { status?: string }
  stages?: GrowthStage[]
}

/** The feedback of one process, as the server has it. */
export interface OfflineFeedback {
  rates: OfflineRate[]
  comments: OfflineComment[]
  comment: OfflineStageComment
  answers: OfflineAnswer[]
}

/** Some processes of a cycle, with all that it takes to give their feedback. */
export interface OfflineCycle<Process extends OfflineProcess = OfflineProcess> {
  cycle: { id: string }
  growthProcesses: Process[]
  ratesByFeedbackId: Record<string, OfflineRate[]>
  commentsByFeedbackId: Record<string, OfflineComment[]>
  commentByStageId: Record<string, OfflineStageComment>
  answersByProcessId: Record<string, OfflineAnswer[]>
  rubric?: object
  competencies?: object[]
  criteria?: object[]
}

interface StageToFinish {
  type: 'feedback'
  growthProcessId: Id
  feedbackId: Id
}

/**
 * The entry of a cycle in the list of those that the phone has. What it says of the record is for other versions of the app:
 * the record itself decides.
 */
export interface OfflineCycleStatus {
  cycleId: Id
  status: string
  createdAt: string
  downloadStartedAt: string
  downloadFinishedAt: string | null
  growthProcessIds?: Id[]
  syncStartedAt: string | null
  syncFinishedAt: string | null
  stagesToFinish: StageToFinish[]
  mustSyncFeedbackRates: boolean
  mustSyncFeedbackComments: boolean
  mustSyncGrowthProcessStageComment: boolean
  mustSyncGrowthProcessAnswers: boolean
  deletedAt?: string
}

export const feedbackOf = ({ stages = [] }: OfflineProcess) => stages.find(({ type }) => type === 'feedbacks')

export const findProcess = <P extends OfflineProcess>(record: OfflineCycle<P> | undefined, id?: Id) =>
  record?.growthProcesses.find((process) => sameId(process.id, id))

const isOfFeedback = ({ growthStageType }: OfflineAnswer) => growthStageType === 'feedbacks'

const subjectOf = ({ rubricQuestionType, rubricQuestionId, choiceId }: OfflineAnswer) =>
  itemNames.answer(rubricQuestionId, rubricQuestionType === 'checklist' ? choiceId : undefined)

/** Puts an item in the place of those that `isIt` finds, or at the end. Nothing takes them away. */
function put<T>(items: readonly T[] = [], isIt: (item: T) => boolean, next: (former?: T) => T | undefined) {
  const index = items.findIndex(isIt)
  const item = next(items[index])
  const rest = items.filter((one) => !isIt(one))
  if (item) rest.splice(index < 0 ? rest.length : index, 0, item)
  return rest
}

const keptOf = <V>({ mustSync = false, updatedAt, confirmed, tried }: Item<V>): Kept<V> => ({
  mustSync,
  updatedAt,
  ...(mustSync && { was: confirmed, tried }),
})

/** Writes a change into the copy, and later that the server has it. */
function putChange<C extends OfflineCycle>(record: C, change: ItemChange): C {
  const { stage, mustSync = false, updatedAt } = change
  if (!findProcess(record, stage.processId)) return record

  if (change.kind === 'rate') {
    const rates = (record.ratesByFeedbackId[stage.id] ?? []).map((rate) =>
      sameId(rate.id, change.rateId)
        ? { ...rate, attributes: { value: change.value, ...keptOf(change) } }
        : rate,
    )
    return { ...record, ratesByFeedbackId: { ...record.ratesByFeedbackId, [stage.id]: rates } }
  }

  if (change.kind === 'comment') {
    const { criterionId, commentId, savedAt, value } = change
    const feedbackId = String(stage.id)
    const text = value ?? ''
    if (!criterionId) {
      const former = record.commentByStageId[stage.id]
      const comment = {
        ...former,
        id: commentId === undefined ? (former?.id ?? null) : commentId,
        updated_at: savedAt ?? former?.updated_at,
        text,
        feedbackId,
        ...keptOf(change),
      }
      return { ...record, commentByStageId: { ...record.commentByStageId, [stage.id]: comment } }
    }
    const comments = put(
      record.commentsByFeedbackId[stage.id],
      (comment) => sameId(comment.criterionId, criterionId),
      (former) =>
        value === null && !mustSync
          ? undefined
          : {
              ...former,
              id: commentId === undefined ? former?.id : (commentId ?? undefined),
              updated_at: savedAt ?? former?.updated_at,
              text,
              criterionId,
              feedbackId,
              ...keptOf(change),
            },
    )
    return { ...record, commentsByFeedbackId: { ...record.commentsByFeedbackId, [stage.id]: comments } }
  }

  const { choiceId, questionId, rubricId, value } = change
  const subject = itemNames.answer(questionId, choiceId)
  const answers = put(
    record.answersByProcessId[stage.processId],
    (answer) => isOfFeedback(answer) && subjectOf(answer) === subject,
    (former) => {
      if (value === null && !mustSync) return undefined
      const chosen = value ?? choiceId ?? former?.choiceId ?? 0
      return {
        growthProcessId: Number(stage.processId),
        growthStageType: 'feedbacks',
        rubricQuestionType: choiceId ? ('checklist' as const) : ('multiple_choice' as const),
        rubricQuestionId: questionId,
        rubricId: Number(rubricId),
        ...former,
        answerId: change.answers?.at(-1)?.answerId ?? former?.answerId ?? `${chosen}-temporary`,
        choiceId: chosen,
        ...keptOf(change),
        deletedAt: value === null ? (updatedAt ?? null) : null,
      }
    },
  )
  return { ...record, answersByProcessId: { ...record.answersByProcessId, [stage.processId]: answers } }
}

const markOf = <V>({ updatedAt, was, tried }: Kept<V>) => ({
  mustSync: true,
  updatedAt,
  confirmed: was,
  tried,
})

/** All that waits for the server. What it has of the answers has to be read anew. */
export function waitingChanges(record: OfflineCycle): ItemChange[] {
  return record.growthProcesses.flatMap((process): ItemChange[] => {
    const feedback = feedbackOf(process)
    if (!feedback) return []
    const { id } = feedback
    const stage = { type: 'feedbacks' as const, id: String(id), processId: String(process.id) }
    const comments: (OfflineComment | (OfflineStageComment & { criterionId?: undefined }))[] = [
      ...(record.commentsByFeedbackId[id] ?? []),
      ...[record.commentByStageId[id] ?? []].flat(),
    ]
    return [
      ...(record.ratesByFeedbackId[id] ?? [])
        .filter(({ attributes }) => attributes.mustSync)
        .map(({ id: rateId, attributes }) => ({
          kind: 'rate' as const,
          stage,
          rateId,
          value: attributes.value,
          ...markOf(attributes),
        })),
      ...comments
        .filter((comment) => comment.mustSync)
        .map((comment) => ({
          kind: 'comment' as const,
          stage,
          criterionId: comment.criterionId,
          commentId: comment.id ?? null,
          savedAt: comment.updated_at,
          value: comment.text || null,
          ...markOf(comment),
        })),
      ...(record.answersByProcessId[process.id!] ?? [])
        .filter((answer) => answer.mustSync && isOfFeedback(answer))
        .map((answer) => ({
          kind: 'answer' as const,
          stage,
          rubricId: answer.rubricId,
          questionId: answer.rubricQuestionId,
          choiceId: answer.rubricQuestionType === 'checklist' ? answer.choiceId : undefined,
          value: answer.deletedAt ? null : answer.choiceId,
          ...markOf(answer),
        })),
    ]
  })
}

/** Writes changes into the copy. What another page of the browser has changed since one was sent goes on waiting. */
export function putChanges<C extends OfflineCycle>(record: C, changes: readonly ItemChange[]): C {
  const waiting = new Map(waitingChanges(record).map((change) => [nameOf(change), change.updatedAt ?? '']))
  const isNewest = (change: ItemChange) =>
    change.mustSync || (waiting.get(nameOf(change)) ?? '') <= (change.updatedAt ?? '')
  return changes.filter(isNewest).reduce<C>(putChange, record)
}

/** What waits here stays, and takes only its id from the server. */
function merge<T extends Kept>(
  there: readonly T[],
  here: readonly T[] = [],
  subject: (item: T) => unknown,
  withId: (item: T, twin?: T) => T,
): T[] {
  const waiting = new Map(here.filter(({ mustSync }) => mustSync).map((item) => [subject(item), item]))
  const twins = new Map(there.map((item) => [subject(item), item]))
  return [
    ...there.filter((item) => !waiting.has(subject(item))),
    ...[...waiting].map(([key, item]) => withId(item, twins.get(key))),
  ]
}

/** Takes what the server has of a feedback. */
export function putFeedback<C extends OfflineCycle>(record: C, processId: Id, there: OfflineFeedback): C {
  const process = findProcess(record, processId)
  const id = process && feedbackOf(process)?.id
  if (!id) return record
  const comment = record.commentByStageId[id]
  return {
    ...record,
    ratesByFeedbackId: {
      ...record.ratesByFeedbackId,
      [id]: there.rates.map((rate) => {
        const here = record.ratesByFeedbackId[id]?.find((one) => sameId(one.id, rate.id))
        return here?.attributes.mustSync ? here : rate
      }),
    },
    commentsByFeedbackId: {
      ...record.commentsByFeedbackId,
      [id]: merge(
        there.comments,
        record.commentsByFeedbackId[id],
        (one) => String(one.criterionId),
        (item, twin) => ({ ...item, id: twin?.id }),
      ),
    },
    commentByStageId: {
      ...record.commentByStageId,
      [id]: comment?.mustSync ? { ...comment, id: there.comment.id } : there.comment,
    },
    answersByProcessId: {
      ...record.answersByProcessId,
      [String(processId)]: merge(
        there.answers,
        record.answersByProcessId[String(processId)],
        (answer) => `${answer.growthStageType}/${subjectOf(answer)}`,
        (item, twin) => ({ ...item, answerId: twin?.answerId ?? item.answerId }),
      ),
    },
  }
}

/** Takes what the server tells of a process. A feedback that was finished here stays so until it has ended there. */
export function putProcess<C extends OfflineCycle>(record: C, fresh: C['growthProcesses'][number]): C {
  const replace = (process: OfflineProcess) => {
    if (!sameId(process.id, fresh.id)) return process
    const here = feedbackOf(process)
    const isOver = feedbackOf(fresh)?.attributes.step === 'finished'
    if (isOver || !isFinishedHere(here)) return { ...process, ...fresh }
    return { ...fresh, stages: fresh.stages?.map((stage) => (stage.type === 'feedbacks' ? here! : stage)) }
  }
  return { ...record, growthProcesses: record.growthProcesses.map(replace) }
}

type Finished = GrowthStage['attributes'] & Kept

/** Without a connection. It waits to be sent. */
export const isFinishedHere = (stage?: GrowthStage) =>
  stage?.attributes.step === 'finished' && Boolean((stage.attributes as Finished).mustSync)

/** On another device. What still waits here can only be read. */
export const isFinishedElsewhere = (stage?: GrowthStage) =>
  stage?.attributes.step === 'finished' && !isFinishedHere(stage)

/** Finishes the feedback of a process in the copy, or takes that back. */
export function putEnd<C extends OfflineCycle>(record: C, processId: Id, isFinished: boolean): C {
  const end = isFinished
    ? { step: 'finished', mustSync: true, mentoring: false, finishedAt: new Date().toISOString() }
    : { step: 'rating', mustSync: false, mentoring: true, finishedAt: null }
  const change = (stage: GrowthStage) =>
    stage.type === 'feedbacks' ? { ...stage, attributes: { ...stage.attributes, ...end } as Finished } : stage
  return {
    ...record,
    growthProcesses: record.growthProcesses.map((process) =>
      sameId(process.id, processId) ? { ...process, stages: process.stages?.map(change) } : process,
    ),
  }
}

/** The rest of a copy. Of its last process nothing is left. */
export function withoutProcess<C extends OfflineCycle>(record: C, processId: Id): C | undefined {
  const process = findProcess(record, processId)
  if (!process) return record
  const growthProcesses = record.growthProcesses.filter((one) => one !== process)
  if (!growthProcesses.length) return undefined
  const without = <T>(parts: Record<string, T>, id?: Id) =>
    Object.fromEntries(Object.entries(parts).filter(([key]) => key !== String(id)))
  const id = feedbackOf(process)?.id
  return {
    ...record,
    growthProcesses,
    ratesByFeedbackId: without(record.ratesByFeedbackId, id),
    commentsByFeedbackId: without(record.commentsByFeedbackId, id),
    commentByStageId: without(record.commentByStageId, id),
    answersByProcessId: without(record.answersByProcessId, processId),
  }
}

/** The feedbacks that were finished here, and not yet on the server. */
export const endsOf = ({ growthProcesses }: OfflineCycle): StageToFinish[] =>
  growthProcesses.flatMap((process) => {
    const feedback = feedbackOf(process)
    const isIt = feedback && isFinishedHere(feedback)
    return isIt
      ? { type: 'feedback' as const, growthProcessId: Number(process.id), feedbackId: feedback.id }
      : []
  })

/** What the list of cycles says of a record. */
export function summaryOf(record: OfflineCycle) {
  const waiting = waitingChanges(record)
  const isAny = (isIt: (change: ItemChange) => boolean) => waiting.some(isIt)
  return {
    growthProcessIds: record.growthProcesses.map(({ id }) => Number(id)),
    stagesToFinish: endsOf(record),
    mustSyncFeedbackRates: isAny(({ kind }) => kind === 'rate'),
    mustSyncFeedbackComments: isAny((change) => change.kind === 'comment' && Boolean(change.criterionId)),
    mustSyncGrowthProcessStageComment: isAny((change) => change.kind === 'comment' && !change.criterionId),
    mustSyncGrowthProcessAnswers: isAny(({ kind }) => kind === 'answer'),
  }
}

/** Something of the cycle waits for the server. */
export const isPending = (record: OfflineCycle) =>
  endsOf(record).length > 0 ||
  waitingChanges(record).some(
    ({ stage }) => !isFinishedElsewhere(feedbackOf(findProcess(record, stage.processId)!)),
  )
