import {
  isActive,
  stageOf,
  type CycleAttributes,
  type CycleRole,
  type Stage,
  type StageConfiguration,
  type StageKind,
} from '../../src/domain/cycles'
import { handIns, hasOption, isStageReady, mentoringStages } from '../../src/domain/cycleWizard'
import type { ProcessStatus, StageType } from '../../src/domain/processes'
import type { MemberCall } from '../access'
import {
  changesOf,
  check,
  isMaker,
  members,
  moderators,
  Refusal,
  reply,
  textOf,
  type Resource,
  type Row,
  type World,
} from '../kit'
import { groupsIn, takeGroups, teamsIn } from './groups'
import type { Context, Read } from '../resource'
import { addressOfOwn } from './uploads'
import { enrol, openTo, progressOf, removeProcess, waitingIn } from './processes'

/** What its makers settle, beside the name. */
const settled = [
  'description',
  'executeAt',
  'times',
  'freeToJoin',
  'mandatoryMentor',
  'initiated',
  'public',
] as const

export interface Cycle extends Row, Pick<CycleAttributes, (typeof settled)[number]> {
  institutionId: number
  name: string
  /** The form that mentors observe with. */
  rubricId: number | null
  /** The questionnaire that its participants begin and end with. */
  levelingFormId: number | null
  createdAt: Date
  updatedAt: Date
}

interface CycleStage extends Row {
  cycleId: number
  kind: StageKind
  number: number
  active: boolean
  duration: number | null
  configuration: StageConfiguration
}

const roles: CycleRole[] = ['mentored', 'mentor', 'manager']

const stagesOf = (world: World, { id }: Row): Stage[] =>
  world.cycleStages.where('cycleId', id).map((stage) => ({ ...stage, id: String(stage.id) }))

/** What somebody is in a cycle, the higher of several roles, or whether it is one thing. Whoever has a process takes part. */
export function roleOf(world: World, cycle: Row, user: Row | undefined, only?: CycleRole): CycleRole | null {
  if (!user) return null
  const isIn = (role: CycleRole) => teamsIn(world, { cycleId: cycle.id }, role, user).length > 0
  const found = (only ? [only] : [...roles].reverse()).find(isIn)
  if (found || (only && only !== 'mentored')) return found ?? null
  return world.growthProcesses.where('userId', user.id).some(({ cycleId }) => cycleId === cycle.id)
    ? 'mentored'
    : null
}

/** By which of the user's processes in a cycle they are told how they are getting on there: what is urgent counts first. */
function mainProcessOf({ id }: Row, { world, user }: Context) {
  const own = world.growthProcesses.where('userId', user?.id ?? 0).filter(({ cycleId }) => cycleId === id)
  const first = (status: ProcessStatus, date: 'finishOn' | 'scheduledTo') =>
    own
      .filter((process) => process.status === status)
      .sort((one, other) => Number(one[date] ?? Infinity) - Number(other[date] ?? Infinity))[0]
  return (
    first('initiated', 'finishOn') ??
    first('available', 'scheduledTo') ??
    first('locked', 'scheduledTo') ??
    own.sort((one, other) => one.id - other.id).at(-1)
  )
}

/** In per cent, of all that the user may open. */
function averageProgress(cycle: Row, context: Context): number {
  const open = openTo(context, cycle)
  const sum = open.reduce((total, process) => total + progressOf(context.world, process), 0)
  return open.length ? sum / open.length : 0
}

const countProcesses = (status?: ProcessStatus) => (cycle: Row, context: Context) =>
  openTo(context, cycle).filter((process) => !status || process.status === status).length

const countPeople = (column: 'userId' | 'mentorId') => (cycle: Row, context: Context) =>
  new Set(openTo(context, cycle).flatMap((process) => process[column] ?? [])).size

/** What waits for the user in a cycle, by the type of the stage. */
const countWaiting =
  (role: CycleRole, types: Record<string, StageType>) => (cycle: Row, context: Context) => {
    if (roleOf(context.world, cycle, context.user) !== role) return undefined
    const counts = Object.entries(types).map(([name, type]) => [name, waitingIn(context, cycle, type).length])
    return Object.fromEntries(counts) as Record<string, number>
  }

/** What mentors have to do beside whole stages, by its name. It is counted in the files that know of it. */
export const mentorWork: Record<string, Read<Cycle, number>> = {}

const waitingForMentor = countWaiting('mentor', { totalEvidences: 'evidences', totalFeedbacks: 'feedbacks' })

/** The `t` of the link that administrators hand out. Only its middle part says anything, and nobody has signed it. */
export function publicToken({ institutionId, id }: Pick<Cycle, 'institutionId' | 'id'>): string {
  const part = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url')
  return `${part({ alg: 'none' })}.${part({ institution_id: institutionId, cycle_id: id })}.sample`
}

export const cycles: Resource<Cycle> = {
  attributes: ['name', ...settled, 'createdAt', 'updatedAt'],
  computed: {
    publicToken,
    status: (cycle, context) => mainProcessOf(cycle, context)?.status,
    scheduledTo: (cycle, context) => mainProcessOf(cycle, context)?.scheduledTo,
    totalStages: (cycle, { world }) => stagesOf(world, cycle).filter(({ active }) => active).length,
  },
  relations: {
    rubric: { one: 'rubrics', by: 'rubricId' },
    levelingForm: { one: 'levelingForms', by: 'levelingFormId' },
    stages: { many: 'cycleStages', by: 'cycleId' },
    cyclesGroups: { many: 'invitedGroups', by: 'cycleId' },
    growthProcesses: { many: 'growthProcesses', of: (cycle, context) => openTo(context, cycle) },
    /** Those through which the user takes part. */
    groups: {
      many: 'groups',
      of: (cycle, { world, user }) => (user ? teamsIn(world, { cycleId: cycle.id }, 'mentored', user) : []),
    },
  },
  meta: {
    userRole: (cycle, { world, user }) => roleOf(world, cycle, user),
    groupsCount: ({ id }, { world }) =>
      Object.fromEntries(roles.map((role) => [role, groupsIn(world, { cycleId: id }, role).length])),
    teamGroupCount: ({ id }, { world }) =>
      new Set(roles.flatMap((role) => groupsIn(world, { cycleId: id }, role)).filter(({ isTeam }) => isTeam))
        .size,
    available: countProcesses('available'),
    initiated: countProcesses('initiated'),
    finished: countProcesses('finished'),
    totalCount: countProcesses(),
    totalPercentualProgress: (cycle, context) => averageProgress(cycle, context) / 100,
    percentualProgress: (cycle, context) => {
      const own = mainProcessOf(cycle, context)
      if (own) return progressOf(context.world, own)
      return isMaker(context) ? undefined : averageProgress(cycle, context)
    },
    finishOn: (cycle, context) =>
      openTo(context, cycle).reduce<Date | null>(
        (last, { finishOn }) => (finishOn && (!last || finishOn > last) ? finishOn : last),
        null,
      ),
    teachersCount: countPeople('userId'),
    mentorsCount: countPeople('mentorId'),
    mentorData: (cycle, context) => {
      const counts = waitingForMentor(cycle, context)
      if (!counts) return undefined
      /** People, whatever their courses hold. */
      const total = Object.values(counts).reduce((sum, count) => sum + count, 0)
      const answers = isActive(stagesOf(context.world, cycle), 'CourseStage') ? mentorWork : {}
      return {
        ...counts,
        ...Object.fromEntries(Object.entries(answers).map(([name, count]) => [name, count(cycle, context)])),
        totalWaitingMentoring: total + waitingIn(context, cycle, 'courseStages').length,
      }
    },
    managerData: countWaiting('manager', { totalFinalProjects: 'finalProjects' }),
  },
}
export const cycleStages: Resource<CycleStage> = {
  attributes: ['kind', 'number', 'active', 'duration', 'configuration'],
}

/** What people work with can't change under them. */
export function findResting({ params, find }: MemberCall & { params: { cycle: string } }) {
  const cycle = find('cycles', params.cycle)
  if (cycle.initiated) throw new Refusal(422, { code: 'in_use' })
  return cycle
}

/** Results are read through the cycle: once somebody has begun, what they are made of stays, also while it is interrupted. */
export function checkUnbegun(world: World, { id }: Row) {
  const hasBegun = world.growthProcesses.where('cycleId', id).some(({ initiatedAt }) => initiatedAt)
  if (hasBegun) throw new Refusal(422, { code: 'begun' })
}

/** Who makes cycles sees them all, anybody else those with a part for them. */
export const sees = (caller: Context, cycle: Row) =>
  isMaker(caller) || roleOf(caller.world, cycle, caller.user) !== null

export const listedCycles = (call: MemberCall) =>
  call.world.cycles.where('institutionId', call.institution.id).filter((cycle) => sees(call, cycle))

members.get('cycles', (call) => reply('cycles', listedCycles(call)))

members.get('cycles/:cycle', ({ params, find }) => reply('cycles', find('cycles', params.cycle)))

function readTitle(value: unknown): string {
  const title = textOf(value)
  check(title !== '', 'name', 'blank')
  return title
}

moderators.post('cycles', (call) => {
  const { world, institution, attributes } = call
  const stages = readStages(call)
  const cycle = world.cycles.add({
    institutionId: institution.id,
    description: null,
    executeAt: [],
    times: 0,
    freeToJoin: false,
    mandatoryMentor: true,
    ...changesOf<Cycle>(attributes, ...settled),
    name: readTitle(attributes.name),
    initiated: false,
    public: false,
    rubricId: null,
    levelingFormId: null,
    createdAt: new Date(),
    updatedAt: new Date(),
  })
  writeStages(world, cycle, stages)
  return reply('cycles', cycle)
})

moderators.put('cycles/:cycle', (call) => {
  const { world, institution, params, attributes, find } = call
  const isSwitch = Object.keys(attributes).every((name) => ['initiated', 'public'].includes(name))
  const cycle = isSwitch ? find('cycles', params.cycle) : findResting(call)
  if (attributes.public === true && !institution.publicCyclePermited) {
    throw new Refusal(403, { code: 'public_cycle_not_permited' })
  }
  const stages = readStages(call, cycle)
  if (stages.some(isRebuilt)) checkUnbegun(world, cycle)
  const changes = changesOf<Cycle>(attributes, ...settled)
  if (attributes.name !== undefined) changes.name = readTitle(attributes.name)
  if (changes.initiated && !cycle.initiated) checkStart(world, cycle)
  writeStages(world, cycle, stages)
  world.cycles.update(cycle, { ...changes, updatedAt: new Date() })
  if (changes.initiated !== undefined) enrol(call, cycle)
  return reply('cycles', cycle)
})

moderators.delete('cycles/:cycle', (call) => {
  const { world } = call
  const cycle = findResting(call)
  for (const stage of world.cycleStages.where('cycleId', cycle.id)) world.cycleStages.remove(stage)
  for (const row of world.invitedGroups.where('cycleId', cycle.id)) world.invitedGroups.remove(row)
  for (const set of world.cycleCourses.where('cycleId', cycle.id)) world.cycleCourses.remove(set)
  for (const process of world.growthProcesses.where('cycleId', cycle.id)) removeProcess(world, process)
  world.cycles.remove(cycle)
})

type SentStage = Partial<Omit<CycleStage, 'id'>> & { id?: string }

/** Those of a request; without an `id` they are new. A cycle has one stage of a kind. */
function readStages(call: MemberCall, cycle?: Row) {
  const { cycleStages } = call.world
  const { stages } = call.institution
  const entries = ((call.attributes.stagesAttributes ?? []) as SentStage[]).map(({ id, ...fields }) => {
    const known = id === undefined ? undefined : cycleStages.get(id, { cycleId: cycle?.id })
    checkFiles(call, fields.configuration, known?.configuration)
    return {
      known,
      fields: changesOf<CycleStage>(fields, 'kind', 'number', 'active', 'duration', 'configuration'),
    }
  })
  const added = entries.filter(({ known }) => !known).map(({ fields }) => fields.kind ?? '')
  const kinds = [...cycleStages.where('cycleId', cycle?.id ?? 0).map(({ kind }) => kind), ...added]
  if (new Set(kinds).size < kinds.length || !added.every((kind) => stages.includes(kind))) {
    throw new Refusal(422, { code: 'taken', attribute: 'stages_attributes' })
  }
  return entries
}

/** It is new, switched on or off, gives its courses in another way, or no longer shows what was handed in. */
function isRebuilt({ known, fields }: ReturnType<typeof readStages>[number]): boolean {
  if (!known) return true
  const next = { ...known, ...fields }
  const read = (stage: CycleStage) => [stage.kind, stage.active, hasOption(stage, 'courseByLeveling')].join()
  return read(next) !== read(known) || handIns.some((key) => hasOption(known, key) && !hasOption(next, key))
}

/** Whoever adds a file has sent it; the others stay as they are. Under a second name one would pass unseen. */
function checkFiles({ world, user }: MemberCall, sent?: StageConfiguration, former?: StageConfiguration) {
  if (/"\w*_\w*":/.test(JSON.stringify(sent ?? {}))) throw new Refusal(400)
  for (const key of ['mentoredOrientation', 'gestorOrientation'] as const) {
    const { fileName, s3Url } = sent?.[key] ?? {}
    if (s3Url === former?.[key]?.s3Url || s3Url === addressOfOwn(world, user, fileName)) continue
    throw new Refusal(422, { code: 'invalid', attribute: 'stages_attributes' })
  }
}

function writeStages({ cycleStages }: World, { id: cycleId }: Row, entries: ReturnType<typeof readStages>) {
  for (const { known, fields } of entries) {
    if (known) cycleStages.update(known, fields)
    else {
      const number = cycleStages.where('cycleId', cycleId).length + 1
      const stage = { cycleId, number, active: true, duration: null, configuration: {}, ...fields }
      cycleStages.add(stage as Omit<CycleStage, 'id'>)
    }
  }
}

/** Its courses are the same for everybody, or there are some for each result of its questionnaire. */
function hasCourses(world: World, { id, levelingFormId }: Readonly<Cycle>, stages: Stage[]) {
  const stage = stageOf(stages, 'CourseStage')
  if (!stage?.active) return true
  const results = world.levelingFormRules.where('levelingFormId', levelingFormId ?? 0)
  const wanted = hasOption(stage, 'courseByLeveling') ? results.map((result) => result.id) : [null]
  const sets = world.cycleCourses.where('cycleId', id).filter(({ courseIds }) => courseIds.length)
  return wanted.every((result) => sets.some(({ levelingFormRuleId }) => levelingFormRuleId === result))
}

/** People can work in it from the first stage to the last. */
function checkStart(world: World, cycle: Readonly<Cycle>) {
  const stages = stagesOf(world, cycle)
  const asks = isActive(stages, 'Leveling') || isActive(stages, 'FinalEvaluation')
  const isReady =
    groupsIn(world, { cycleId: cycle.id }, 'mentored').length > 0 &&
    stages.some(({ active }) => active) &&
    stages.every((stage) => isStageReady(stages, stage)) &&
    (cycle.levelingFormId !== null || !asks) &&
    (cycle.rubricId !== null || !mentoringStages(stages).length) &&
    hasCourses(world, cycle, stages)
  if (!isReady) throw new Refusal(422, { code: 'incomplete', attribute: 'initiated' })
}

for (const [relation, table, column] of [
  ['rubric', 'rubrics', 'rubricId'],
  ['leveling_form', 'levelingForms', 'levelingFormId'],
] as const) {
  moderators.put(`cycles/:cycle/relationships/${relation}`, (call) => {
    const { world, body, find } = call
    const cycle = findResting(call)
    const { data } = body as { data: { id: string } | null }
    const id = data && find(table, data.id).id
    if (id !== cycle[column]) checkUnbegun(world, cycle)
    world.cycles.update(cycle, { [column]: id, updatedAt: new Date() })
  })
}

moderators.put('cycles/:cycle/:role/relationships/groups', (call) => {
  const { params, find } = call
  const role = roles.find((name) => name === params.role)
  if (!role) throw new Refusal(404)
  const cycle = find('cycles', params.cycle)
  takeGroups(call, { cycleId: cycle.id }, role)
  if (cycle.initiated) enrol(call, cycle)
})
