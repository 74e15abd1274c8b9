import { reply, visitors, type Resource, type Row, type World } from '../kit'
import type { Read } from '../resource'
import { isBlocked, isPending } from '../standing'

export type RoleName =
  | 'super_admin'
  | 'admin'
  | 'editor'
  | 'gestor'
  | 'viewer'
  // Older ones, which nobody is given any more.
  | 'professor'
  | 'mentor'

export interface User extends Row {
  name: string | null
  email: string | null
  login?: string
  cpf?: string
  password: string | null
  thumbUrl: string | null
  /** When it was proved whose the address is. */
  confirmedAt: Date | null
  createdAt: Date
  /** When they signed in last. */
  lastLogin: Date | null
  imported: boolean
  excludedWidgets: string[]
  /** How the system of the person's own institution answers, and at which question. */
  handOff?: { answer: 'confirmed' | 'outdated' | 'refused'; question: number }
}

interface Role extends Row {
  userId: number
  institutionId: number
  name: RoleName
  active: boolean
  /** It begins when the invitation is accepted. */
  offered?: boolean
}

export const users: Resource<User> = {
  institutionIds: ({ id }, { world }) =>
    world.roles.where('userId', id).map(({ institutionId }) => institutionId),
  // Every member reads this of everybody. What only some may know is `computed`, with `isMaker`.
  attributes: ['email', 'thumbUrl', 'imported'],
  computed: {
    name: ({ name }) => name ?? 'pendente',
    blocked: (user, { world, institution }) => isBlocked(world, user, institution),
    status: (user, { world, institution }) =>
      isPending(world, user, institution)
        ? 'pending'
        : isBlocked(world, user, institution)
          ? 'blocked'
          : 'active',
  },
  // By this name lists are asked for those who are pending, whatever is known of their address.
  hidden: {
    confirmedAt: (user, { world, institution }) =>
      isPending(world, user, institution) ? null : (user.confirmedAt ?? new Date(0)),
  },
  relations: {
    // Others see of a person only what belongs to their common institution.
    roles: {
      many: 'roles',
      of: ({ id }, { world, user, institution }) =>
        world.roles
          .where('userId', id)
          .filter(({ institutionId, offered }) =>
            institution ? institutionId === institution.id : id === user?.id && !offered,
          ),
    },
    institutions: {
      many: 'institutions',
      of: ({ id }, { world, user }) => (id === user?.id ? institutionsOf(world, id) : undefined),
    },
    pushDevices: {
      many: 'pushDevices',
      of: ({ id }, { world, user }) => (id === user?.id ? world.pushDevices.where('userId', id) : undefined),
    },
  },
}

/** By the first part of their address, which seeds and tests call them by. */
export function idOf(world: World, login: string): number {
  const [user] = world.users.where('email', `${login}@escola.example`)
  if (!user) throw new Error(`There is no account "${login}".`)
  return user.id
}

/** Whom a record names, also once they were deleted: what they did still counts, and is listed without their name. */
export const whoWas = (world: World, id: number): Readonly<User> =>
  world.users.find(id) ?? {
    id,
    name: 'Usuário excluído',
    email: null,
    password: null,
    thumbUrl: null,
    confirmedAt: null,
    createdAt: new Date(0),
    lastLogin: null,
    imported: false,
    excludedWidgets: [],
  }

/** Somebody, as told by a record that only refers to them. */
export function describePerson<R>(userId: (row: Readonly<R>) => number): Record<string, Read<R, unknown>> {
  const read =
    (tell: Read<User, unknown>): Read<R, unknown> =>
    (row, context) =>
      tell(whoWas(context.world, userId(row)), context)
  return {
    name: read(users.computed!.name),
    email: read(({ email }) => email),
    thumbUrl: read(({ thumbUrl }) => thumbUrl),
    status: read(users.computed!.status),
  }
}

export const roles: Resource<Role> = {
  attributes: ['name'],
  computed: { active: ({ active, offered }) => active || offered === true },
  relations: {
    institution: { one: 'institutions', by: 'institutionId' },
    user: { one: 'users', by: 'userId' },
  },
}

export function institutionsOf(world: World, userId: number) {
  const active = world.roles.where('userId', userId).filter((role) => role.active)
  const ids = active.map(({ institutionId }) => institutionId)
  return [...new Set(ids)].map((id) => world.institutions.get(id))
}

export function peopleOf(world: World, institution: Row): Readonly<User>[] {
  const ids = new Set(world.roles.where('institutionId', institution.id).map(({ userId }) => userId))
  return [...ids].map((id) => world.users.get(id))
}

visitors.get('users', ({ world, institution, query }) => {
  const people = peopleOf(world, institution)
  // By this word, reports are spared those who have no name yet.
  const isNamed = query.get('filter[name][ne]') === 'unconfirmed'
  return reply('users', isNamed ? people.filter(({ name }) => name) : people, { include: ['roles'] })
})
