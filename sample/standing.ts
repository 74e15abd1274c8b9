import type { User } from './resources/people'
import type { Context } from './resource'
import type { Row, World } from './tables'

/** Invited people haven't made their profile yet. */
export const isInvited = ({ confirmedAt, password }: User) => confirmedAt === null && password === null

/** Blocked is who has no role left: in one institution, or in any. */
export function isBlocked(world: World, { id }: Row, institution?: Row): boolean {
  const roles = world.roles.where('userId', id)
  return roles.every((role) => !role.active || (institution && role.institutionId !== institution.id))
}

/** Whoever makes cycles, and what they are evaluated with, also sees what participants mustn't know. */
export const isMaker = ({ world, user, institution }: Pick<Context, 'world' | 'user' | 'institution'>) =>
  world.roles
    .where('userId', user?.id ?? 0)
    .some(
      ({ institutionId, name, active }) =>
        active && institutionId === institution?.id && (name === 'admin' || name === 'editor'),
    )
