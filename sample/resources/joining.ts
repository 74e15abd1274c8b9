import { isValidCpf } from '../../src/domain/validateSignUpFields'
import { anyone, Refusal, reply, seed, textOf, type Row, type World } from '../kit'
import type { Services } from '../router'
import { addAccount } from './accounts'
import { publicToken } from './cycles'
import { groupsIn, joinTeam } from './groups'
import { PARCEIRO } from './institutions'
import { invitationFor } from './invitations'
import { addProcess } from './processes'
import { readEmail, readName, readPassword, sessionReply } from './signIn'

function findPublicCycle(world: World, { institution, cycle }: { institution: string; cycle: string }) {
  const found = world.cycles.get(cycle, { institutionId: Number(institution) })
  if (!found.public || !found.initiated) throw new Refusal(403, { code: 'public_cycle_not_permited' })
  return found
}

const place = 'institutions/:institution/public/cycles/:cycle'

anyone.get(place, ({ world, params }) =>
  reply('cycles', findPublicCycle(world, params), { only: ['name', 'public'] }),
)

/** The teams that whoever joins can choose among. */
const teamsOf = (world: World, { id }: Row) =>
  groupsIn(world, { cycleId: id }, 'mentored').filter(({ isTeam }) => isTeam)

anyone.get(`${place}/team_groups`, ({ world, params }) =>
  reply('groups', teamsOf(world, findPublicCycle(world, params))),
)

anyone.post(`${place}/team_groups/:group/users`, ({ world, params, attributes }) => {
  const { id, institutionId } = findPublicCycle(world, params)
  const team = teamsOf(world, { id }).find((group) => group.id === Number(params.group))
  if (!team) throw new Refusal(404)
  const name = readName(attributes.name)
  const password = readPassword(attributes)
  const cpf = textOf(attributes.cpf)
  if (!isValidCpf(cpf)) throw new Refusal(422, { code: 'invalid', attribute: 'cpf' })
  if (world.users.where('cpf', cpf).length) throw new Refusal(422, { code: 'taken', attribute: 'cpf' })
  const email = readEmail(world, attributes.email)
  const profile = { password, cpf, confirmedAt: null }
  const user = addAccount(world, email, name, { [institutionId]: 'viewer' }, profile)
  joinTeam(world, team.id, user.id)
  const process = addProcess(world, id, user.id, { teamGroupId: team.id })
  return sessionReply(world, user, { meta: { growthProcess: { id: process.id, available: true } } })
})

/** The ways to join: those that work, and one of each kind that no longer does. */
export function joiningLinks(world: World, pageAddress: Services['pageAddress']) {
  const invite = (email: string) => invitationFor(world, world.users.where('email', email)[0])
  const cycle = (isPublic: boolean) =>
    pageAddress('horizonte', `/invite-cycle?t=${publicToken(world.cycles.where('public', isPublic)[0])}`)
  return {
    invitation: pageAddress('horizonte', invite('tatiana.prado@escola.example')),
    partnerInvitation: pageAddress('parceiro', invite('convidada@parceiro.example')),
    publicCycle: cycle(true),
    usedInvitation: pageAddress('horizonte', '/invite/usado'),
    closedCycle: cycle(false),
  }
}

seed((world) => {
  const invited = { password: null, confirmedAt: null } as const
  addAccount(world, 'convidada@parceiro.example', null, { [PARCEIRO]: 'viewer' }, invited)
})
