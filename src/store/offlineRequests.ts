import { feedbackOf, putFeedback, type OfflineCycle, type OfflineFeedback } from '@/domain/offlineCycles'
import type { RubricAnswer } from '@/domain/rubrics'
import { atMost } from '@/helpers/atMost'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { isOutage, type ApiDocument, type HttpResult } from '@/services/http'
import { normalizeDocument } from '@/services/jsonApi'
import type { CycleRecord } from './modules/cycles'
import feedback from './modules/feedback'
import growthProcess, { type GrowthProcess, type UserRecord } from './modules/growthProcess'
import rubrics from './modules/rubrics'
import { requestAnswers } from './modules/rubrics/answers'
import { readRubric } from './modules/rubrics/documents'
import { createRatedState } from './ratedStage'
import { ask } from './send'

type Id = number | string

/** What the phone has of a cycle. */
export type CycleCopy = OfflineCycle<GrowthProcess> & { cycle: CycleRecord }

export const cancelled: HttpResult = { ok: false, problem: 'CANCEL_ERROR' }

const gone: HttpResult = { ok: false, problem: 'CLIENT_ERROR', status: 404 }

const withAll = '?include=stages,cycle.rubric,cycle.stages,mentored'

/** Reads a process as the store would, and shows it nowhere: another one can be open. So does all that follows. */
function readProcess(id: Id, { data }: HttpResult & { data: ApiDocument }): GrowthProcess {
  const state = growthProcess.state()
  growthProcess.mutations.setGrowthProcess(state, {
    normalizedData: normalizeDocument(data),
    growthProcessId: id,
  })
  return state.growthProcess
}

export const requestProcess = async (id: Id) =>
  readProcess(id, await ask(apiClient.get(path`processes/${id}` + withAll)))

export const finishStage = (id: Id) => ask(apiClient.put(path`processes/${id}/finish_stage` + withAll))

/** What the server tells of a feedback. */
export type FeedbackParts = readonly [
  rates: ApiDocument,
  comments: ApiDocument,
  comment: ApiDocument,
  answers: RubricAnswer[],
]

export function readFeedback([rates, comments, comment, answers]: FeedbackParts): OfflineFeedback {
  const state = createRatedState()
  feedback.mutations.setFeedbackComments(state, [comments.data ?? []].flat())
  feedback.mutations.updateStageFeedbackComment(state, comment)
  return {
    rates: [rates.data ?? []].flat() as unknown as OfflineFeedback['rates'],
    comments: state.comments,
    comment: state.stageComment,
    answers,
  }
}

async function requestFeedback(processId: Id, stageId: Id): Promise<OfflineFeedback> {
  const read = async (part: string) =>
    (await ask(apiClient.get<ApiDocument>(path`feedbacks/${stageId}/` + part))).data
  const parts = [read('rates'), read('comments'), read('comment'), requestAnswers(processId)] as const
  return readFeedback(await Promise.all(parts))
}

async function requestForm(id: Id) {
  const state = rubrics.state()
  const include =
    'competencies.criteria.evaluation_scales,criteria.evaluation_scales,scale,checklists,checklists.choices,selection_lists,selection_lists.choices'
  const { data } = await ask(apiClient.get(path`rubrics/${id}`, { include }))
  const index = normalizeDocument(data)
  rubrics.mutations.setRubric(state, readRubric(index, id))
  rubrics.mutations.setCompetencies(state, index)
  rubrics.mutations.setCriteria(state, index)
  return state.rubric
}

/** Makes sure that the user can give this feedback, and reads all that it takes. Once it is over there is none to give. */
async function gather(id: Id, cycle: CycleRecord, mentor: UserRecord) {
  let process = await requestProcess(id)
  const change = async (request: Promise<HttpResult>) => (process = readProcess(id, await ask(request)))
  if (cycle.attributes.freeToJoin && !process.relationships?.mentor?.data) {
    const place = path`cycles/${cycle.id}/processes/${id}/relationships/mentor`
    await change(apiClient.put(place + withAll))
  }
  if (process.stages?.[0]?.type === 'feedbacks' && process.attributes.status === 'available') {
    await change(apiClient.put(path`processes/${id}/init` + withAll))
  }
  const stage = feedbackOf(process)
  if (process.attributes.status !== 'initiated' || stage?.attributes.step === 'finished') throw gone
  process = { ...process, mentor }
  return { process, there: stage && (await requestFeedback(id, stage.id)) }
}

interface Download {
  cycle: CycleRecord
  processIds: Id[]
  /** They become the mentor where there is none. */
  user: { id: number | null; name?: string | null; thumbUrl?: string | null }
  /** The same user is still there. */
  isWanted(): boolean
}

/** Reads a cycle with some of its processes. Those whose feedback the user can't give stay out, unless that is all of them. */
export async function gatherCycle({ cycle, processIds, user, isWanted }: Download): Promise<CycleCopy> {
  const attributes = { name: user.name ?? '', thumbUrl: user.thumbUrl ?? null }
  const mentor = { id: String(user.id), type: 'users', attributes } as UserRecord
  // Each makes four requests at once in the end.
  const inTurn = atMost(2)
  let hasFailed = false
  let refusal: unknown
  const take = async (id: Id) => {
    // Nobody is made a mentor, and nothing begun, for a download that is over.
    if (hasFailed || !isWanted()) throw cancelled
    return gather(id, cycle, mentor).catch((failure) => {
      if (!isOutage(Object(failure))) return void (refusal = failure)
      hasFailed = true
      throw failure
    })
  }
  const answers = await Promise.all(processIds.map((id) => inTurn(() => take(id))))
  const gathered = answers.flatMap((answer) => answer ?? [])
  if (!gathered.length) throw refusal
  const rubricId = gathered.map(({ process }) => process.rubricId).find(Boolean)
  const { competencies, criteria, ...rubric } = await requestForm(rubricId!)
  if (!isWanted()) throw cancelled

  const copy: CycleCopy = {
    cycle,
    growthProcesses: gathered.map(({ process }) => process),
    ratesByFeedbackId: {},
    commentsByFeedbackId: {},
    commentByStageId: {},
    answersByProcessId: {},
    rubric: { ...rubric, competencies, criteria },
    competencies,
    criteria,
  }
  return gathered.reduce(
    (record, { process, there }) => (there ? putFeedback(record, process.id!, there) : record),
    copy,
  )
}
