import {
  isStageType,
  stageTypes,
  turnOf,
  typeOfKind,
  type ProcessStatus,
  type StageStep,
  type StageType,
} from '../../src/domain/processes'
import { toCamelCase, toSnakeCase } from '../../src/helpers/stringHelpers'
import type { MemberCall } from '../access'
import { isMaker, members, Refusal, reply, type Resource, type Row, type World } from '../kit'
import type { Context, Read } from '../resource'
import { roleOf, type Cycle } from './cycles'
import { groupsIn, idsTo, teamsIn } from './groups'
import { tellOfInterruption, tellParticipant, type ProcessNotice } from './processNotices'

/** Somebody's way through a cycle. */
export interface GrowthProcess extends Row {
  cycleId: number
  /** Whose it is. */
  userId: number
  mentorId: number | null
  teamGroupId: number | null
  status: ProcessStatus
  finishOn: Date | null
  finishedAt: Date | null
  initiatedAt: Date | null
  scheduledTo: Date | null
  createdAt: Date
  updatedAt: Date
}

/** A stage of a process. What it holds refers to its `id`; outside it goes by its `number`. */
export interface GrowthStage extends Row {
  processId: number
  type: StageType
  /** Among the stages of one type: an observation has the same as a feedback. */
  number: number
  /** Its place in the process. */
  stageNumber: number
  step: StageStep
  /** In days. */
  duration: number
  finishOn: Date | null
  finishedAt: Date | null
  collectingFinishedAt: Date | null
}

export const stagesOf = (world: World, { id }: Row) =>
  world.growthStages.where('processId', id).sort((one, other) => one.stageNumber - other.stageNumber)

export const cycleOf = (world: World, { cycleId }: GrowthProcess): Readonly<Cycle> =>
  world.cycles.get(cycleId)

/** The first one that isn't over, as long as the process runs. */
export const currentStage = (world: World, process: Readonly<GrowthProcess>) =>
  process.status === 'initiated'
    ? stagesOf(world, process).find(({ step }) => step !== 'finished')
    : undefined

export const standing = ({ type, step }: GrowthStage) => ({ type, attributes: { step } })

const waitingFor = (world: World, process: Readonly<GrowthProcess>) => {
  const stage = currentStage(world, process)
  return stage ? turnOf(standing(stage)) : null
}

/** In per cent. */
export function progressOf(world: World, process: Row): number {
  const stages = stagesOf(world, process)
  const done = stages.filter(({ step }) => step === 'finished').length
  return stages.length ? Math.round((100 * done) / stages.length) : 0
}

/** Whether a mentor of its cycle could take it on: one's own nobody does. */
export const isFreeFor = (world: World, process: Readonly<GrowthProcess>, user?: Row) =>
  process.mentorId === null &&
  process.userId !== user?.id &&
  roleOf(world, cycleOf(world, process), user, 'mentor') !== null

/** What somebody is in a process. Mentors of its cycle are nothing in it until they have taken it. */
export function roleIn(world: World, process: Readonly<GrowthProcess>, user?: Row) {
  if (!user) return null
  if (process.userId === user.id) return 'mentored'
  if (process.mentorId === user.id) return 'mentor'
  return roleOf(world, cycleOf(world, process), user, 'manager')
}

function configurationOf(world: World, { processId, type }: GrowthStage) {
  const { cycleId } = world.growthProcesses.get(processId)
  const { kind } = stageTypes[type]
  return world.cycleStages.where('cycleId', cycleId).find((stage) => stage.kind === kind)?.configuration ?? {}
}

export const growthProcesses: Resource<GrowthProcess> = {
  institutionIds: (process, { world }) => [cycleOf(world, process).institutionId],
  attributes: ['status', 'finishOn', 'finishedAt', 'initiatedAt', 'scheduledTo', 'createdAt', 'updatedAt'],
  computed: {
    name: (process, { world }) => cycleOf(world, process).name,
    mentoring: (process, { world }) => waitingFor(world, process) === 'mentor',
    managing: (process, { world }) => waitingFor(world, process) === 'manager',
    /** The first of somebody in a cycle, the second, ... */
    recurrency: ({ id, cycleId, userId }, { world }) =>
      world.growthProcesses.where('userId', userId).filter((row) => row.cycleId === cycleId && row.id <= id)
        .length,
  },
  relations: {
    cycle: { one: 'cycles', by: 'cycleId' },
    mentor: { one: 'users', by: 'mentorId' },
    mentored: { one: 'users', by: 'userId' },
    teamGroup: { one: 'groups', by: 'teamGroupId' },
    stages: { many: 'growthStages', of: (process, { world }) => stagesOf(world, process) },
  },
  hidden: {
    /** Its team, and all above that. */
    groupIds: ({ teamGroupId }, { world }) => {
      const team = world.groups.find(teamGroupId)
      return team ? idsTo(world, team) : []
    },
  },
  meta: {
    userRole: (process, { world, user }) => roleIn(world, process, user),
    currentStage: (process, { world }) => {
      const stage = currentStage(world, process)
      return stage ? toSnakeCase(stage.type) : null
    },
    mentoredStage: (process, { world }) => {
      const stage = currentStage(world, process)
      return stage ? toSnakeCase(stage.type) : null
    },
    feedbackRating: (process, { world }) => {
      const stage = currentStage(world, process)
      return stage?.type === 'feedbacks' && stage.step === 'rating'
    },
    percentualProgress: (process, { world }) => progressOf(world, process),
    teamPath: ({ teamGroupId }, context) => {
      const team = context.world.groups.find(teamGroupId)
      return team ? context.world.groups.resource.meta!.path(team, context) : null
    },
  },
}

/** What each type tells of its stages besides stands in its own file, and joins `computed` or `meta` there. */
export const growthStages: Resource<GrowthStage> & {
  computed: Record<string, Read<GrowthStage, unknown>>
  meta: Record<string, Read<GrowthStage, unknown>>
} = {
  type: ({ type }) => toSnakeCase(type),
  wireId: ({ number }) => number,
  attributes: ['stageNumber', 'step', 'finishOn', 'finishedAt', 'collectingFinishedAt'],
  computed: {
    // `finalProjects.ts` keeps the correction key from participants.
    configuration: (stage, { world }) => configurationOf(world, stage),
    mentoring: (stage) => turnOf(standing(stage)) === 'mentor',
  },
  meta: {},
}

/** Whether a stage has all that its end needs. Each type says so in its own file; without a word it has. */
export const isComplete: Partial<Record<StageType, Read<GrowthStage, boolean>>> = {}

interface Place {
  process: Readonly<GrowthProcess>
  cycle: Readonly<Cycle>
  role: ReturnType<typeof roleIn>
}

/**
 * The processes of a cycle that somebody may open: whoever makes or manages cycles all of them, others those in which they
 * have a part, and the cycle's mentors also those that nobody has taken.
 */
export function openTo(caller: Context, cycle: Row): Readonly<GrowthProcess>[] {
  const { world, user } = caller
  const all = world.growthProcesses.where('cycleId', cycle.id)
  if (isMaker(caller) || roleOf(world, cycle, user, 'manager')) return all
  const isMentor = roleOf(world, cycle, user, 'mentor') !== null
  return all.filter(
    ({ userId, mentorId }) => userId === user?.id || mentorId === user?.id || (isMentor && mentorId === null),
  )
}

/**
 * Those whose current stage is of a type, and waits for somebody: as many as that person's card counts. What has no mentor
 * waits for each who could take it on.
 */
export function waitingIn(caller: Context, cycle: Row, type: StageType): Readonly<GrowthProcess>[] {
  const { world, user } = caller
  return openTo(caller, cycle).filter((process) => {
    const stage = currentStage(world, process)
    const role = stage?.type === type ? turnOf(standing(stage)) : null
    return (
      role !== null &&
      (roleIn(world, process, user) === role || (role === 'mentor' && isFreeFor(world, process, user)))
    )
  })
}

/** The process of a path, for those who may open it. */
export function findProcess(call: MemberCall, id: unknown): Place {
  const { world, user, find } = call
  const process = find('growthProcesses', id)
  const cycle = cycleOf(world, process)
  if (!openTo(call, cycle).includes(process)) throw new Refusal(403)
  return { process, cycle, role: roleIn(world, process, user) }
}

/** The stage of a path: `findStage(call, 'feedbacks', params.feedback)`. */
export function findStage(call: MemberCall, type: StageType, number: string | number) {
  const stage = call.world.growthStages.where('number', Number(number)).find((row) => row.type === type)
  if (!stage) throw new Refusal(404)
  return { stage, ...findProcess(call, stage.processId) }
}

/** The same for whoever's turn it is; nobody else changes it. */
export function findOwnStage(call: MemberCall, type: StageType, number: string | number) {
  const place = findStage(call, type, number)
  if (!place.role || turnOf(standing(place.stage)) !== place.role) throw new Refusal(403)
  return place
}

/**
 * The number of each stage of a process: links to it stay right, whatever else is seeded. It differs from the ids of
 * processes, so that a mix-up of the two shows.
 */
const numberIn = ({ id }: Row) => 1000 + id

const DAY = 24 * 60 * 60 * 1000
const later = (date: Date, days: number) => new Date(date.getTime() + days * DAY)

/** A new one, ready to be begun. */
export function addProcess(
  world: World,
  cycleId: number,
  userId: number,
  fields: Partial<GrowthProcess> = {},
): Readonly<GrowthProcess> {
  const createdAt = fields.createdAt ?? new Date()
  const process = world.growthProcesses.add({
    cycleId,
    userId,
    mentorId: null,
    teamGroupId: teamsIn(world, { cycleId }, 'mentored', { id: userId })[0]?.id ?? null,
    status: 'available',
    finishOn: null,
    finishedAt: null,
    initiatedAt: null,
    scheduledTo: null,
    createdAt,
    updatedAt: createdAt,
    ...fields,
  })
  addStages(world, process)
  return process
}

/** Those that its cycle has. */
function addStages(world: World, process: Readonly<GrowthProcess>) {
  world.cycleStages
    .where('cycleId', process.cycleId)
    .filter(({ active }) => active)
    .sort((one, other) => one.number - other.number)
    .forEach(({ kind, duration }, index) => {
      const type = typeOfKind(kind)
      world.growthStages.add({
        processId: process.id,
        type,
        number: numberIn(process),
        stageNumber: index + 1,
        step: 'locked',
        duration: duration ?? 0,
        finishOn: null,
        finishedAt: null,
        collectingFinishedAt: null,
      })
    })
}

function removeStages(world: World, process: Row) {
  for (const stage of stagesOf(world, process)) world.growthStages.remove(stage)
}

export function removeProcess(world: World, process: Row) {
  removeStages(world, process)
  world.growthProcesses.remove(process)
}

/** Opens its first stage; the deadlines of all follow from here. */
export function begin(world: World, process: Readonly<GrowthProcess>, initiatedAt = new Date()) {
  let finishOn = initiatedAt
  for (const stage of stagesOf(world, process)) {
    finishOn = later(finishOn, stage.duration)
    world.growthStages.update(stage, { finishOn })
  }
  world.growthProcesses.update(process, {
    status: 'initiated',
    initiatedAt,
    finishOn,
    updatedAt: initiatedAt,
  })
  openNext(world, process, initiatedAt)
}

function openNext(world: World, process: Readonly<GrowthProcess>, time: Date) {
  const next = stagesOf(world, process).find(({ step }) => step !== 'finished')
  if (next) world.growthStages.update(next, { step: stageTypes[next.type].opening })
  else world.growthProcesses.update(process, { status: 'finished', finishedAt: time })
}

/** Whose part follows on that of the participant, in the same stage. */
const handedOver: Partial<Record<StageStep, StageStep>> = {
  studying: 'mentoring',
  collecting: 'mentoring',
  answering: 'evaluating',
}

/** Ends what is to be done now: the stage goes on to the next person, or the process to its next stage. */
export function advance(world: World, process: Readonly<GrowthProcess>, time = new Date()) {
  const stage = currentStage(world, process)!
  const { mandatoryMentor } = cycleOf(world, process)
  const next = handedOver[stage.step]
  if (next && (next === 'evaluating' || mandatoryMentor)) {
    world.growthStages.update(stage, { step: next, collectingFinishedAt: time })
  } else {
    world.growthStages.update(stage, { step: 'finished', finishedAt: time })
    openNext(world, process, time)
  }
  world.growthProcesses.update(process, { updatedAt: time })
}

/**
 * While a cycle runs, each of its participants has a process; whoever is taken out of it stops where they are. Looks only at
 * some people, if they are given.
 */
export function enrol(call: MemberCall, cycle: Readonly<Cycle>, some?: ReadonlySet<number>) {
  const { world } = call
  const isMeant = (userId: number) => !some || some.has(userId)
  // Whom somebody mentored who no longer does, others can take.
  for (const process of world.growthProcesses.where('cycleId', cycle.id)) {
    const { mentorId, status } = process
    if (mentorId === null || status === 'finished' || !isMeant(mentorId)) continue
    if (!roleOf(world, cycle, { id: mentorId }, 'mentor'))
      world.growthProcesses.update(process, { mentorId: null })
  }
  const teams = cycle.initiated ? groupsIn(world, { cycleId: cycle.id }, 'mentored') : []
  const people = new Set(
    teams
      .flatMap(({ id }) => world.teamMembers.where('groupId', id))
      .map(({ userId }) => userId)
      .filter(isMeant),
  )
  const processes = world.growthProcesses.where('cycleId', cycle.id).filter(({ userId }) => isMeant(userId))
  for (const process of processes) {
    const { userId, teamGroupId, status, initiatedAt, finishOn } = process
    if (status === 'finished' || status === 'expired') continue
    if (!people.has(userId)) {
      if (status === 'locked' || status === 'interrupted') continue
      world.growthProcesses.update(process, { status: 'interrupted' })
      if (!cycle.initiated) tellOfInterruption(call, process)
      continue
    }
    // The cycle may have other stages by now.
    if (!initiatedAt) {
      removeStages(world, process)
      addStages(world, process)
    }
    const own = teamsIn(world, { cycleId: cycle.id }, 'mentored', { id: userId })
    if (!own.some(({ id }) => id === teamGroupId))
      world.growthProcesses.update(process, { teamGroupId: own[0]?.id ?? null })
    // Another team doesn't bring back what was over long ago.
    const isPast = some && finishOn && finishOn < new Date()
    if (status === 'interrupted' && !isPast) {
      world.growthProcesses.update(process, { status: initiatedAt ? 'initiated' : 'available' })
      tellParticipant(call, process, 'available_process_notification')
    }
  }
  const begun = new Set(processes.map(({ userId }) => userId))
  for (const userId of people)
    if (!begun.has(userId))
      tellParticipant(call, addProcess(world, cycle.id, userId), 'available_process_notification')
  if (cycle.mandatoryMentor) return
  // It can do without mentors: nobody waits for one who is gone.
  for (const process of world.growthProcesses.where('cycleId', cycle.id))
    if (process.mentorId === null && waitingFor(world, process) === 'mentor') advance(world, process)
}

/** The same in each cycle that runs, for people whose teams have changed. */
export function enrolAnew(call: MemberCall, people: readonly number[]) {
  const running = call.world.cycles
    .where('institutionId', call.institution.id)
    .filter(({ initiated }) => initiated)
  for (const cycle of running) enrol(call, cycle, new Set(people))
}

members.get('processes', (call) => {
  const { world, institution, query } = call
  const type = toCamelCase(query.get('filter[growth_stages.step][eq]') ?? '')
  query.delete('filter[growth_stages.step][eq]')
  // With no group ticked, nothing is filtered.
  if (!query.get('filter[group_ids][in]')) query.delete('filter[group_ids][in]')
  // Both are the participant's.
  const search = query.get('filter[mentored.name,email][like]')
  if (search) query.set('filter[mentored.name,mentored.email][like]', search)
  query.delete('filter[mentored.name,email][like]')
  // So is the name that lists are sorted by.
  const sort = query.get('sort')
  if (sort) query.set('sort', sort.replace(/\bname\b/, 'mentored.name'))
  const cycles = world.cycles.where('institutionId', institution.id)
  const found = cycles.flatMap((cycle) =>
    isStageType(type) ? waitingIn(call, cycle, type) : openTo(call, cycle),
  )
  return reply('growthProcesses', found)
})

/** One more, in a cycle that is free to join: one's own, or that of a participant whom one mentors. */
members.post('cycles/:cycle/processes', (call) => {
  const { world, user, params, attributes, find } = call
  const cycle = find('cycles', params.cycle)
  const mentored = find('users', attributes.mentoredId ?? user.id)
  const isOwn = mentored.id === user.id
  const mayBegin =
    cycle.initiated &&
    cycle.freeToJoin &&
    roleOf(world, cycle, mentored, 'mentored') &&
    (isOwn || roleOf(world, cycle, user, 'mentor'))
  if (!mayBegin) throw new Refusal(403)
  const team =
    attributes.teamGroupId === undefined
      ? teamsIn(world, { cycleId: cycle.id }, 'mentored', mentored)[0]
      : groupsIn(world, { cycleId: cycle.id }, 'mentored').find(
          ({ id }) => id === Number(attributes.teamGroupId),
        )
  if (!team) throw new Refusal(422, { code: 'invalid', attribute: 'team_group_id' })
  const fields = { teamGroupId: team.id, mentorId: isOwn ? null : user.id }
  const process = addProcess(world, cycle.id, mentored.id, fields)
  if (!isOwn) tellParticipant(call, process, 'available_process_notification')
  return reply('growthProcesses', process)
})

members.get('processes/:process', (call) =>
  reply('growthProcesses', findProcess(call, call.params.process).process),
)

members.put('processes/:process/init', (call) => {
  const { process, role } = findProcess(call, call.params.process)
  if (process.status !== 'available' || role === null) throw new Refusal(403)
  begin(call.world, process)
  return reply('growthProcesses', process)
})

/** What participants hear once others have ended a stage of theirs. */
const endNotices: Partial<Record<StageType, ProcessNotice>> = {
  feedbacks: 'feedback_finished_notification',
  finalProjects: 'final_project_evaluated_notification',
}

members.put('processes/:process/finish_stage', (call) => {
  const { process, role } = findProcess(call, call.params.process)
  const stage = currentStage(call.world, process)
  if (!stage || !role || turnOf(standing(stage)) !== role) throw new Refusal(403)
  if (isComplete[stage.type]?.(stage, call) === false) {
    throw new Refusal(422, { code: 'incomplete', attribute: 'step' })
  }
  advance(call.world, process)
  const notice = endNotices[stage.type]
  const { hideFromMentored } = configurationOf(call.world, stage)
  if (notice && !hideFromMentored && call.world.growthStages.get(stage.id).step === 'finished')
    tellParticipant(call, process, notice)
  return reply('growthProcesses', process)
})

members.put('cycles/:cycle/processes/:process/relationships/mentor', (call) => {
  const { world, user, params } = call
  const { process, cycle } = findProcess(call, params.process)
  if (cycle.id !== Number(params.cycle)) throw new Refusal(404)
  if (!roleOf(world, cycle, user, 'mentor') || process.userId === user.id) throw new Refusal(403)
  if (process.mentorId !== null) throw new Refusal(422, { code: 'taken', attribute: 'mentor' })
  return reply('growthProcesses', world.growthProcesses.update(process, { mentorId: user.id }))
})
