/*
 * Fills one institution with trial data when the seeds run: two mentors, four teachers, a cycle,
 * and three observations per teacher that stop at different steps. The table of teachers drives
 * it, and a teacher's place in that table decides both the mentor and the dates. Accounts come
 * first, then the cycle and its teams, because the processes need the ids of both. Each process is
 * then begun, advanced and given its lesson and comment as far as its entry says.
 */
import type { ProcessStatus } from '../../src/domain/processes'
import { seed } from '../kit'
import { addAccount } from './accounts'
import { addCycle } from './cycleSeeds'
import { addGroup, changeGroups, joinTeam } from './groups'
import { MORVISH } from './institutions'
import { before } from './learnerSeeds'
import { addProcess, advance, begin, stagesOf } from './processes'
import { addLesson } from './videos'

const DAY = 24 * 60 * 60 * 1000

/** How far the observations of each teacher are. */
interface Observation {
  /** Days from the beginning until the teacher was done, and from there until the mentor was. */
  days: number[]
  hasVideo?: boolean
  hasComments?: boolean
  status?: ProcessStatus
}

const done: Observation = { days: [6, 2], hasVideo: true, hasComments: true }
const teachers: Record<string, Observation[]> = {
  'Marina Coelho': [done, { ...done, days: [9, 1] }, { days: [4], hasVideo: true, hasComments: true }],
  'Fábio Serrano': [
    { ...done, days: [12, 3] },
    { days: [8], hasVideo: true },
    { days: [], hasVideo: true },
  ],
  'Rute Amorim': [{ days: [] }, { days: [], status: 'expired' }, { days: [], status: 'interrupted' }],
  'Nélio Caldas': [
    { days: [], hasVideo: true },
    { days: [], status: 'available' },
    { days: [], status: 'locked' },
  ],
}

/** Where the platform itself is tried: accounts with roles that nobody gets any more, and observations at every step. */
seed((world) => {
  const add = (name: string, role: 'professor' | 'mentor') => {
    // Accents are split from their letters and dropped, so "Fábio Serrano" becomes
    // "fabio.serrano". Only the first space turns into a dot, so names here need exactly two
    // words.
    const login = name.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().replace(' ', '.')
    return { login, ...addAccount(world, `${login}@escola.example`, name, { [MORVISH]: role }) }
  }
  const mentors = ['Ivone Prestes', 'Hugo Teles'].map((name) => add(name, 'mentor'))
  const people = Object.keys(teachers).map((name) => add(name, 'professor'))

  const cycle = addCycle(
    world,
    {
      name: 'Observação de teste',
      description: 'Para experimentar o que há de novo.',
      stages: ['Evidence'],
      initiated: true,
    },
    before(60 * DAY),
    MORVISH,
  )
  for (const [name, role, members] of [
    ['Professores', 'mentored', people],
    ['Mentores', 'mentor', mentors],
  ] as const) {
    const group = addGroup(world, MORVISH, name, null, { isTeam: true })
    for (const { id } of members) joinTeam(world, group.id, id)
    changeGroups(world, { cycleId: cycle.id }, role, [{ group, isIn: true }])
  }

  people.forEach(({ id: userId, name, login }, turn) => {
    teachers[name!].forEach(({ days, hasVideo, hasComments, status }, index) => {
      // Keeps every process younger than the cycle's 60 days: the first teacher's first is 50 days
      // old, the fourth teacher's third 50 - 30 - 3 = 17.
      const createdAt = before((50 - 15 * index - turn) * DAY)
      const mentorId = mentors[turn % 2].id
      const process = addProcess(world, cycle.id, userId, { mentorId, createdAt })
      const scheduledTo = status === 'locked' ? before(-10 * DAY) : null
      if (status !== 'available' && status !== 'locked') begin(world, process, createdAt)
      let time = Number(createdAt)
      // The days add up: [6, 2] advances the process 6 and then 8 days after its creation.
      for (const count of days) advance(world, process, new Date((time += count * DAY)))
      // Comes after beginning and advancing, so that the status given in the table is the one that
      // stays.
      if (status) world.growthProcesses.update(process, { status, scheduledTo })
      if (!hasVideo) return
      const [{ id: stageId }] = stagesOf(world, process)
      // The institution must be named, since `addLesson` otherwise puts lessons into `HORIZONTE`.
      const lesson = addLesson(world, login, ['Aula de teste', 'camera'], { institutionId: MORVISH })
      const video = world.evidenceVideos.add({ stageId, videoId: lesson.id })
      if (!hasComments) return
      world.evidenceComments.add({
        evidenceVideoId: video.id,
        authorId: mentorId,
        text: '<p>Dá para ouvir bem.</p>',
        commentedAt: 8000,
        kind: 'positive',
        criterionIds: [],
      })
    })
  })
})
