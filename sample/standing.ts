import type { User } from './resources/people'
import type { Row, World } from './tables'

/** Invited people haven't made their profile yet. */
export const isInvited = ({ confirmedAt, password }: User) => confirmedAt === null && password === null

const rolesOf = (world: World, { id }: Row, institution?: Row) =>
  world.roles
    .where('userId', id)
    .filter(({ institutionId }) => !institution || institutionId === institution.id)

/** Blocked is who has no role left: in one institution, or in any. */
export const isBlocked = (world: World, user: Row, institution?: Row) =>
  !rolesOf(world, user, institution).some(({ active }) => active)

/** Has yet to accept the invitation of an institution. */
export const isPending = (world: World, user: User, institution?: Row) =>
  isInvited(user) ||
  (institution !== undefined && rolesOf(world, user, institution).some(({ offered }) => offered))
