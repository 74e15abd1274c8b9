/*
 * Lets administrators block, remove, invite and give roles to the people of their institution. A
 * person's place in an institution is a role row, so most changes touch those rows and leave the
 * user alone, who may have roles elsewhere. The handlers that act on existing people look up and
 * check all of them before the first write. Blocking and removing share the step that releases
 * mentored processes, and inviting tells apart people already here, people with an account
 * elsewhere and unknown addresses.
 */
import { administrators, Refusal, textOf, type Row, type World } from '../kit'
import { isPending } from '../standing'
import { addAccount } from './accounts'
import { removePlace } from './channels'
import { copyInvitation, offerRole, sendInvitation } from './invitations'
import type { RoleName, User } from './people'
import { readEmail } from './signIn'

// What administrators do to the people of their institution. All of it reads and writes plain JSON.

const assignable: RoleName[] = ['admin', 'editor', 'viewer']

/**
 * Returns the entry of the list instead of the value sent, which gives it its type without a cast.
 * Roles that exist but aren't listed, such as `super_admin`, are refused like any unknown text.
 */
function readRole(value: unknown): RoleName {
  const role = assignable.find((name) => name === value)
  if (!role) throw new Refusal(422, {}, { error: 'Escolha uma permissão de acesso.' })
  return role
}

/**
 * An account can have roles in several institutions; changes made here must go through this filter
 * to leave the others alone.
 */
const rolesHere = (world: World, institution: Row, user: Row) =>
  world.roles.where('userId', user.id).filter(({ institutionId }) => institutionId === institution.id)

/** Nobody shuts out or demotes the own account. */
function checkOthers(caller: Row, people: Row[]) {
  // A single match refuses the whole call, also when other people were sent along.
  if (people.some(({ id }) => id === caller.id)) throw new Refusal(422, { code: 'own_account' })
}

administrators.put('users/:user', ({ world, institution, user: caller, params, attributes, find }) => {
  const user = find('users', params.user)
  checkOthers(caller, [user])
  if (isPending(world, user, institution)) throw new Refusal(422)
  for (const role of rolesHere(world, institution, user)) {
    // Only a literal `true` blocks. Any other value, or none, makes the roles active.
    world.roles.update(role, { active: attributes.blocked !== true })
  }
  // Unblocking doesn't undo this: the mentor is erased from the processes, and nothing here
  // remembers who it was.
  if (attributes.blocked === true) freeMentored(world, institution, user)
})

administrators.delete('users/destroy', ({ world, institution, user: caller, query, find }) => {
  const ids = (query.get('users') ?? '').split(',')
  const people = ids.map((id) => find('users', id))
  checkOthers(caller, people)
  // Somebody is busy while a process of theirs is open in an initiated cycle of this institution.
  // Cycles of other institutions don't stand in the way.
  const isBusy = ({ id }: Row) =>
    world.growthProcesses.where('userId', id).some(({ cycleId, status }) => {
      const { institutionId, initiated } = world.cycles.get(cycleId)
      const isOver = ['finished', 'interrupted', 'expired'].includes(status)
      return institutionId === institution.id && initiated && !isOver
    })
  // All busy people are gathered before refusing, so that the answer can name them together. One
  // of them is enough to keep everybody in the list from being removed.
  const busy = people.filter(isBusy)
  if (busy.length) {
    throw new Refusal(422, { code: 'user_in_active_cycle', meta: { users: busy.map(({ name }) => name) } })
  }
  for (const user of people) remove(world, institution, user)
})

/** What somebody was mentoring here, others can take. */
function freeMentored(world: World, institution: Row, user: Row) {
  // Finished processes keep their mentor as a record; interrupted and expired ones are released
  // with the open ones.
  for (const process of world.growthProcesses.where('mentorId', user.id)) {
    const isHere = world.cycles.get(process.cycleId).institutionId === institution.id
    if (isHere && process.status !== 'finished') world.growthProcesses.update(process, { mentorId: null })
  }
}

/** Whoever belongs to other institutions works on there. Their films leave the channels here; what stands in courses stays. */
function remove(world: World, institution: Row, user: Readonly<User>) {
  // The roles here have to go before the last line counts what is left, or the account would never
  // be removed.
  for (const role of rolesHere(world, institution, user)) world.roles.remove(role)
  for (const member of world.teamMembers.where('userId', user.id)) {
    if (world.groups.get(member.groupId).institutionId === institution.id) world.teamMembers.remove(member)
  }
  freeMentored(world, institution, user)
  for (const { id, institutionId } of world.videos.where('userId', user.id)) {
    if (institutionId !== institution.id) continue
    for (const place of world.channelVideos.where('videoId', id)) removePlace(world, place)
  }
  // Somebody with roles in two institutions still has one at this point and keeps the account;
  // with none left, the user goes too.
  if (!world.roles.where('userId', user.id).length) world.users.remove(user)
}

administrators.post('users/assign_role', ({ world, institution, user: caller, body, find }) => {
  const { users, role_name } = body as { users: (number | string)[]; role_name: string }
  const name = readRole(role_name)
  const people = users.map((id) => find('users', id))
  checkOthers(caller, people)
  for (const user of people) {
    // Whoever has several roles here ends up with one: the first is renamed and the others are
    // removed.
    const [role, ...others] = rolesHere(world, institution, user)
    world.roles.update(role, { name })
    others.forEach((other) => world.roles.remove(other))
  }
})

/**
 * A body without `users` gives an empty list. Lower case matters because accounts are then looked
 * up by this exact text.
 */
const readAddresses = (body: unknown) =>
  ((body as { users?: unknown[] }).users ?? []).map((address) => textOf(address).toLowerCase())

/**
 * Somebody whose account has roles only in other institutions counts as not found. A blocked
 * person is found, since blocking keeps the role row.
 */
function findHere(world: World, institution: Row, address: string) {
  const [user] = world.users.where('email', address)
  return user && rolesHere(world, institution, user).length ? user : undefined
}

administrators.post('users/check_existence', ({ world, institution, body }) => ({
  existing_users: readAddresses(body).filter((address) => findHere(world, institution, address)),
}))

/** Who has an account elsewhere is offered the role; all others get an account and a mail. */
administrators.post('users', (call) => {
  const { world, institution, body } = call
  const role = readRole((body as { role?: string }).role)
  const users = readAddresses(body).map((address) => {
    // The null keeps the answer in step with the addresses sent: the third entry belongs to the
    // third address.
    if (findHere(world, institution, address)) return null
    const [known] = world.users.where('email', address)
    // This must come after the check for people already here, who have an account as well and
    // would be offered a role they hold.
    if (known) {
      offerRole(call, known, role)
      return { id: known.id, email: address }
    }
    const email = readEmail(world, address)
    const invited = { password: null, confirmedAt: null }
    // The missing password and confirmation mark the account as invited, as in the seeds. It has
    // to exist before the invitation, which is made for its row.
    const user = addAccount(world, email, null, { [institution.id]: role }, invited)
    sendInvitation(call, user)
    return { id: user.id, email }
  })
  return { users }
})

administrators.get('users/:user/mail_confirm_token', (call) =>
  sendInvitation(call, call.find('users', call.params.user)),
)

administrators.get('users/:user/confirmation_link', (call) => ({
  link: copyInvitation(call, call.find('users', call.params.user)),
}))
