import {
  isAllRated,
  mayRate,
  mustWait,
  rateFigures,
  ratedStages,
  type RatedStageType,
} from '../../src/domain/ratedStage'
import { toSnakeCase } from '../../src/helpers/stringHelpers'
import type { MemberCall } from '../access'
import { members, Refusal, reply, signedIn, textOf, type Resource, type Row, type World } from '../kit'
import { writePdf } from '../pdf'
import { whoWas } from './people'
import {
  cycleOf,
  findProcess,
  findStage,
  growthStages,
  isComplete,
  roleIn,
  stagesOf,
  standing,
  type GrowthProcess,
  type GrowthStage,
} from './processes'
import type { Question } from './questions'
import { choicesPath, criteriaOf, findChoice } from './rubrics'

/** The level that a criterion has in a stage. */
interface Rate extends Row {
  stageId: number
  criterionId: number
  value: number | null
}

/** On one criterion, or without one on the whole stage. */
interface Comment extends Row {
  stageId: number
  criterionId: number | null
  authorId: number
  text: string
  createdAt: Date
  updatedAt: Date
}

/** A ticked item of a checklist, or the chosen one of a selection list. */
interface Answer extends Row {
  growthProcessId: number
  growthStageType: string
  choiceId: number
  rubricQuestionId: number
  rubricQuestionType: Question['kind']
  rubricId: number
}

/** What makes a file in the background. */
interface Job extends Row {
  userId: number
  /** How often somebody has asked for it. */
  asked: number
}

const types = Object.keys(ratedStages) as RatedStageType[]
const isRated = (type: string): type is RatedStageType => type in ratedStages

const toStage = (type: RatedStageType) => ({
  one: 'growthStages' as const,
  of: ({ stageId }: { stageId: number }, { world }: { world: World }) => {
    const stage = world.growthStages.get(stageId)
    return stage.type === type ? stage : undefined
  },
})
const toStages = { feedback: toStage('feedbacks'), selfReflection: toStage('selfReflections') }

export const rates: Resource<Rate> = {
  attributes: ['value'],
  relations: { criterion: { one: 'criteria', by: 'criterionId' }, ...toStages },
}
export const criterionComments: Resource<Comment> = {
  type: 'comments',
  attributes: ['text', 'authorId', 'createdAt', 'updatedAt'],
  relations: { criterion: { one: 'criteria', by: 'criterionId' }, ...toStages },
}
export const rubricAnswers: Resource<Answer> = {
  type: 'answers',
  attributes: [
    'growthProcessId',
    'growthStageType',
    'choiceId',
    'rubricQuestionId',
    'rubricQuestionType',
    'rubricId',
  ],
}
export const resultJobs: Resource<Job> = {
  type: 'jobs',
  attributes: [],
  computed: { status: ({ asked }) => (asked < 3 ? 'working' : 'complete') },
}

const rubricOf = (world: World, { processId }: GrowthStage) =>
  world.rubrics.find(cycleOf(world, world.growthProcesses.get(processId)).rubricId)

/** There is one for each criterion of the form, from the first time that somebody looks. */
export function ratesOf(world: World, stage: Readonly<GrowthStage>): Readonly<Rate>[] {
  const known = world.rates.where('stageId', stage.id)
  const rubric = rubricOf(world, stage)
  if (known.length || !rubric) return known
  return criteriaOf(world, rubric).map(({ id }) =>
    world.rates.add({ stageId: stage.id, criterionId: id, value: null }),
  )
}

/** What was reached in a stage: 0 where nobody has rated. */
export function figuresOf(world: World, stage: Readonly<GrowthStage>) {
  const scale = world.scales.find(rubricOf(world, stage)?.scaleId)
  return rateFigures(world.rates.where('stageId', stage.id), scale?.levels ?? [])
}

/** Whoever has to wait learns nothing, not even how it goes. */
function tell<T>(read: (world: World, stage: Readonly<GrowthStage>) => T) {
  return (stage: Readonly<GrowthStage>, { world, user }: { world: World; user?: Row }) => {
    if (!isRated(stage.type)) return undefined
    const role = roleIn(world, world.growthProcesses.get(stage.processId), user)
    return mustWait(standing(stage), role) ? null : read(world, stage)
  }
}

growthStages.computed.ratesAverage = tell((world, stage) => figuresOf(world, stage).ratesAverage)
growthStages.computed.ratesByLevel = tell((world, stage) => figuresOf(world, stage).ratesByLevel)
/** Of those in the same team who are done with it. */
growthStages.meta.ratesAverageByTeam = tell((world, { type, processId }) => {
  const { cycleId, teamGroupId } = world.growthProcesses.get(processId)
  const team = teamGroupId === null ? [] : world.growthProcesses.where('teamGroupId', teamGroupId)
  const averages = team
    .filter((process) => process.cycleId === cycleId)
    .flatMap((process) => stagesOf(world, process))
    .filter((stage) => stage.type === type && stage.step === 'finished')
    .map((stage) => figuresOf(world, stage).ratesAverage)
  return averages.length ? averages.reduce((sum, average) => sum + average, 0) / averages.length : 0
})

for (const type of types) isComplete[type] = (stage, { world }) => isAllRated(ratesOf(world, stage))

function findReadable(call: MemberCall, type: RatedStageType, number: string) {
  const place = findStage(call, type, number)
  if (mustWait(standing(place.stage), place.role)) throw new Refusal(403)
  return place
}

function findWritable(call: MemberCall, type: RatedStageType, number: string) {
  const place = findStage(call, type, number)
  if (!mayRate(standing(place.stage), place.role)) throw new Refusal(403)
  return place
}

const commentsOf = (world: World, { id }: Row) => world.criterionComments.where('stageId', id)
const generalComment = (world: World, stage: Row) =>
  commentsOf(world, stage).find(({ criterionId }) => criterionId === null)

function addComment(
  { world, user, attributes }: MemberCall,
  { id: stageId }: Row,
  criterionId: number | null,
) {
  const known = commentsOf(world, { id: stageId }).find((comment) => comment.criterionId === criterionId)
  if (known) {
    throw new Refusal(422, { code: 'taken', attribute: 'criterion' }, { meta: { comment_id: known.id } })
  }
  const now = new Date()
  const text = textOf(attributes.text)
  return reply(
    'criterionComments',
    world.criterionComments.add({
      stageId,
      criterionId,
      authorId: user.id,
      text,
      createdAt: now,
      updatedAt: now,
    }),
  )
}

const changeComment = ({ world, attributes }: MemberCall, comment: Row) =>
  reply(
    'criterionComments',
    world.criterionComments.update(comment, { text: textOf(attributes.text), updatedAt: new Date() }),
  )

for (const type of types) {
  const stagePath = `${toSnakeCase(type) as 'feedbacks'}/:stage` as const

  members.get(`${stagePath}/rates`, (call) =>
    reply('rates', ratesOf(call.world, findReadable(call, type, call.params.stage).stage)),
  )

  members.put(`${stagePath}/rates/:rate`, (call) => {
    const { world, params, attributes } = call
    const { stage } = findWritable(call, type, params.stage)
    const rate = world.rates.get(params.rate, { stageId: stage.id })
    const value = attributes.value as number | null
    const levels = world.scales.find(rubricOf(world, stage)!.scaleId)?.levels ?? []
    if (value !== null && !levels.some((level) => level.value === value)) {
      throw new Refusal(422, { code: 'inclusion', attribute: 'value' })
    }
    return reply('rates', world.rates.update(rate, { value }))
  })

  members.get(`${stagePath}/comments`, (call) => {
    const { stage } = findReadable(call, type, call.params.stage)
    return reply(
      'criterionComments',
      commentsOf(call.world, stage).filter(({ criterionId }) => criterionId !== null),
    )
  })

  members.post(`${stagePath}/comments`, (call) => {
    const { world, params, attributes } = call
    const { stage } = findWritable(call, type, params.stage)
    const criteria = criteriaOf(world, rubricOf(world, stage)!)
    const criterion = criteria.find(({ id }) => id === Number(attributes.criterionId))
    if (!criterion) throw new Refusal(404)
    return addComment(call, stage, criterion.id)
  })

  const findComment = ({ world, params }: MemberCall, { id }: Row) => {
    const comment = world.criterionComments.get(params.comment, { stageId: id })
    if (comment.criterionId === null) throw new Refusal(404)
    return comment
  }

  members.get(`${stagePath}/comments/:comment`, (call) =>
    reply('criterionComments', findComment(call, findReadable(call, type, call.params.stage).stage)),
  )

  members.put(`${stagePath}/comments/:comment`, (call) =>
    changeComment(call, findComment(call, findWritable(call, type, call.params.stage).stage)),
  )

  members.delete(`${stagePath}/comments/:comment`, (call) => {
    const { stage } = findWritable(call, type, call.params.stage)
    call.world.criterionComments.remove(findComment(call, stage))
  })

  members.get(`${stagePath}/comment`, (call) => {
    const { stage } = findReadable(call, type, call.params.stage)
    return reply('criterionComments', generalComment(call.world, stage) ?? null)
  })

  members.post(`${stagePath}/comment`, (call) =>
    addComment(call, findWritable(call, type, call.params.stage).stage, null),
  )

  members.put(`${stagePath}/comment`, (call) => {
    const comment = generalComment(call.world, findWritable(call, type, call.params.stage).stage)
    if (!comment) throw new Refusal(404)
    return changeComment(call, comment)
  })

  members.post(`${stagePath}/result_pdf`, (call) => {
    const { stage } = findReadable(call, type, call.params.stage)
    const job = call.world.resultJobs.add({ userId: call.user.id, asked: 0 })
    return {
      data: {
        id: String(job.id),
        type: 'result_pdfs',
        attributes: { job_id: job.id, file_name: writeResult(call, stage) },
      },
    }
  })
}

members.post('feedbacks/:stage/email', (call) => {
  const { world, params, sendMail } = call
  const { stage, process, role } = findReadable(call, 'feedbacks', params.stage)
  if (role === 'mentored') throw new Refusal(403)
  sendMail({
    to: world.users.get(process.userId).email!,
    subject: `Resultado do feedback de ${cycleOf(world, process).name}`,
    link: writeResult(call, stage),
  })
})

signedIn.get('jobs/:job', ({ world, user, params }) => {
  const job = world.resultJobs.get(params.job, { userId: user.id })
  return reply('resultJobs', world.resultJobs.update(job, { asked: job.asked + 1 }))
})

const entities: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', nbsp: ' ' }

const plain = (markup: string) =>
  markup
    .replace(/<(br|\/(p|div|li|tr|h\d))\b[^>]*>/g, '\n')
    .replace(/<[^>]*>/g, ' ')
    .replace(/&(\w+);/g, (written, name) => entities[name] ?? written)
    .replace(/\s*\n\s*/g, '\n')
    .trim()

/** The questions of the form, each with the items that were chosen. */
function choicesIn(world: World, { processId, type }: Readonly<GrowthStage>): string[] {
  const answers = world.rubricAnswers
    .where('growthProcessId', processId)
    .filter(({ growthStageType }) => growthStageType === type)
  return [...new Set(answers.map(({ rubricQuestionId }) => rubricQuestionId))].map((id) => {
    const chosen = answers.filter(({ rubricQuestionId }) => rubricQuestionId === id)
    const texts = chosen.map(({ choiceId }) => plain(world.choices.get(choiceId).text))
    return `${plain(world.questions.get(id).text)}: ${texts.join('; ')}`
  })
}

/** The address of a file with all that the form says. */
function writeResult({ world, attributes, files }: MemberCall, stage: Readonly<GrowthStage>): string {
  const process: Readonly<GrowthProcess> = world.growthProcesses.get(stage.processId)
  const title = stage.type === 'feedbacks' ? 'Feedback' : 'Autorreflexão'
  const levels = world.scales.find(rubricOf(world, stage)?.scaleId)?.levels ?? []
  const lines = ratesOf(world, stage).flatMap(({ criterionId, value }) => {
    const level = levels.find((one) => one.value === value)?.name ?? 'Sem avaliação'
    const comment = commentsOf(world, stage).find((one) => one.criterionId === criterionId)
    return [
      `${world.criteria.get(criterionId).name}: ${level}`,
      ...(comment ? [`    ${plain(comment.text)}`] : []),
    ]
  })
  const general = generalComment(world, stage)
  const share = (100 * figuresOf(world, stage).ratesByLevel).toFixed(1)
  const withRate = attributes.printRateAverage === true
  return files.keep(
    `${title}${withRate ? ' com taxa' : ''}.pdf`,
    writePdf(`${title} de ${whoWas(world, process.userId).name}`, [
      cycleOf(world, process).name,
      ...(withRate ? [`Taxa de desenvolvimento: ${share}%`] : []),
      '',
      ...lines,
      '',
      ...choicesIn(world, stage),
      '',
      ...(general ? [plain(general.text)] : []),
    ]),
  )
}

members.get('processes/:process/answers', (call) => {
  const { process, role } = findProcess(call, call.params.process)
  const hidden = stagesOf(call.world, process)
    .filter((stage) => isRated(stage.type) && mustWait(standing(stage), role))
    .map(({ type }) => type as string)
  const answers = call.world.rubricAnswers.where('growthProcessId', process.id)
  return reply(
    'rubricAnswers',
    answers.filter(({ growthStageType }) => !hidden.includes(growthStageType)),
  )
})

/** The stage of a process that answers the form. */
function findAnswering(call: MemberCall, processId: number, type: string) {
  const { process } = findProcess(call, processId)
  const stage = stagesOf(call.world, process).find((one) => one.type === type)
  if (!stage || !isRated(stage.type)) throw new Refusal(404)
  findWritable(call, stage.type, String(stage.number))
  return stage
}

members.post(`${choicesPath}/:choice/answers`, (call) => {
  const { world, params, attributes, find } = call
  const rubric = find('rubrics', params.rubric)
  const choice = findChoice(world, rubric, params)
  const { kind } = world.questions.get(choice.questionId)
  const growthProcessId = Number(attributes.growthProcessId)
  const stage = findAnswering(call, growthProcessId, textOf(attributes.growthStageType))
  if (rubricOf(world, stage)?.id !== rubric.id) throw new Refusal(404)
  const { type: growthStageType } = stage
  // An item is ticked once, and a selection list has one answer in each stage.
  for (const answer of world.rubricAnswers.where('growthProcessId', growthProcessId)) {
    const isSame =
      kind === 'checklist' ? answer.choiceId === choice.id : answer.rubricQuestionId === choice.questionId
    if (isSame && answer.growthStageType === growthStageType) world.rubricAnswers.remove(answer)
  }
  return reply(
    'rubricAnswers',
    world.rubricAnswers.add({
      growthProcessId,
      growthStageType,
      choiceId: choice.id,
      rubricQuestionId: choice.questionId,
      rubricQuestionType: kind,
      rubricId: rubric.id,
    }),
  )
})

members.delete(`${choicesPath}/:choice/answers/:answer`, (call) => {
  const { world, params, find } = call
  const choice = findChoice(world, find('rubrics', params.rubric), params)
  const answer = world.rubricAnswers.get(params.answer, { choiceId: choice.id })
  findAnswering(call, answer.growthProcessId, answer.growthStageType)
  world.rubricAnswers.remove(answer)
})
