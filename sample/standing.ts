import type { User } from './resources/people'
import type { Row, World } from './tables'

/** Invited people haven't made their profile yet. */
export const isInvited = ({ confirmedAt, password }: User) => confirmedAt === null && password === null

/** Has yet to accept the invitation of an institution. */
export const isPending = (world: World, user: User, institution?: Row) =>
  isInvited(user) ||
  world.roles
    .where('userId', user.id)
    .some(({ institutionId, offered }) => offered && institutionId === institution?.id)

/** Blocked is who has no role left: in one institution, or in any. */
export function isBlocked(world: World, { id }: Row, institution?: Row): boolean {
  const roles = world.roles.where('userId', id)
  return roles.every((role) => !role.active || (institution && role.institutionId !== institution.id))
}
