import type { ProcessStatus, StageType } from '../../src/domain/processes'
import { seed } from '../kit'
import { addAccount } from './accounts'
import { addGroup, changeGroups, joinTeam } from './groups'
import { idOf } from './people'
import { addProcess, advance, begin, currentStage, stagesOf } from './processes'

interface Described {
  id?: number
  login: string
  cycle: string
  /** Where it stands; over, if nowhere. */
  stage?: StageType
  /** The participant's part of that stage is done. */
  isHandedOver?: boolean
  /** Of that stage, in days from now. */
  endsIn?: number
  hasMentor?: boolean
}

const LITERACY = 'Alfabetização em rede'
const LABORATORY = 'Laboratório de ciências'
const WRITING = 'Escrita criativa'

/** By their ids, from 1 on, unless they have one. What their stages hold stands with each type of stage. */
const all: Described[] = [
  { login: 'professor', cycle: LITERACY, stage: 'finalEvaluations' },
  { login: 'professor', cycle: LITERACY, stage: 'levelings', hasMentor: false },
  { login: 'professor', cycle: LITERACY, stage: 'evidences', endsIn: 10 },
  { login: 'professor', cycle: LABORATORY, stage: 'evidences', endsIn: 0 },
  { login: 'aline.cardoso', cycle: LABORATORY, stage: 'evidences', isHandedOver: true },
  { login: 'professor', cycle: 'Acolhida dos novos professores', stage: 'selfReflections', endsIn: 1 },
  { login: 'professor', cycle: LABORATORY },
  { login: 'adriana.lopes', cycle: 'Observação em rede', stage: 'feedbacks', endsIn: 3 },
  { login: 'professor', cycle: WRITING, stage: 'finalProjects', endsIn: 7 },
  { login: 'aline.cardoso', cycle: WRITING, stage: 'finalProjects', isHandedOver: true, endsIn: -3 },
  { id: 71, login: 'professor', cycle: WRITING, stage: 'courseStages', endsIn: 5 },
  { id: 72, login: 'aline.cardoso', cycle: WRITING, stage: 'courseStages', isHandedOver: true, endsIn: 1 },
  { id: 73, login: 'adriana.lopes', cycle: WRITING, stage: 'courseStages', isHandedOver: true, endsIn: 2 },
]

const DAY = 24 * 60 * 60 * 1000
const later = (days: number) => new Date(Date.now() + days * DAY)

seed((world) => {
  const mentorId = idOf(world, 'mentora')

  for (const { id, login, cycle, stage: type, isHandedOver, endsIn = 4, hasMentor = true } of all) {
    const [{ id: cycleId }] = world.cycles.where('name', cycle)
    const process = addProcess(world, cycleId, idOf(world, login), {
      ...(id && { id }),
      mentorId: hasMentor ? mentorId : null,
    })
    const stages = stagesOf(world, process)
    const index = type ? stages.findIndex((stage) => stage.type === type) : stages.length - 1
    const days = stages.slice(0, index + 1).reduce((sum, { duration }) => sum + duration, 0)
    const createdAt = new Date(Date.now() + ((type ? endsIn : -12) - days) * DAY + 60_000)
    world.growthProcesses.update(process, { createdAt })
    begin(world, process, createdAt)
    for (;;) {
      const stage = currentStage(world, process)
      if (!stage) break
      const isAt = stage.type === type
      if (isAt && !(isHandedOver && stage.collectingFinishedAt === null)) break
      // A day before its deadline; what goes on now was handed over the day before yesterday.
      const end = isAt ? Date.now() - 2 * DAY : stage.finishOn!.getTime() - DAY
      advance(world, process, new Date(end))
    }
  }

  const [finished] = world.cycles.where('name', 'Inclusão na prática')
  const people = ['Turma da manhã', 'Turma da tarde', 'Turma da noite'].flatMap((name) =>
    world.teamMembers.where('groupId', world.groups.where('name', name)[0].id),
  )
  people.forEach(({ userId }, index) => {
    const process = addProcess(world, finished.id, userId, { id: 101 + index, mentorId })
    begin(world, process, new Date(Date.now() - 40 * DAY))
    advance(world, process, new Date(Date.now() - (34 - index) * DAY))
  })
})

/** More teachers than a page of a list holds, in one cycle. Some have begun more than once. */
seed((world) => {
  const [cycle] = world.cycles.where('name', 'Observação em rede')
  const [mentora, camila] = ['mentora', 'camila.rezende'].map((login) => idOf(world, login))
  const team = (name: string) => addGroup(world, cycle.institutionId, name, null, { isTeam: true })
  const [teachers, mentors] = [team('Rede municipal'), team('Mentoria da rede')]
  joinTeam(world, mentors.id, camila)
  changeGroups(world, { cycleId: cycle.id }, 'mentored', [{ group: teachers, isIn: true }])
  changeGroups(world, { cycleId: cycle.id }, 'mentor', [{ group: mentors, isIn: true }])

  const firstNames = 'Telma Teodoro Tereza Tobias Ulisses Valdete Vera Wilma Zenaide'.split(' ')
  const lastNames = 'Abrantes Brito Cunha Dornelles Evaristo'.split(' ')
  const people = firstNames.flatMap((first) =>
    lastNames.map((last) => {
      const email = `${first}.${last}@escola.example`.toLowerCase()
      const user = addAccount(world, email, `${first} ${last}`, { [cycle.institutionId]: 'viewer' })
      joinTeam(world, teachers.id, user.id)
      return user.id
    }),
  )
  const others: ProcessStatus[] = ['available', 'finished', 'locked', 'interrupted', 'expired']

  for (let index = 0; index < 60; index++) {
    // Those whom nobody has taken lie between the others.
    const isFree = index % 2 === 1 && index < 50
    const place = isFree ? (index - 1) / 2 : index < 50 ? index / 2 : index - 25
    const mentorId = isFree ? null : place < 25 ? mentora : camila
    const isOpen = isFree ? place % 3 > 0 : place % 2 === 0 && place !== 24
    const status = isOpen ? 'initiated' : isFree ? 'available' : others[(place >> 1) % others.length]
    const userId = people[isFree ? place : 25 + (place % 20)]
    const createdAt = new Date(Date.now() - (index + 2) * DAY)
    const process = addProcess(world, cycle.id, userId, { id: 11 + index, mentorId, createdAt })
    if (status !== 'available' && status !== 'locked') begin(world, process, createdAt)
    if (status === 'finished') advance(world, process, new Date(createdAt.getTime() + DAY))
    else if (status !== 'initiated') world.growthProcesses.update(process, { status })
    if (status === 'locked') world.growthProcesses.update(process, { scheduledTo: later(8) })
  }
})

/** One for each state that a card can show. */
seed((world) => {
  const [cycle] = world.cycles.where('name', 'Alfabetização em rede')
  const userId = idOf(world, 'professor')
  const mentorId = idOf(world, 'mentora')
  const states: [ProcessStatus, days: number][] = [
    ['finished', -200],
    ['expired', -150],
    ['interrupted', -90],
    ['available', -1],
    ['locked', 30],
  ]
  states.forEach(([status, days], index) => {
    const scheduledTo = later(days)
    const createdAt = later(Math.min(days, -1))
    const process = addProcess(world, cycle.id, userId, { id: 91 + index, mentorId, scheduledTo, createdAt })
    if (days < -1) begin(world, process, createdAt)
    while (status === 'finished' && currentStage(world, process)) advance(world, process, later(days + 40))
    world.growthProcesses.update(process, { status })
  })
})

/** Two people who are two things at once: one takes part in a cycle that she mentors, the other in one that she doesn't manage. */
seed((world) => {
  const cycleId = (name: string) => world.cycles.where('name', name)[0].id
  addProcess(world, cycleId('Observação em rede'), idOf(world, 'camila.rezende'), { id: 121 })

  const manager = idOf(world, 'gestora')
  joinTeam(world, world.groups.where('name', 'Turma única')[0].id, manager)
  const fields = { id: 122, mentorId: idOf(world, 'mentora') }
  begin(world, addProcess(world, cycleId('Acolhida dos novos professores'), manager, fields), later(-2))
})
