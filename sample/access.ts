import { Refusal } from './refusal'
import { findHere, type Context } from './resource'
import type { Institution } from './resources/institutions'
import type { RoleName, User } from './resources/people'
import { door, type Call } from './router'
import { isBlocked } from './standing'
import type { Row, RowOf, TableName, World } from './tables'

interface SignedInCall extends Call {
  user: Readonly<User>
  token: string
}

export interface MemberCall extends SignedInCall {
  institution: Readonly<Institution>
  /** The caller's roles in this institution. */
  roles: RoleName[]
  /** The institution's record with an id that was sent: `find('groups', params.group)`. */
  find: <Name extends TableName>(table: Name, id: unknown) => Readonly<RowOf<Name>>
}

/** Whose session it is, as long as it lasts. */
export function userOf(world: World, token: string): Readonly<User> | undefined {
  const [session] = world.sessions.where('token', token)
  const user = world.users.find(session?.userId)
  return user && !isBlocked(world, user) ? user : undefined
}

function signIn(call: Call): SignedInCall {
  const token = /^Bearer (.+)$/.exec(call.headers.authorization ?? '')?.[1] ?? ''
  const user = userOf(call.world, token)
  if (!user) throw new Refusal(401, {}, { actions: ['LOGOUT_USER'] })
  return Object.assign(call, { user, token })
}

const oversees = (world: World, { id }: Row) =>
  world.roles.where('userId', id).some(({ name, active }) => active && name === 'super_admin')

function enterInstitution(call: Call, isAdmitted = false): MemberCall {
  const caller = signIn(call)
  const institution = call.world.institutions.get(Number(call.params.institution))
  const roles = call.world.roles
    .where('userId', caller.user.id)
    .filter(({ institutionId, active }) => institutionId === institution.id && active)
    .map(({ name }) => name)
  if (!roles.length && !isAdmitted) throw new Refusal(403, {}, { actions: ['LOGOUT_USER'] })
  const find: MemberCall['find'] = (table, id) => findHere({ ...call, institution }, table, id)
  return Object.assign(caller, { institution, roles, find })
}

/** `allow('admin', 'editor').post('courses', ...)`: paths lie below the institution, as the app's own do. */
export function allow(...names: RoleName[]) {
  return door((call) => {
    const member = enterInstitution(call)
    if (names.length && !member.roles.some((role) => names.includes(role))) throw new Refusal(403)
    return member
  }, 'institutions/:institution')
}

export const anyone = door((call) => call)
export const signedIn = door(signIn)
export const members = allow()
/** Who looks after all institutions. */
export const overseers = door((call) => {
  const caller = signIn(call)
  if (!oversees(caller.world, caller.user)) throw new Refusal(403)
  return caller
})
/** The members of an institution, and those who look after all of them. */
export const visitors = door(
  (call) => enterInstitution(call, oversees(call.world, signIn(call).user)),
  'institutions/:institution',
)
export const administrators = allow('admin', 'super_admin')
const makers: RoleName[] = ['admin', 'editor']
/** Who makes courses, cycles and what these are evaluated with. */
export const moderators = allow(...makers)

/** Who runs an institution reads how it is getting on. */
export const leaders = allow('admin', 'editor', 'gestor')

/** Whether they ask: they also see what participants mustn't know. */
export const isMaker = ({ world, user, institution }: Context) =>
  world.roles
    .where('userId', user?.id ?? 0)
    .some((role) => role.active && role.institutionId === institution?.id && makers.includes(role.name))
