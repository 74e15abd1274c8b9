import type { StageType } from '../../src/domain/processes'
import { seed } from '../kit'
import { addProcess, advance, begin, currentStage, stagesOf } from './processes'

interface Described {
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

/** By their ids, from 1 on. What their stages hold stands with each type of stage. */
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
]

const DAY = 24 * 60 * 60 * 1000

seed((world) => {
  const userId = (login: string) => world.users.where('email', `${login}@escola.example`)[0].id
  const mentorId = userId('mentora')

  for (const { login, cycle, stage: type, isHandedOver, endsIn = 4, hasMentor = true } of all) {
    const [{ id: cycleId }] = world.cycles.where('name', cycle)
    const process = addProcess(world, cycleId, userId(login), { mentorId: hasMentor ? mentorId : null })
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
