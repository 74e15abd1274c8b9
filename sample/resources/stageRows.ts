import { turnOf, typeOfKind, type StageType } from '../../src/domain/processes'
import { toSnakeCase } from '../../src/helpers/stringHelpers'
import type { MemberCall } from '../access'
import { countEach } from '../figures'
import { Refusal, type Resource, type Row, type World } from '../kit'
import type { Context, Read } from '../resource'
import { sees, type Cycle } from './cycles'
import { readGroups } from './groups'
import { users, whoWas } from './people'
import { growthProcesses, stagesOf, standing, type GrowthProcess, type GrowthStage } from './processes'
import { processesIn, readPeriod } from './reports'

/** Somebody's stage, as reports on a cycle count and list it. Its id is that of the process. */
export interface StageRow extends Row {
  process: Readonly<GrowthProcess>
  stage: Readonly<GrowthStage>
}

export type ReadRow<Value> = Read<StageRow, Value>
export type CycleCall = MemberCall & { params: { cycle: string } }

/** The cycle of a path, for those whose list of cycles has it. */
export function findReported(call: CycleCall): Readonly<Cycle> {
  const cycle = call.find('cycles', call.params.cycle)
  if (!sees(call, cycle)) throw new Refusal(403)
  return cycle
}

/** Those of a cycle that a query is about: each one counts, a person's earlier ones, too. */
export function readProcesses(call: CycleCall, date: 'createdAt' | 'updatedAt'): Readonly<GrowthProcess>[] {
  const { world, query } = call
  const cycle = findReported(call)
  const isIn = readPeriod(query, toSnakeCase(date))
  const { hasTeam } = readGroups(call, 'filter[groups.id][in]')
  return processesIn(world, cycle).filter((process) => isIn(process[date]) && hasTeam(process.teamGroupId))
}

export const rowsOf = (world: World, processes: readonly Readonly<GrowthProcess>[], type: StageType) =>
  processes.flatMap((process): StageRow[] => {
    const stage = world.growthStages.where('processId', process.id).find((one) => one.type === type)
    return stage ? [{ id: process.id, process, stage }] : []
  })

/** The rows of a stage for a query. Its tiles, charts and table are made of them, and so agree. */
export const readRows = (call: CycleCall, type: StageType) =>
  rowsOf(call.world, readProcesses(call, 'updatedAt'), type)

/** All that somebody has in the cycle of a path, from the first time to the last. */
export const rowsOfPerson = (call: CycleCall, type: StageType, userId: number) => {
  const own = processesIn(call.world, findReported(call)).filter((process) => process.userId === userId)
  return rowsOf(call.world, own, type)
}

export const typesIn = (world: World, { id }: Row): StageType[] =>
  world.cycleStages
    .where('cycleId', id)
    .filter(({ active }) => active)
    .map(({ kind }) => typeOfKind(kind))

/** It begins with the end of the one before. */
export function startOfStage(world: World, { process, stage }: StageRow): Date | null {
  if (stage.step === 'locked') return null
  const before = stagesOf(world, process).find(({ stageNumber }) => stageNumber === stage.stageNumber - 1)
  return before ? before.finishedAt : process.initiatedAt
}

/** When the participant's part was done. */
export const sentAt = ({ stage }: StageRow) => stage.collectingFinishedAt ?? stage.finishedAt

/** In seconds, once it is over for the participant. */
export function timeOf(world: World, row: StageRow): number | null {
  const [start, end] = [startOfStage(world, row), sentAt(row)]
  return start && end ? Math.round((Number(end) - Number(start)) / 1000) : null
}

/** Whether it can be done: what waits for a mentor or manager doesn't, once its process has expired. */
export const isDoable = ({ process, stage }: StageRow) =>
  process.status === 'initiated' || !['mentor', 'manager'].includes(turnOf(standing(stage)) ?? '')

/** Whether mentors have anything to do with it: what has no mentor only once it waits for one. */
export const isMentors = ({ process, stage }: StageRow) =>
  process.mentorId !== null || (process.status === 'initiated' && turnOf(standing(stage)) === 'mentor')

/** In its own report a stage is finished as soon as it only waits for a mentor or manager. */
export function stateOf({ stage: { step } }: StageRow) {
  if (step === 'locked') return 'NÃO INICIOU'
  return ['finished', 'mentoring', 'evaluating'].includes(step) ? 'FINALIZADO' : 'ANDAMENTO'
}

export function countStates(rows: readonly StageRow[]) {
  const counts = countEach(rows.map(stateOf))
  return {
    total: rows.length,
    notStarted: counts['NÃO INICIOU'] ?? 0,
    started: counts.ANDAMENTO ?? 0,
    finished: counts.FINALIZADO ?? 0,
  }
}

/** Of what is shown as it comes, one decimal is enough. */
export const short = (value: number | null) => (value === null ? null : Math.round(10 * value) / 10)

const isLeveling = ({ stage }: StageRow) => stage.type === 'levelings' || stage.type === 'finalEvaluations'

/** Whose it is, also where they have no name yet. */
export function personOf({ process }: StageRow, context: Context) {
  const user = whoWas(context.world, process.userId)
  return { name: users.computed!.name(user, context), thumbUrl: user.thumbUrl }
}

/** What is told of a row depends on the report. What its table can be sorted by besides stands with that report. */
export const stageRows: Resource<StageRow> & { hidden: Record<string, ReadRow<unknown>> } = {
  type: (row) => (isLeveling(row) ? 'growth_processes' : toSnakeCase(row.stage.type)),
  wireId: (row) => (isLeveling(row) ? row.id : row.stage.number),
  attributes: [],
  relations: {
    user: { one: 'users', of: ({ process }, { world }) => whoWas(world, process.userId) },
    growthProcess: { one: 'growthProcesses', of: ({ process }) => process },
  },
  hidden: {
    name: (row, context) => personOf(row, context).name,
    recurrency: ({ process }, context) => growthProcesses.computed!.recurrency(process, context),
    /** Reports know one word for whatever is answered. */
    step: ({ stage: { step } }) => (step === 'current' ? 'answering' : step),
    stageStatus: stateOf,
  },
}
stageRows.hidden.userName = stageRows.hidden.name
