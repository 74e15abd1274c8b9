import type { MemberCall } from '../access'
import { countEach, startOf } from '../figures'
import { leaders, Refusal, reply, type Resource, type Row, type World } from '../kit'
import { readGroups } from './groups'
import { peopleOf, users, type User } from './people'
import type { GrowthProcess } from './processes'

// How an institution is getting on. One function gives the rows of a report for a query: figures and tables are made of
// them, and so agree.

const DAY = 24 * 60 * 60 * 1000

const states: Record<string, string> = { active: 'ATIVO', pending: 'PENDENTE', blocked: 'BLOQUEADO' }

/** The state in which "Usuários" has them. */
const stateOf: NonNullable<typeof users.computed>[string] = (user, context) =>
  states[String(users.computed!.status(user, context))]

/** The people of a report. */
export const reportedUsers: Resource<User> = {
  type: 'users',
  attributes: ['email', 'thumbUrl', 'confirmedAt', 'lastLogin'],
  computed: { name: ({ name }) => name ?? 'unconfirmed' },
  hidden: { status: stateOf },
  meta: { status: stateOf },
}

function readBound(text: string, isLast: boolean): Date {
  if (!/^\d{4}-\d\d-\d\d$/.test(text)) return new Date(text)
  return new Date(Number(startOf(text)) + (isLast ? DAY - 1 : 0))
}

/** The dates between the bounds that a query has for a field. They are taken out of it. A day without a time counts whole. */
export function readPeriod(query: URLSearchParams, field: string): (date: Date | null) => boolean {
  const [start, end] = ['ge', 'le'].map((operator) => {
    const key = `filter[${field}][${operator}]`
    const text = query.get(key)
    const bound = text === null ? null : readBound(text, operator === 'le')
    if (bound && Number.isNaN(bound.getTime())) throw new Refusal(400, { detail: `"${key}" não é uma data.` })
    query.delete(key)
    return bound
  })
  return (date) => (!start || (date !== null && date >= start)) && (!end || (date !== null && date <= end))
}

/**
 * People are searched by "users.name", whoever they are in a list: itself, or a relation of it as "user.". Their addresses
 * count, too: whoever was invited has nothing else yet.
 */
export function searchPeople(query: URLSearchParams, relation = '') {
  for (const [key, value] of [...query]) {
    if (!key.startsWith('filter[users.')) continue
    query.delete(key)
    const fields = key.includes('users.email') ? key : key.replace('users.name', 'users.name,users.email')
    query.set(fields.replaceAll('users.', relation), value)
  }
}

function peopleIn(call: MemberCall) {
  const { world, institution, query } = call
  const isIn = readPeriod(query, 'created_at')
  const { hasPerson } = readGroups(call, 'filter[groups.id][in]')
  return peopleOf(world, institution).filter(({ id, createdAt }) => isIn(createdAt) && hasPerson(id))
}

function countPeople(call: MemberCall) {
  const people = peopleIn(call)
  const counts = countEach(people.map((user) => String(stateOf(user, call))))
  const dates = peopleOf(call.world, call.institution).map(({ createdAt }) => Number(createdAt))
  return {
    total: people.length,
    active: counts.ATIVO ?? 0,
    pending: counts.PENDENTE ?? 0,
    blocked: counts.BLOQUEADO ?? 0,
    /** Of all, whatever the query: there the period begins as long as nobody has chosen another day. */
    min_created_at: new Date(Math.min(...dates)),
  }
}

leaders.get('reports/general/users', (call) => {
  const { total, active, pending, blocked, min_created_at } = countPeople(call)
  return {
    meta: {
      total_users: total,
      total_activeted_users: active,
      total_not_activeted_users: pending,
      total_bloqued_users: blocked,
      min_created_at,
    },
  }
})

leaders.get('reports/users_stats', (call) => {
  const { total: count, active, pending, blocked, min_created_at } = countPeople(call)
  return { meta: { count, active, unconfirmed: pending, inactive: blocked, min_created_at } }
})

leaders.get('reports/users', (call) => {
  const people = peopleIn(call)
  searchPeople(call.query)
  return reply('reportedUsers', people)
})

/** Those of a cycle that count. What was interrupted counts again once it goes on. */
export const processesIn = (world: World, { id }: Row) =>
  world.growthProcesses.where('cycleId', id).filter(({ status }) => status !== 'interrupted')

/** The same of an institution. */
export const processesOf = (world: World, { id }: Row) =>
  world.cycles.where('institutionId', id).flatMap((cycle) => processesIn(world, cycle))

/** By its dates: what has expired counts where it stopped. */
export const reachOf = ({ initiatedAt, finishedAt }: Readonly<GrowthProcess>) =>
  finishedAt ? 'finished' : initiatedAt ? 'running' : 'not_initiated'

leaders.get('reports/general/processes', ({ world, institution, query }) => {
  const isIn = readPeriod(query, 'created_at')
  const found = processesOf(world, institution).filter(({ createdAt }) => isIn(createdAt))
  return { meta: { finished: 0, running: 0, not_initiated: 0, ...countEach(found.map(reachOf)) } }
})
