import { isValidCpf } from '../../src/domain/validateSignUpFields'
import { anyone, Refusal, reply, seed, textOf, type Resource, type Row, type World } from '../kit'
import type { Services } from '../router'
import { addAccount } from './accounts'
import { joinTeam, ticksOf } from './groups'
import { HORIZONTE, PARCEIRO } from './institutions'
import { invite, readEmail, readName, readPassword, sessionReply } from './signIn'

interface Cycle extends Row {
  institutionId: number
  name: string
  /** Whoever has its link may join. */
  public: boolean
  /** The form that mentors observe with. */
  rubricId: number
  /** The questionnaire that its participants begin with. */
  levelingFormId?: number
}

/** Somebody on the way through a cycle. */
interface GrowthProcess extends Row {
  cycleId: number
  userId: number
}

export const cycles: Resource<Cycle> = { attributes: ['name', 'public'] }
export const growthProcesses: Resource<GrowthProcess> = { attributes: [] }

function findPublicCycle(world: World, { institution, cycle }: { institution: string; cycle: string }) {
  const found = world.cycles.get(cycle, { institutionId: Number(institution) })
  if (!found.public) throw new Refusal(403, { code: 'public_cycle_not_permited' })
  return found
}

const place = 'institutions/:institution/public/cycles/:cycle'

anyone.get(place, ({ world, params }) => reply('cycles', findPublicCycle(world, params)))

/** The teams that whoever joins can choose among. */
function teamsOf(world: World, { id }: Row) {
  const ticks = ticksOf(world, id, 'mentored')
  return world.groups.all.filter((group) => group.isTeam && ticks.get(group.id)?.on)
}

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
  const user = addAccount(world, email, name, { [institutionId]: 'viewer' }, { password, cpf })
  joinTeam(world, team.id, user.id)
  world.growthProcesses.add({ cycleId: id, userId: user.id })
  return sessionReply(world, user, { meta: { growthProcess: { id, available: true } } })
})

/** The address that administrators hand out. Only its middle part says anything, and nobody has signed it. */
function cyclePath({ institutionId, id }: Cycle): string {
  const part = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url')
  return `/invite-cycle?t=${part({ alg: 'none' })}.${part({ institution_id: institutionId, cycle_id: id })}.sample`
}

/** The ways to join: those that work, and one of each kind that no longer does. */
export function joiningLinks(world: World, pageAddress: Services['pageAddress']) {
  const cycle = (isPublic: boolean) =>
    pageAddress('horizonte', cyclePath(world.cycles.where('public', isPublic)[0]))
  return {
    invitation: pageAddress('horizonte', invite(world, 'tatiana.prado@escola.example')),
    partnerInvitation: pageAddress('parceiro', invite(world, 'convidada@parceiro.example')),
    publicCycle: cycle(true),
    usedInvitation: pageAddress('horizonte', '/invite/usado'),
    closedCycle: cycle(false),
  }
}

seed((world) => {
  const add = (name: string, isPublic: boolean, rubric: string, groups: string[] = []) => {
    const [{ id: rubricId }] = world.rubrics.where('name', rubric)
    const { id } = world.cycles.add({ institutionId: HORIZONTE, name, public: isPublic, rubricId })
    for (const name of groups) {
      const [{ id: groupId }] = world.groups.where('name', name)
      world.cyclesGroups.add({ cycleId: id, groupId, role: 'mentored', isIn: true })
    }
    return id
  }
  const cycleId = add('Alfabetização em rede', true, 'Gestão da aula', [
    'Turma da manhã',
    'Turma da tarde',
    'Turma da noite',
  ])
  for (const login of ['professor', 'aline.cardoso', 'adriana.lopes']) {
    const [{ id: userId }] = world.users.where('email', `${login}@escola.example`)
    world.growthProcesses.add({ cycleId, userId })
  }
  const [{ id: levelingFormId }] = world.levelingForms.where('name', 'Práticas de alfabetização')
  world.cycles.update({ id: cycleId }, { levelingFormId })
  add('Acolhida dos novos professores', false, 'Rotina da educação infantil', ['Turma única'])
  add('Observação em rede', false, 'Gestão da aula')

  const invited = { password: null, confirmedAt: null } as const
  addAccount(world, 'convidada@parceiro.example', null, { [PARCEIRO]: 'viewer' }, invited)
})
