import type { CycleRole, StageConfiguration } from '../../src/domain/cycles'
import type { StageStep } from '../../src/domain/processes'
import type { MemberCall } from '../access'
import {
  changesOf,
  isMaker,
  members,
  Refusal,
  reply,
  seed,
  textOf,
  type Resource,
  type Row,
  type World,
} from '../kit'
import type { Context } from '../resource'
import { cycleStages, roleOf } from './cycles'
import { findStage, growthStages, isComplete } from './processes'
import { readFileName } from './uploads'

interface ProjectAnswer extends Row {
  stageId: number
  text: string
}

interface ProjectRate extends Row {
  stageId: number
  /** Who gave it last. */
  managerId: number
  text: string
  /** In percent. */
  value: number
}

interface ProjectAttachment extends Row {
  stageId: number
  title: string
  description: string
  /** What the storage calls it. */
  fileName: string
}

export const projectAnswers: Resource<ProjectAnswer> = { type: 'answers', attributes: ['text'] }
export const projectRates: Resource<ProjectRate> = { type: 'rates', attributes: ['text', 'value'] }
export const projectAttachments: Resource<ProjectAttachment> = {
  type: 'attachments',
  attributes: ['title', 'description', 'fileName'],
  computed: { s3Url: ({ fileName }) => `/${fileName}` },
}

const answerOf = ({ projectAnswers }: World, { id }: Row) => projectAnswers.where('stageId', id)[0]
export const rateOf = ({ projectRates }: World, { id }: Row) => projectRates.where('stageId', id)[0]

const withoutKey = (configuration: StageConfiguration) => ({ ...configuration, gestorOrientation: undefined })

/** The correction key is for whoever makes cycles, and for those who mentor or manage this one. */
const knowsKey = (context: Context, cycleId: number) =>
  isMaker(context) || ![null, 'mentored'].includes(roleOf(context.world, { id: cycleId }, context.user))

// Nobody gets it with a process of their own.
const { configuration: readConfiguration } = growthStages.computed
growthStages.computed.configuration = (stage, context) => {
  const configuration = readConfiguration(stage, context) as StageConfiguration
  const { userId, cycleId } = context.world.growthProcesses.get(stage.processId)
  return userId !== context.user?.id && knowsKey(context, cycleId) ? configuration : withoutKey(configuration)
}
cycleStages.computed = {
  configuration: ({ cycleId, configuration }, context) =>
    knowsKey(context, cycleId) ? configuration : withoutKey(configuration),
}

/** Participants hand in all that the cycle asks for, managers grade it. */
isComplete.finalProjects = (stage, context) => {
  const { world } = context
  if (stage.step === 'evaluating') return rateOf(world, stage) !== undefined
  const { filesAnexed, texts } = readConfiguration(stage, context) as StageConfiguration
  return (
    (!filesAnexed || world.projectAttachments.where('stageId', stage.id).length > 0) &&
    (!texts || Boolean(answerOf(world, stage)?.text))
  )
}

type Call = MemberCall & { params: { project: string } }

const findProject = (call: Call) => findStage(call, 'finalProjects', call.params.project)

/** The project of a path, for those who may change something of it while it is in one of these steps. */
function findOpen(call: Call, roles: CycleRole[], steps: StageStep[] = ['answering']) {
  const { stage, role } = findProject(call)
  if (!role || !roles.includes(role) || !steps.includes(stage.step)) throw new Refusal(403)
  return stage
}

members.get('final_projects/:project/questions/rate', (call) =>
  reply('projectAnswers', answerOf(call.world, findProject(call).stage) ?? null),
)

for (const method of ['post', 'put'] as const) {
  members[method]('final_projects/:project/questions/rate', (call) => {
    const { world, attributes } = call
    const stage = findOpen(call, ['mentored'])
    const text = textOf(attributes.text)
    if (!text) throw new Refusal(422, { code: 'blank', attribute: 'text' })
    const known = answerOf(world, stage)
    return reply(
      'projectAnswers',
      known
        ? world.projectAnswers.update(known, { text })
        : world.projectAnswers.add({ stageId: stage.id, text }),
    )
  })

  members[method]('final_projects/:project/rate', (call) => {
    const { world, user, attributes } = call
    const stage = findOpen(call, ['manager'], ['answering', 'evaluating'])
    const known = rateOf(world, stage)
    const text = textOf(attributes.text ?? known?.text)
    const value = Number(attributes.value ?? known?.value)
    if (text.length < 3) throw new Refusal(422, { code: 'too_short', attribute: 'text' })
    if (!(value >= 0 && value <= 100)) throw new Refusal(422, { code: 'invalid', attribute: 'value' })
    return reply(
      'projectRates',
      known
        ? world.projectRates.update(known, { managerId: user.id, text, value })
        : world.projectRates.add({ stageId: stage.id, managerId: user.id, text, value }),
    )
  })
}

/** Without one, and for participants before the end, there is nothing in the answer. */
members.get('final_projects/:project/rate', (call) => {
  const { stage, role } = findProject(call)
  const rate = role === 'mentored' && stage.step !== 'finished' ? undefined : rateOf(call.world, stage)
  return rate && reply('projectRates', rate)
})

members.get('final_projects/:project/attachments', (call) =>
  reply('projectAttachments', call.world.projectAttachments.where('stageId', findProject(call).stage.id)),
)

function readAttachment({ world, user, attributes }: MemberCall, former?: ProjectAttachment) {
  const fields = changesOf<ProjectAttachment>(attributes, 'title', 'description', 'fileName')
  if (fields.title !== undefined && textOf(fields.title).length < 3) {
    throw new Refusal(422, { code: 'too_short', attribute: 'title' })
  }
  if (fields.fileName !== undefined) {
    fields.fileName = readFileName(world, user, fields.fileName, former?.fileName)
  }
  return fields
}

members.post('final_projects/:project/attachments', (call) => {
  const { id: stageId } = findOpen(call, ['mentored', 'manager'])
  const { title, fileName, description = '' } = readAttachment(call)
  if (!title || !fileName) throw new Refusal(422, { code: 'blank', attribute: title ? 'file_name' : 'title' })
  return reply(
    'projectAttachments',
    call.world.projectAttachments.add({ stageId, title, description, fileName }),
  )
})

members.put('final_projects/:project/attachments/:attachment', (call) => {
  const { projectAttachments } = call.world
  const { id: stageId } = findOpen(call, ['mentored'])
  const attachment = projectAttachments.get(call.params.attachment, { stageId })
  return reply('projectAttachments', projectAttachments.update(attachment, readAttachment(call, attachment)))
})

members.delete('final_projects/:project/attachments/:attachment', (call) => {
  const { projectAttachments } = call.world
  const { id: stageId } = findOpen(call, ['mentored'])
  projectAttachments.remove(projectAttachments.get(call.params.attachment, { stageId }))
})

seed((world) => {
  const project = (processId: number) =>
    world.growthStages.where('processId', processId).find(({ type }) => type === 'finalProjects')!.id
  const fileName = 'pictures/activities/lesson-plan.pdf'

  world.projectAnswers.add({
    stageId: project(9),
    text: '<p>No começo, as crianças escreviam duas linhas e davam o texto por pronto.</p>',
  })

  world.projectAnswers.add({
    stageId: project(10),
    text: '<p>Os primeiros textos cabiam em uma frase. Depois das rodas de leitura, <strong>cada criança voltou ao seu</strong> e contou onde, quando e com quem.</p><p>No fim, a turma escolheu sozinha a ordem do livro.</p>',
  })
  for (const [title, description] of [
    ['O livro da turma', 'Vinte e dois contos, com os desenhos das crianças.'],
    ['Rascunhos', 'Três versões do mesmo texto, para comparar.'],
  ]) {
    world.projectAttachments.add({ stageId: project(10), title, description, fileName })
  }
})
