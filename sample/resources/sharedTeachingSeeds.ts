import type { ProcessStatus } from '../../src/domain/processes'
import { NOT_APPLICABLE } from '../../src/domain/scales'
import { seed, type World } from '../kit'
import { addCycle } from './cycleSeeds'
import { addGroup, joinTeam } from './groups'
import { HORIZONTE } from './institutions'
import { before } from './learnerSeeds'
import { idOf } from './people'
import { addProcess, advance, begin, stagesOf, type GrowthProcess } from './processes'
import { ratesOf } from './ratedStages'
import { addForm } from './rubricSeeds'
import { form, lessons, notes, thoughts } from './sharedTeaching'
import { addLesson } from './videos'

// The cycle that reports tell most about: people at every step, and half a year of results.

const DAY = 24 * 60 * 60 * 1000

const units =
  'Água Fria,Boa Viagem,Boa Vista,Casa Amarela,Caxangá,Cordeiro,Derby,Dois Irmãos,Encruzilhada,Espinheiro,Graças,Ibura'.split(
    ',',
  )

/** The first has most of the people, the last those who have finished nothing. */
const mentors =
  'simone.teixeira eduardo.nakamura emerson.duarte gustavo.macedo igor.schneider joao.assuncao jose.neto maria.nascimento nilson.arruda paulo.xavier wagner.dantas yasmin.haddad'.split(
    ' ',
  )

const mentorOf = (person: number) => (person < 14 ? 0 : person > 42 ? 11 : 1 + (person % 10))

/** How long each turn takes, in days: ten from the first stage to the grade of the final project. */
const turns = [2, 14, 3, 10, 4, 2, 3, 2, 10, 4]
/** Some are twice as fast as others. */
const daysOf = ({ person }: Way, count: number) =>
  turns.slice(0, count).reduce((sum, days) => sum + days, 0) * (0.5 + ((person * 7) % 10) / 18)

/** One of the 45 people goes through the cycle, or as far as they have come. */
interface Way {
  person: number
  /** How many turns are over. */
  done: number
  /** When the last one was, in days. */
  age: number
  status?: ProcessStatus
}

const range = (start: number, end: number) => Array.from({ length: end - start }, (_, index) => start + index)

function planWays(): Way[] {
  // Somebody ends every five days. Thirteen people have begun again, two of them once more.
  const finished = [...range(0, 30), ...range(0, 6)].map((person, index) => ({
    person,
    done: turns.length,
    age: 178 - index * 5,
  }))
  const stopped: Way[] = [
    { person: 30, done: 3, age: 130, status: 'expired' },
    { person: 31, done: 5, age: 100, status: 'expired' },
    { person: 32, done: 6, age: 95, status: 'expired' },
    { person: 33, done: 1, age: 90, status: 'interrupted' },
  ]
  const running = [9, 8, 7, 6, 5, 4, 3, 3, 1, 0, 2].map((done, index) => ({
    person: 34 + index,
    done,
    age: 1 + (index % 3),
  }))
  const again = range(6, 13).map((person, index) => ({ person, done: 3 + index, age: 2 }))
  const next: Way[] = [
    { person: 0, done: 0, age: 1, status: 'available' },
    { person: 1, done: 0, age: 1, status: 'locked' },
  ]
  return [...finished, ...stopped, ...running, ...again, ...next]
}

function addWay(world: World, cycleId: number, userId: number, way: Way, id: number) {
  const { person, done, age, status } = way
  const start = before((age + daysOf(way, done)) * DAY)
  const fields = { id, mentorId: idOf(world, mentors[mentorOf(person)]), createdAt: start }
  const process = addProcess(world, cycleId, userId, fields)
  if (status === 'available' || status === 'locked') {
    const scheduledTo = status === 'locked' ? before(-12 * DAY) : null
    return world.growthProcesses.update(process, { status, scheduledTo })
  }
  begin(world, process, start)
  for (const turn of range(1, done + 1))
    advance(world, process, new Date(Number(start) + daysOf(way, turn) * DAY))
  return status ? world.growthProcesses.update(process, { status }) : process
}

/** What each criterion, and each person, is above or below the middle of the scale. */
const ease = [1.2, 0.8, 0.3, 0.2, -0.2, -0.5, -1, -1.3]
const talents = [0.4, -0.6, 1, -1.2, 0.1, 1.7, -3.6, 0.6, -0.2, 1.2, -0.9, 0.8, -1.6]

/** People get better with the months, and see themselves in a better light or a worse one. */
function rate(world: World, process: Readonly<GrowthProcess>, { person, age }: Way) {
  for (const stage of stagesOf(world, process)) {
    if (stage.step !== 'finished' || !['selfReflections', 'feedbacks'].includes(stage.type)) continue
    const own = stage.type === 'selfReflections' ? (person % 3) * 0.6 - 0.4 : 0
    ratesOf(world, stage).forEach((rate, index) => {
      const level = 2.6 + ease[index] + talents[person % talents.length] + own + (178 - age) / 150
      const isLeftOut = (person + index) % 23 === 7
      const value = isLeftOut ? NOT_APPLICABLE : Math.min(5, Math.max(1, Math.round(level)))
      world.rates.update(rate, { value })
    })
  }
}

/** The lesson of an observation, and what has been noted on it: by most participants, and by the mentor. */
function observe(world: World, process: Readonly<GrowthProcess>, way: Way) {
  const { person, done, age } = way
  // Some have yet to record theirs.
  if (done < 3 || (done === 3 && person % 2)) return
  const stage = stagesOf(world, process).find(({ type }) => type === 'evidences')!
  const [login] = world.users.get(process.userId).email!.split('@')
  const [title, subject, description] = lessons[process.id % lessons.length]
  const days = age + daysOf(way, done) - daysOf(way, 3)
  const video = addLesson(world, login, [title, subject, description, days])
  const { id: evidenceVideoId } = world.evidenceVideos.add({ stageId: stage.id, videoId: video.id })
  if (person % 3)
    world.evidenceComments.add({
      evidenceVideoId,
      authorId: process.userId,
      text: `<p>${thoughts[process.id % thoughts.length]}</p>`,
      commentedAt: (6 + (process.id % 9)) * 1000,
      kind: 'neutral',
      criterionIds: [],
    })
  if (done < 5) return
  for (const [kind, texts] of Object.entries(notes) as [keyof typeof notes, (typeof notes)['neutral']][]) {
    const count = {
      positive: 1 + (person % 3),
      observation: 1 + (done % 2),
      negative: person % 2,
      neutral: 1,
    }
    for (const index of range(0, count[kind])) {
      const [text, criterion] = texts[(process.id + index) % texts.length]
      world.evidenceComments.add({
        evidenceVideoId,
        authorId: process.mentorId!,
        text: `<p>${text}</p>`,
        commentedAt: (4 + 11 * index + (text.length % 10)) * 1000,
        kind,
        criterionIds: criterion ? [world.criteria.where('name', criterion)[0].id] : [],
      })
    }
  }
}

seed((world) => {
  const begun = before(243 * DAY)
  const add = (name: string, parentId: number | null) =>
    addGroup(world, HORIZONTE, name, parentId, { isTeam: true, createdAt: begun, updatedAt: begun }).id
  const teams = units.flatMap((unit, index) => {
    const { id } = world.groups.where('name', `Unidade ${unit}`)[0]
    const names = index
      ? [`Equipe ${unit}`]
      : ['manhã', 'tarde', 'noite'].map((time) => `Equipe ${unit}, ${time}`)
    return names.map((name) => add(name, id))
  })
  const people = world.teamMembers
    .where('groupId', world.groups.where('name', 'Rede municipal')[0].id)
    .slice(0, 45)
    .map(({ userId }) => userId)
  people.forEach((userId, index) => joinTeam(world, teams[index % teams.length], userId))
  const mentorTeam = add('Mentoria compartilhada', null)
  for (const login of mentors) joinTeam(world, mentorTeam, idOf(world, login))

  addForm(world, form, begun)
  const project = { question: 'A aula dos dois', description: '<p>O plano, e o que mudou depois dela.</p>' }
  const cycle = addCycle(
    world,
    {
      name: 'Docência compartilhada',
      description: 'Dois professores planejam, dão e avaliam a mesma aula, com apoio de recursos digitais.',
      stages: [
        'Leveling',
        'CourseStage',
        'Evidence',
        'SelfReflection',
        'Feedback',
        'FinalEvaluation',
        'FinalProject',
      ],
      configurations: { FinalProject: { filesAnexed: project, texts: project } },
      initiated: true,
      rubric: form.name!,
      leveling: 'Práticas de alfabetização',
      groups: {
        mentored: units.map((unit) => `Unidade ${unit}`),
        mentor: ['Mentoria compartilhada'],
        manager: ['Coordenação', 'Conselho escolar'],
      },
    },
    begun,
  )

  planWays().forEach((way, index) => {
    const process = addWay(world, cycle.id, people[way.person], way, 201 + index)
    rate(world, process, way)
    observe(world, process, way)
  })
})
