import type { CourseRole } from '../../src/domain/courses'
import type { CycleRole } from '../../src/domain/cycles'
import { isTicked, markGroups, type Tick, type TickedGroup } from '../../src/domain/groupTicks'
import type { MemberCall } from '../access'
import {
  administrators,
  members,
  Refusal,
  reply,
  seed,
  textOf,
  type Resource,
  type Row,
  type World,
} from '../kit'
import { splitList } from '../resource'
import { HORIZONTE } from './institutions'
import { idOf } from './people'
import { enrolAnew } from './processes'

/** A team holds people, any other group holds groups and teams. */
interface Group extends Row {
  institutionId: number
  isTeam: boolean
  name: string
  parentId: number | null
  active: boolean
  readOnly: boolean
  createdAt: Date
  updatedAt: Date
}

interface Member extends Row {
  groupId: number
  userId: number
}

/** Where groups have roles: `{ cycleId: 1 }`. */
type Place = { cycleId: number; courseId?: undefined } | { courseId: number; cycleId?: undefined }
type GroupRole = CourseRole | CycleRole

/** Who takes part in a cycle or in a course: a group with all below it, but for those that were taken out. */
interface InvitedGroup extends Row {
  cycleId?: number
  courseId?: number
  groupId: number
  role: GroupRole
  isIn: boolean
}

function pathOf(world: World, group: Readonly<Group>): Readonly<Group>[] {
  const parent = world.groups.find(group.parentId)
  return parent ? [...pathOf(world, parent), group] : [group]
}

export const idsTo = (world: World, group: Readonly<Group>) => pathOf(world, group).map(({ id }) => id)

const peopleIn = (world: World, teamId: number) =>
  world.teamMembers.where('groupId', teamId).map(({ userId }) => world.users.get(userId))

/** Somebody in two teams counts in both. */
function countPeople(world: World, group: Readonly<Group>): number {
  if (group.isTeam) return world.teamMembers.where('groupId', group.id).length
  return world.groups.where('parentId', group.id).reduce((sum, child) => sum + countPeople(world, child), 0)
}

const fullName = (world: World, group: Readonly<Group>) =>
  pathOf(world, group)
    .map(({ name }) => name)
    .join(' / ')

export const groups: Resource<Group> = {
  type: ({ isTeam }) => (isTeam ? 'team_groups' : 'node_groups'),
  attributes: ['name', 'parentId', 'active', 'readOnly', 'createdAt', 'updatedAt'],
  computed: {
    ancestry: (group, { world }) =>
      pathOf(world, group)
        .slice(0, -1)
        .map(({ id }) => id)
        .join('/') || null,
  },
  hidden: {
    type: ({ isTeam }) => (isTeam ? 'TeamGroup' : 'NodeGroup'),
    viewersCount: (group, { world }) => countPeople(world, group),
    fullName: (group, { world }) => fullName(world, group),
  },
  relations: {
    /** Whoever signs up for a public cycle chooses a team, and learns nothing of its people. */
    users: {
      many: 'users',
      of: ({ id }, { world, user }) => (user ? peopleIn(world, id) : undefined),
    },
  },
  meta: {
    viewersCount: (group, { world }) => countPeople(world, group),
    childrenCount: ({ id }, { world }) => world.groups.where('parentId', id).length,
    path: (group, { world }) => fullName(world, group),
  },
}
export const teamMembers: Resource<Member> = { attributes: [] }
export const invitedGroups: Resource<InvitedGroup> = { type: 'cycles_groups', attributes: [] }

const groupsOf = (world: World, { id }: Row) => world.groups.where('institutionId', id)

/** The children of a group, or those at the top. */
const below = (world: World, institution: Row, parentId: number | null) =>
  world.groups.where('parentId', parentId).filter(({ institutionId }) => institutionId === institution.id)

const countAll = (world: World, institution: Row) =>
  below(world, institution, null).reduce((sum, group) => sum + countPeople(world, group), 0)

/** "Escola/Turma" looks at the names from the top down. */
function searchFullNames(query: URLSearchParams) {
  const pattern = query.get('filter[name][like]')
  if (!pattern?.includes('/')) return
  query.delete('filter[name][like]')
  query.set('filter[full_name][like]', pattern)
}

/** The teams that a list is asked for, when it is about somebody's role in a cycle. */
function ownTeams({ world, user, query, find }: MemberCall) {
  const names = ['cycle_id', 'role'].map((name) => `filter[cycles_groups.${name}][eq]`)
  const [cycleId, role] = names.map((name) => query.get(name))
  names.forEach((name) => query.delete(name))
  if (!cycleId || !role) return undefined
  return teamsIn(world, { cycleId: find('cycles', cycleId).id }, role as CycleRole, user)
}

/**
 * The groups that a list is narrowed to, each with all below it. With none ticked, everybody is in them; one that was
 * deleted since holds nobody. What the list itself can't filter by is taken out of the query.
 */
export function readGroups(
  { world, institution, query }: MemberCall,
  ticked = 'filter[group_ids][in]',
  unticked = ticked.replace('[in]', '[nin]'),
) {
  const ticks = new Map<number, Tick>()
  let isNarrowed = false
  for (const [key, on] of [
    [ticked, true],
    [unticked, false],
  ] as const) {
    for (const id of splitList(query.get(key))) {
      isNarrowed = true
      const group = world.groups.find(Number(id))
      if (group?.institutionId === institution.id) ticks.set(group.id, { path: idsTo(world, group), on })
    }
    query.delete(key)
  }
  const known = new Map<number | null, boolean>()
  const hasTeam = (id: number | null) => {
    if (!isNarrowed) return true
    const team = world.groups.find(id)
    if (!known.has(id)) known.set(id, team !== undefined && isTicked(ticks, idsTo(world, team)))
    return known.get(id)!
  }
  const hasPerson = (id: number) =>
    !isNarrowed || world.teamMembers.where('userId', id).some(({ groupId }) => hasTeam(groupId))
  return { hasTeam, hasPerson }
}

members.get('groups', (call) => {
  const { world, institution, query } = call
  searchFullNames(query)
  const all = ownTeams(call) ?? groupsOf(world, institution)
  return reply('groups', all, {
    idsAs: 'allGroupIds',
    meta: { viewersCount: countAll(world, institution) },
  })
})

const invitedTo = ({ invitedGroups }: World, { cycleId, courseId }: Place, role: GroupRole) =>
  (cycleId ? invitedGroups.where('cycleId', cycleId) : invitedGroups.where('courseId', courseId)).filter(
    (row) => row.role === role,
  )

/** What was decided of the groups, as the app keeps its ticks. */
const ticksOf = (world: World, place: Place, role: GroupRole): Map<number, Tick> =>
  new Map(
    invitedTo(world, place, role).map(({ groupId, isIn }) => [
      groupId,
      { path: idsTo(world, world.groups.get(groupId)), on: isIn },
    ]),
  )

/** Who takes part: the teams, and groups without any. */
export function groupsIn(world: World, place: Place, role: GroupRole): Readonly<Group>[] {
  const ticks = ticksOf(world, place, role)
  const lowest = (group: Readonly<Group>): Readonly<Group>[] => {
    const children = world.groups.where('parentId', group.id)
    return children.length ? children.filter(({ id }) => !ticks.has(id)).flatMap(lowest) : [group]
  }
  return [...ticks].flatMap(([id, { on }]) => (on ? lowest(world.groups.get(id)) : []))
}

/** The teams through which somebody has a role. */
export function teamsIn(world: World, place: Place, role: GroupRole, user: Row): Readonly<Group>[] {
  const ticks = ticksOf(world, place, role)
  const own = world.teamMembers.where('userId', user.id).map(({ groupId }) => world.groups.get(groupId))
  return own.filter((team) => isTicked(ticks, idsTo(world, team)))
}

interface Decision {
  group: Readonly<Group>
  isIn: boolean
}

/** Each decision holds for all below the group, unless there is another one for that. */
export function changeGroups(world: World, place: Place, role: GroupRole, decisions: Decision[]) {
  const depth = ({ group }: Decision) => pathOf(world, group).length
  for (const { group, isIn } of decisions.sort((one, other) => depth(one) - depth(other))) {
    for (const row of invitedTo(world, place, role)) {
      const isBelow = pathOf(world, world.groups.get(row.groupId)).includes(group)
      if (isBelow) world.invitedGroups.remove(row)
    }
    world.invitedGroups.add({ ...place, groupId: group.id, role, isIn })
  }
}

/** The same, as pickers send it. */
export function takeGroups({ world, body, find }: MemberCall, place: Place, role: GroupRole) {
  const { data, excluded_ids: excluded } = body as { data: { id: string }[]; excluded_ids?: string }
  const read = (ids: string[], isIn: boolean) => ids.map((id) => ({ isIn, group: find('groups', id) }))
  changeGroups(world, place, role, [
    ...read(
      data.map(({ id }) => id),
      true,
    ),
    ...read((excluded ?? '').split(',').filter(Boolean), false),
  ])
}

/** All groups, as pickers show them. */
export function replyMarked({ world, institution, query }: MemberCall, place: Place, role: GroupRole) {
  const build = (group: Readonly<Group>, above: number[]): TickedGroup => {
    const path = [...above, group.id]
    const children = below(world, institution, group.id).map((child) => build(child, path))
    return { id: group.id, path, children }
  }
  const tree = below(world, institution, null).map((group) => build(group, []))
  const marks = markGroups(ticksOf(world, place, role), tree)
  searchFullNames(query)
  return reply('groups', groupsOf(world, institution), {
    idsAs: 'allGroupIds',
    meta: { viewersCount: countAll(world, institution) },
    rowMeta: ({ id }) => ({ selected: marks.get(id) === 'on', indeterminate: marks.get(id) === 'part' }),
  })
}

members.get('cycles/:cycle/:role/groups', (call) =>
  replyMarked(call, { cycleId: call.find('cycles', call.params.cycle).id }, call.params.role as CycleRole),
)

members.get('groups/:group', ({ params, find }) => reply('groups', find('groups', params.group)))

administrators.post(
  'groups',
  ({ world, institution, attributes, find }) => {
    const parent = attributes.parentId ? find('groups', attributes.parentId) : undefined
    if (parent?.isTeam) throw new Refusal(422, { code: 'invalid', attribute: 'parent_id' })
    return reply(
      'groups',
      addGroup(world, institution.id, textOf(attributes.name), parent?.id ?? null, {
        isTeam: attributes.type === 'team_groups',
      }),
    )
  },
  { takesRecords: true },
)

administrators.put(
  'groups/:group',
  ({ world, params, attributes, find }) => {
    const group = find('groups', params.group)
    if (group.readOnly) throw new Refusal(403)
    const name = textOf(attributes.name)
    return reply('groups', world.groups.update(group, { name, updatedAt: new Date() }))
  },
  { takesRecords: true },
)

administrators.delete('groups/:group', (call) => {
  const { world, params, find } = call
  const group = find('groups', params.group)
  if (group.readOnly || world.groups.where('parentId', group.id).length) throw new Refusal(422)
  const people = world.teamMembers.where('groupId', group.id)
  for (const member of people) world.teamMembers.remove(member)
  for (const row of world.invitedGroups.where('groupId', group.id)) world.invitedGroups.remove(row)
  world.groups.remove(group)
  enrolAnew(
    call,
    people.map(({ userId }) => userId),
  )
})

members.get('groups/:group/users', ({ world, params, find }) =>
  reply('users', peopleIn(world, find('groups', params.group).id)),
)

/** Who is in a team already stays in it once. */
export function joinTeam(world: World, groupId: number, userId: number) {
  const isIn = world.teamMembers.where('groupId', groupId).some((member) => member.userId === userId)
  if (!isIn) world.teamMembers.add({ groupId, userId })
}

administrators.post('groups/:group/relationships/users', (call) => {
  const { world, params, body, find } = call
  const { id, isTeam } = find('groups', params.group)
  if (!isTeam) throw new Refusal(422)
  const people = (body as { data: { id: string }[] }).data.map((user) => find('users', user.id).id)
  for (const userId of people) joinTeam(world, id, userId)
  enrolAnew(call, people)
  return { meta: { total_count: world.teamMembers.where('groupId', id).length } }
})

administrators.delete('groups/:group/relationships/users', (call) => {
  const { world, params, query, find } = call
  const { id } = find('groups', params.group)
  const leaving = query.getAll('data[]').map((text) => Number(JSON.parse(text).id))
  for (const member of world.teamMembers.where('groupId', id))
    if (leaving.includes(member.userId)) world.teamMembers.remove(member)
  enrolAnew(call, leaving)
})

const DAY = 24 * 60 * 60 * 1000

export function addGroup(
  world: World,
  institutionId: number,
  name: string,
  parentId: number | null,
  fields: Partial<Group> = {},
) {
  const createdAt = new Date()
  return world.groups.add({
    institutionId,
    isTeam: false,
    name,
    parentId,
    active: true,
    readOnly: false,
    createdAt,
    updatedAt: createdAt,
    ...fields,
  })
}

const units =
  'Afogados,Água Fria,Boa Viagem,Boa Vista,Casa Amarela,Caxangá,Cordeiro,Derby,Dois Irmãos,Encruzilhada,Espinheiro,Graças,Ibura,Imbiribeira,Madalena,Monteiro,Parnamirim,Pina,Torre,Várzea'

seed((world) => {
  const updatedAt = new Date(Date.now() - 20 * DAY)
  const add = (name: string, parentId: number | null = null, fields: Partial<Group> = {}) =>
    addGroup(world, HORIZONTE, name, parentId, { createdAt: updatedAt, updatedAt, ...fields }).id
  const addTeam = (name: string, parentId: number | null, people: string[], fields: Partial<Group> = {}) => {
    const id = add(name, parentId, { isTeam: true, ...fields })
    for (const login of people) joinTeam(world, id, idOf(world, login))
    return id
  }

  const fundamental = add('Ensino Fundamental')
  const literacy = add('Alfabetização', add('Anos iniciais', fundamental))
  addTeam('Turma da manhã', literacy, [
    'professor',
    'aline.cardoso',
    'adriana.lopes',
    'bruna.camargo',
    'camila.rezende',
    'caio.rocha',
    'davi.leal',
    'elisa.marques',
    'felipe.azevedo',
    'gabriela.moura',
    'heitor.valenca',
    'iara.potiguara',
  ])
  addTeam('Turma da tarde', literacy, ['jessica.brito'])
  addTeam('Turma da noite', literacy, [])
  addTeam('Turma de apoio', literacy, ['larissa.coutinho', 'leandro.bastos'])
  add('Anos finais', fundamental)

  const workshops = add('Oficinas')
  for (let number = 1; number <= 25; number++) {
    addTeam(`Oficina ${number}`, workshops, number % 5 ? [] : ['murilo.antunes'])
  }

  addTeam('Turma única', null, ['professor'])
  addTeam('Mentoria', null, ['mentora'])
  addTeam('Coordenação', null, ['gestora'])
  addTeam('Conselho escolar', null, ['renata.guimaraes', 'sergio.tanaka'], { readOnly: true })
  add('Turmas de 2024', null, { active: false })
  for (const unit of units.split(',')) add(`Unidade ${unit}`)
})
