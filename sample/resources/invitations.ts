import { randomUUID } from 'node:crypto'
import { Refusal, type Row, type World } from '../kit'
import type { Services } from '../router'
import { isPending } from '../standing'
import type { Institution } from './institutions'
import type { RoleName, User } from './people'

interface Inviting extends Services {
  world: World
  institution: Readonly<Institution>
}

/** Where an invitation leads: the same link each time, until it is used. The one that is copied isn't that of the mail. */
export function invitationFor(world: World, { id }: Row, isCopied = false): string {
  const kind = isCopied ? 'copiedInvitation' : 'invitation'
  const invitation =
    world.confirmations.where('userId', id).find((confirmation) => confirmation.kind === kind) ??
    world.confirmations.add({ userId: id, kind, token: randomUUID() })
  return `/invite/${invitation.token}`
}

function linkFor({ world, institution, pageAddress }: Inviting, user: Readonly<User>, isCopied?: boolean) {
  if (!isPending(world, user, institution)) throw new Refusal(422)
  return pageAddress(institution.subdomainAlias, invitationFor(world, user, isCopied))
}

export function sendInvitation(call: Inviting, user: Readonly<User>) {
  const subject = `Convite para participar: ${call.institution.name}`
  call.sendMail({ to: user.email!, subject, link: linkFor(call, user) })
}

/**
 * Whoever has it can accept the invitation: it is for people who have nothing to lose elsewhere. A role that was offered
 * begins by the mail alone.
 */
export function copyInvitation(call: Inviting, user: Readonly<User>): string {
  const { world, institution } = call
  const roles = world.roles.where('userId', user.id)
  const isOnlyHere = roles.every(({ institutionId, offered }) => institutionId === institution.id && !offered)
  if (!isOnlyHere && isPending(world, user, institution)) throw new Refusal(422, { code: 'only_by_mail' })
  return linkFor(call, user, true)
}

/**
 * For somebody who has an account already. The role begins at once where the address is known to be theirs. Else anybody
 * may have claimed it, or hold the copy of a link: only the mail reaches its owner.
 */
export function offerRole(call: Inviting, user: Readonly<User>, name: RoleName) {
  const { world, institution } = call
  const active = user.confirmedAt !== null
  world.roles.add({ userId: user.id, institutionId: institution.id, name, active, offered: !active })
  if (active) return
  for (const confirmation of world.confirmations.where('userId', user.id)) {
    if (confirmation.kind === 'copiedInvitation') world.confirmations.remove(confirmation)
  }
  sendInvitation(call, user)
}
