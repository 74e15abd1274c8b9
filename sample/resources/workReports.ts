/*
 * Reports to leaders what a cycle's people have handed in, as rows per person and as figures for
 * the whole cycle. Rows come from `readRows` or `rowsOfPerson`, and the small helpers at the top
 * work out media, comments, time and grades from a row's stage. The same helpers feed the columns
 * added to `stageRows`, the extra figures of each row and the totals, so a change to one of them
 * shows in all three. Lessons and final projects share their list routes through one loop.
 */
import { average, countEach, dayOf, groupBy } from '../figures'
import { leaders, reply, type World } from '../kit'
import { rateOf } from './finalProjects'
import { whoWas } from './people'
import { searchPeople } from './reports'
import {
  countStates,
  findReported,
  readRows,
  rowsOfPerson,
  sentAt,
  short,
  stageRows,
  timeOf,
  type CycleCall,
  type StageRow,
} from './stageRows'

// What the people of a cycle hand in: their lessons, and a project at its end

const monthOf = (date: Date) => dayOf(date).slice(0, 7)

const videosOf = (world: World, { stage }: StageRow) => world.evidenceVideos.where('stageId', stage.id)

/** Private ones are their author's alone. */
const commentsOn = (world: World, video: { id: number }) =>
  world.evidenceComments.where('evidenceVideoId', video.id).filter(({ kind }) => kind !== 'private')

/**
 * Goes through `commentsOn`, so private comments are never part of a count.
 */
const countComments = (world: World, row: StageRow) =>
  videosOf(world, row).reduce((sum, video) => sum + commentsOn(world, video).length, 0)

/** The grade, once its manager is done. */
export const gradeOf = (world: World, { stage }: StageRow) =>
  stage.step === 'finished' ? rateOf(world, stage) : undefined

/**
 * Null while the stage is unfinished, and also when it is finished but has no grade or no manager.
 */
const managerOf = (world: World, row: StageRow) => {
  const managerId = gradeOf(world, row)?.managerId
  return managerId ? whoWas(world, managerId).name : null
}

// Extends the shared object when this module is loaded, so these columns exist only once it has
// been imported.
Object.assign(stageRows.hidden, {
  totalMedia: (row, { world }) => videosOf(world, row).length,
  totalComments: (row, { world }) => countComments(world, row),
  spentTime: (row, { world }) => timeOf(world, row),
  collectingFinishedAt: sentAt,
  managerName: (row, { world }) => managerOf(world, row),
  rateValue: (row, { world }) => gradeOf(world, row)?.value,
} satisfies typeof stageRows.hidden)

const cyclePath = 'reports/cycles/:cycle'

// Each entry holds the stage type to read, the last part of the path, the steps in the order of
// the totals, and the figures added to a row.
for (const [type, name, steps, figures] of [
  [
    'evidences',
    'evidences',
    ['locked', 'collecting', 'mentoring', 'finished'],
    (row: StageRow, world: World) => ({
      totalMedia: videosOf(world, row).length,
      totalComments: countComments(world, row),
      spentTime: timeOf(world, row),
    }),
  ],
  [
    'finalProjects',
    'final_projects',
    ['locked', 'answering', 'evaluating', 'finished'],
    (row: StageRow, world: World) => ({
      managerName: managerOf(world, row),
      rateValue: gradeOf(world, row)?.value ?? null,
    }),
  ],
] as const) {
  const replyRows = (call: CycleCall, rows: readonly StageRow[], meta?: object) =>
    reply('stageRows', rows, {
      include: ['user', 'growth_process'],
      attributes: (row) => ({ step: row.stage.step, collectingFinishedAt: sentAt(row) }),
      rowMeta: (row) => figures(row, call.world),
      meta: { ...meta },
    })

  leaders.get(`${cyclePath}/${name}`, (call) => {
    const { query } = call
    const rows = readRows(call, type)
    searchPeople(query, 'user.')
    // In the order of the words that the table has for the steps.
    query.set('sort', (query.get('sort') ?? '').replace(/_step$/, '_stage_status'))
    // Only steps that occur are counted, hence the 0 for the rest: one locked and two finished
    // lessons give locked 1, collecting 0, mentoring 0, finished 2.
    const counts = countEach(rows.map(({ stage }) => stage.step))
    return replyRows(call, rows, {
      totals: Object.fromEntries(steps.map((step) => [step, counts[step] ?? 0])),
    })
  })

  /** Without the process of the path, which is the open row. */
  leaders.get(`${cyclePath}/recurrencies/growth_processes/:process/${name}`, (call) => {
    const { world, params, query } = call
    // The process must belong to the cycle in the path; it then tells whose rows to read.
    const { id, userId } = world.growthProcesses.get(params.process, { cycleId: findReported(call).id })
    const isWithout = query.get('filter[growth_process.current][ne]') === 'true'
    // The condition is met below by comparing ids, so it is taken out of the query before the rows
    // are passed on.
    query.delete('filter[growth_process.current][ne]')
    const rows = rowsOfPerson(call, type, userId)
    return replyRows(call, isWithout ? rows.filter((row) => row.id !== id) : rows)
  })
}

leaders.get(`${cyclePath}/growth_processes/evidences/stats`, (call) => {
  const { world } = call
  const rows = readRows(call, 'evidences')
  const sum = (count: (row: StageRow) => number) => rows.reduce((total, row) => total + count(row), 0)
  // Rows without a time are left out of the average instead of counting as 0: times of 4, none and
  // 8 give 6. With no times at all the answer is 0.
  return {
    meta: {
      total: rows.length,
      total_finished: countStates(rows).finished,
      total_media: sum((row) => videosOf(world, row).length),
      total_comments: sum((row) => countComments(world, row)),
      time_average: average(rows.flatMap((row) => timeOf(world, row) ?? [])) ?? 0,
    },
  }
})

/** The lessons by the month in which they were sent, and how many of them somebody has commented on. */
leaders.get(`${cyclePath}/growth_processes/evidences/comments`, (call) => {
  const { world } = call
  // One entry per video, not per row. Its month is that of the sending, or of the video's own
  // creation while nothing has been sent. The process is spread in for its `userId` and
  // `mentorId`, which the totals below need.
  const lessons = readRows(call, 'evidences').flatMap((row) =>
    videosOf(world, row).map((video) => ({
      month: monthOf(sentAt(row) ?? world.videos.get(video.videoId).createdAt),
      isCommentedBy: (userId: number | null) =>
        commentsOn(world, video).some(({ authorId }) => authorId === userId),
      ...row.process,
    })),
  )
  // A lesson counts once per side however many comments it has, and in both totals when teacher
  // and mentor have each written one.
  return {
    meta: [...groupBy(lessons, ({ month }) => month)].map(([date, some]) => ({
      date,
      total_media: some.length,
      total_mentored_comments: some.filter(({ userId, isCommentedBy }) => isCommentedBy(userId)).length,
      total_mentor_comments: some.filter(({ mentorId, isCommentedBy }) => isCommentedBy(mentorId)).length,
    })),
  }
})

/**
 * Finished stages without a grade are dropped. A grade exists only at the step "finished", and the
 * month relies on such a stage having its `finishedAt`.
 */
const gradedIn = (world: World, rows: readonly StageRow[]) =>
  rows.flatMap((row) => {
    const grade = gradeOf(world, row)
    return grade ? { value: grade.value, month: monthOf(row.stage.finishedAt!) } : []
  })

leaders.get(`${cyclePath}/growth_processes/final_projects/stats`, (call) => {
  const rows = readRows(call, 'finalProjects')
  const { total, notStarted, finished } = countStates(rows)
  const grades = gradedIn(call.world, rows)
  // Answered and finished differ: the first comes from `countStates`, the second counts stages
  // whose own step is "finished". Of 10 rows with 3 not started, 7 are initiated. Without grades
  // the percent is 0.
  return {
    meta: {
      total,
      total_initiated: total - notStarted,
      total_answered: finished,
      total_evaluated: grades.length,
      total_finished: rows.filter(({ stage }) => stage.step === 'finished').length,
      percent: short(average(grades.map(({ value }) => value))) ?? 0,
    },
  }
})

leaders.get(`${cyclePath}/growth_processes/final_projects/percents`, (call) => {
  const grades = gradedIn(call.world, readRows(call, 'finalProjects'))
  // Grouped from the grades themselves, so a month without any has no entry.
  return {
    meta: [...groupBy(grades, ({ month }) => month)].map(([date, some]) => ({
      date,
      percent: short(average(some.map(({ value }) => value))),
    })),
  }
})
