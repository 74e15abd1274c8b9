import { stageReports } from '../../src/domain/stageReports'
import { turnOf, type StageType } from '../../src/domain/processes'
import { average, countEach, groupBy } from '../figures'
import { leaders, Refusal, reply, type Resource, type World } from '../kit'
import { resultIn } from './courseGrading'
import { viewOf } from './courseLearning'
import { countedCards } from './courses'
import { coursesOf } from './courseStages'
import { groupsIn } from './groups'
import { users, whoWas, type User } from './people'
import { isFreeFor, standing } from './processes'
import { scoreOf } from './ratedReports'
import { processesIn, searchPeople } from './reports'
import {
  findReported,
  isDoable,
  isMentors,
  personOf,
  rowsOf,
  short,
  stageRows,
  startOfStage,
  type CycleCall,
  type ReadRow,
  type StageRow,
} from './stageRows'
import { gradeOf } from './workReports'

// Those who accompany the people of a cycle: mentors in some of its stages, managers in its final project

/** One of them, with how many stages wait for whom. */
interface Guide extends User {
  waitingMentoredCount: number
  waitingCount: number
  finishedCount: number
}

export const reportedGuides: Resource<Guide> = {
  type: 'users',
  attributes: ['thumbUrl'],
  computed: { name: users.computed!.name },
  hidden: {
    email: ({ email }) => email,
    waitingMentoredCount: ({ waitingMentoredCount }) => waitingMentoredCount,
    waitingMentorCount: ({ waitingCount }) => waitingCount,
    waitingManagerCount: ({ waitingCount }) => waitingCount,
    finishedCount: ({ finishedCount }) => finishedCount,
  },
}

/** Whom a stage waits for. */
function sideOf({ stage }: StageRow) {
  if (stage.step === 'finished') return 'finished'
  const turn = turnOf(standing(stage))
  return turn === 'mentor' || turn === 'manager' ? 'guide' : 'mentored'
}

function count(rows: readonly StageRow[]) {
  const { finished = 0, guide = 0, mentored = 0 } = countEach(rows.map(sideOf))
  return { finishedCount: finished, waitingCount: guide, waitingMentoredCount: mentored }
}

const cardsOf: ReadRow<{ id: number }[]> = ({ stage }, context) =>
  coursesOf(stage, context).flatMap((course) => countedCards(context.world, course))

/** Whether somebody has done something of a stage that is open. */
const hasBegun: Partial<Record<StageType, ReadRow<boolean>>> = {
  courseStages: (row, context) =>
    cardsOf(row, context).some((card) => viewOf(context.world, card, row.process.userId)),
  evidences: ({ stage: { id } }, { world }) =>
    world.evidenceVideos.where('stageId', id).length > 0 ||
    world.evidenceAttachments.where('stageId', id).length > 0,
  finalProjects: ({ stage: { id } }, { world }) =>
    world.projectAnswers.where('stageId', id).length > 0 ||
    world.projectAttachments.where('stageId', id).length > 0,
}

const statusOf: ReadRow<string> = (row, context) => {
  const { type, step } = row.stage
  const side = sideOf(row)
  if (side === 'finished') return 'FINALIZADO'
  if (side === 'guide') return type === 'finalProjects' ? 'AGUARDANDO GESTOR' : 'AGUARDANDO MENTOR'
  if (step === 'locked') return 'NÃO INICIADO'
  return hasBegun[type]?.(row, context) ? 'INICIADO' : 'AGUARDANDO MENTORADO'
}

/** Of feedbacks from 0 to 1, of all else in percent. */
const resultOf: ReadRow<number | null> = (row, context) => {
  const { world } = context
  const { type, step } = row.stage
  // Whoever has taken the same courses before has grades in them.
  if (step === 'locked') return null
  if (type === 'feedbacks') return scoreOf(world, row)
  if (type === 'finalProjects') return gradeOf(world, row)?.value ?? null
  if (type !== 'courseStages') return null
  return short(
    average(
      cardsOf(row, context).flatMap((card) => {
        const view = viewOf(world, card, row.process.userId)
        return (view && resultIn(world, view)) ?? []
      }),
    ),
  )
}

Object.assign(stageRows.hidden, {
  initiatedAt: (row, { world }) => startOfStage(world, row),
  finishedAt: ({ stage }) => stage.finishedAt,
  status: statusOf,
  scoreAvg: resultOf,
} satisfies typeof stageRows.hidden)

/** Whoever has the role, and whoever has had it in a process. Each has a row, even if nobody is theirs yet. */
export function listGuides(
  world: World,
  cycleId: number,
  role: 'mentor' | 'manager',
  former: readonly number[],
) {
  const teams = groupsIn(world, { cycleId }, role)
  const people = teams.flatMap(({ id }) => world.teamMembers.where('groupId', id)).map(({ userId }) => userId)
  return [...new Set([...people, ...former])].map((id) => whoWas(world, id))
}

/** The stages of a cycle, and whose they are. */
function readGuides(call: CycleCall, type: StageType, role: 'mentor' | 'manager') {
  const { world } = call
  const { id } = findReported(call)
  const all = rowsOf(world, processesIn(world, { id }), type).filter(isDoable)
  // Every manager can grade what has no grade yet, every mentor take on what waits for one.
  const isOpen = (row: StageRow) =>
    role === 'manager' ? row.stage.step !== 'finished' : row.process.mentorId === null && isMentors(row)
  const open = all.filter(isOpen)
  const own = groupBy(
    all.filter((row) => !isOpen(row)),
    (row) => (role === 'mentor' ? row.process.mentorId : gradeOf(world, row)?.managerId) ?? null,
  )
  const former = [...own.keys()].flatMap((userId) => userId ?? [])
  return {
    rows: role === 'mentor' ? all.filter(isMentors) : all,
    guides: listGuides(world, id, role, former),
    ofGuide: (userId: number) => [
      ...open.filter(({ process }) => role === 'manager' || isFreeFor(world, process, { id: userId })),
      ...(own.get(userId) ?? []),
    ],
  }
}

const mentored = stageReports.flatMap(({ type, mentors }) =>
  mentors ? [{ type, role: 'mentor' as const, path: `${mentors}/mentors` }] : [],
)

for (const { type, role, path } of [
  ...mentored,
  { type: 'finalProjects' as const, role: 'manager' as const, path: 'final_projects/managers' },
]) {
  const base = `reports/cycles/:cycle/growth_processes/${path}` as 'reports/cycles/:cycle/growth_processes'

  leaders.get(`${base}/stats`, (call) => {
    const { rows, guides } = readGuides(call, type, role)
    const { finishedCount, waitingCount, waitingMentoredCount } = count(rows)
    if (role === 'manager')
      return {
        meta: {
          total_managers: guides.length,
          total_processes: rows.length,
          waiting_mentored: waitingMentoredCount,
          waiting_manager: waitingCount,
          finished: finishedCount,
        },
      }
    return {
      meta: {
        mentors_count: guides.length,
        growth_processes_count: rows.length,
        finished_mentoring_count: finishedCount,
        in_progress: rows.filter((row) => sideOf(row) === 'mentored' && row.stage.step !== 'locked').length,
        waiting_mentor_count: waitingCount,
      },
    }
  })

  leaders.get(`${base}/users`, (call) => {
    const { guides, ofGuide } = readGuides(call, type, role)
    searchPeople(call.query)
    return reply(
      'reportedGuides',
      guides.map((user) => ({ ...user, ...count(ofGuide(user.id)) })),
      {
        rowMeta: ({ waitingMentoredCount, waitingCount, finishedCount }) => ({
          waitingMentoredCount,
          [role === 'mentor' ? 'waitingMentorCount' : 'waitingManagerCount']: waitingCount,
          finishedCount,
        }),
      },
    )
  })

  leaders.get(`${base}/users/:guide/details`, (call) => {
    const { world, params, query } = call
    const { guides, ofGuide } = readGuides(call, type, role)
    const guide = guides.find(({ id }) => id === Number(params.guide))
    if (!guide) throw new Refusal(404)
    const rows = ofGuide(guide.id)
    searchPeople(query, 'user.')
    // The app has one word for whatever participants are at.
    const steps = query.get('filter[step][in]')
    if (steps && role === 'manager') query.set('filter[step][in]', steps.replace('collecting', 'answering'))
    const { finishedCount, waitingCount, waitingMentoredCount } = count(rows)
    return reply('stageRows', rows, {
      attributes: (row) => ({ initiatedAt: startOfStage(world, row), finishedAt: row.stage.finishedAt }),
      rowMeta: (row, context) => {
        const { name, thumbUrl } = personOf(row, context)
        return {
          userName: name,
          userThumbUrl: thumbUrl,
          status: statusOf(row, context),
          score: resultOf(row, context),
          growthProcessId: row.id,
        }
      },
      meta: {
        [`${role}Name`]: users.computed!.name(guide, call),
        [`${role}Stats`]: {
          total_count: rows.length,
          _waiting_mentored_count: waitingMentoredCount,
          _waiting_manager_count: waitingCount,
          _finished_count: finishedCount,
        },
      },
    })
  })
}
