/*
 * Answers requests for figures, worked out from the stored rows each time. Leaders get what their
 * ended processes have reached: endedOnes selects the processes, then describeStages sums up a
 * stage type, or the criteria route gathers rates and notes per criterion. Overseers get counts
 * across institutions, chosen by readInstitutions, with users ranked by their highest role and the
 * observation stages timed. Most helpers return an empty list for what doesn't count and leave it
 * to flatMap to drop it.
 */
import { NOT_APPLICABLE } from '../../src/domain/scales'
import type { MemberCall } from '../access'
import { average, countEach, dayOf, groupBy, startOf } from '../figures'
import { leaders, overseers, reply, type Row, type World } from '../kit'
import { splitList } from '../resource'
import { isBlocked, isPending } from '../standing'
import { listedCycles } from './cycles'
import { readGroups } from './groups'
import type { RoleName } from './people'
import { stagesOf, type GrowthProcess } from './processes'
import { figuresOf } from './ratedStages'
import { criteriaOf, criterionNumber } from './rubrics'

type Process = Readonly<GrowthProcess>

// What an institution has reached in its finished processes

/** Those that have come to their end, in time or not, in the cycles that are on offer beside these figures. */
function endedOnes(call: MemberCall): Process[] {
  // The filters are removed from the query as they are read, so a second call for the same request
  // would no longer see them. Callers therefore keep the result and share it.
  const { world, query } = call
  const { hasTeam } = readGroups(call, 'filter[team_group_id][in]', 'excluded_ids')
  const take = (name: string) => {
    const value = query.get(name)
    query.delete(name)
    return value
  }
  // An absent filter becomes Number(null), which is 0, and the conditions below take 0 as "don't
  // filter".
  const [cycleId, userId, mentorId] = ['cycle_id', 'mentored_id', 'mentor_id'].map((name) =>
    Number(take(`filter[${name}][eq]`)),
  )
  const day = take('filter[finished_at][gt]')
  const start = day ? startOf(day) : null
  const all = listedCycles(call).flatMap(({ id }) => world.growthProcesses.where('cycleId', id))
  return all.filter((process) => {
    // An expired process may have no finishedAt; its planned end then stands in. Without either
    // date it drops out, but just when a day is asked for.
    const end = process.finishedAt ?? process.finishOn
    return (
      (isFinished(process) || process.status === 'expired') &&
      (!cycleId || process.cycleId === cycleId) &&
      (!userId || process.userId === userId) &&
      (!mentorId || process.mentorId === mentorId) &&
      (!start || (end !== null && end >= start)) &&
      hasTeam(process.teamGroupId)
    )
  })
}

/**
 * Tells finished from expired within the ended ones: whatever lacks this date has merely run out.
 */
const isFinished = ({ finishedAt }: Process) => finishedAt !== null

/**
 * Doubles as the list of what is counted: a note of another kind is dropped in notesOf.
 */
const noteKinds = ['positive', 'observation', 'negative'] as const
type NoteKind = (typeof noteKinds)[number]

/** What was noted on the lessons of a process, but for what is neutral or private. */
const notesOf = (world: World, process: Process) =>
  stagesOf(world, process)
    .filter(({ type }) => type === 'evidences')
    .flatMap(({ id }) => world.evidenceVideos.where('stageId', id))
    .flatMap(({ id }) => world.evidenceComments.where('evidenceVideoId', id))
    .flatMap(({ kind, criterionIds }) =>
      noteKinds.includes(kind as NoteKind) ? { kind: kind as NoteKind, criterionIds } : [],
    )

/**
 * Needs a finished process, since the date is asserted to be there. Keeps year and month and sets
 * the day to 01, so that all of a month share one key.
 */
const monthOf = ({ finishedAt }: Process) => `${dayOf(finishedAt!).slice(0, 7)}-01`

/** A fifth of the scale each. */
const bandOf = (rate: number) => Math.max(1, Math.ceil(Number((rate * 5).toFixed(6)))) - 1

function describeStages(world: World, ended: readonly Process[], type: 'feedbacks' | 'selfReflections') {
  const rows = ended.flatMap((process) => {
    // Processes without such a stage leave the figures altogether, the share of expired ones
    // included.
    const stage = stagesOf(world, process).find((one) => one.type === type)
    return stage ? { process, rate: figuresOf(world, stage).ratesByLevel } : []
  })
  const finished = rows.filter(({ process }) => isFinished(process))
  // A rate of 0 is left out, so that it doesn't pull the averages down. Such a process still
  // counts in the total.
  const rated = finished.filter(({ rate }) => rate > 0)
  const bands = [0, 0, 0, 0, 0]
  // A band's upper edge belongs to it: 0.2 gives 1 and so index 0, while 0.5 gives 2.5, rounded up
  // to 3, and so index 2. The rounding to six places keeps tiny floating-point errors from lifting
  // an edge into the next band.
  for (const { rate } of rated) bands[bandOf(rate)]++

  const byMonth = groupBy(rated, ({ process }) => monthOf(process))
  // Months without a rated process don't appear. Each month occurs once, so sorting the pairs puts
  // them in order of time.
  const rates = [...byMonth].map(([month, some]) => [month, average(some.map(({ rate }) => rate))] as const)
  // Counts notes of all finished processes, rated or not. Month and kind are joined into one key
  // for countEach; neither contains a space, so the key can be split again.
  const notes = finished.flatMap(({ process }) =>
    notesOf(world, process).map(({ kind }) => `${monthOf(process)} ${kind}`),
  )
  // The expired share is a fraction: 10 rows with 8 finished give 0.2.
  return {
    total: finished.length,
    percentage_expired: rows.length ? (rows.length - finished.length) / rows.length : 0,
    development_rate: average(rated.map(({ rate }) => rate)),
    grouped_development_rates: bands,
    development_rates_by_months: Object.fromEntries(rates.sort()),
    comments_by_month: Object.entries(countEach(notes)).map(([key, count]) => {
      const [cycle_date, comment_type] = key.split(' ')
      return { cycle_date, comment_type, count }
    }),
  }
}

leaders.get('statistics/processes', (call) => {
  // Selected once for both stage types, because reading the filters uses them up.
  const ended = endedOnes(call)
  return {
    meta: {
      feedbacks: describeStages(call.world, ended, 'feedbacks'),
      self_reflections: describeStages(call.world, ended, 'selfReflections'),
    },
  }
})

/** What mentors have said of the criteria of their forms. */
leaders.get('statistics/criteria', (call) => {
  const { world } = call
  const rows = endedOnes(call)
    .filter(isFinished)
    .flatMap((process) => {
      // Both are needed: the stage for its rates, the rubric for the scale and the list of
      // criteria. A process that lacks one is passed over.
      const stage = stagesOf(world, process).find(({ type }) => type === 'feedbacks')
      const rubric = world.rubrics.find(world.cycles.get(process.cycleId).rubricId)
      return stage && rubric ? { process, stage, rubric } : []
    })
  const rates = rows.flatMap(({ stage, rubric }) => {
    const levels = world.scales.find(rubric.scaleId)?.levels ?? []
    // Brings scales of different heights to a common top of 5, so that they can be averaged: a 3
    // on a scale up to 4 becomes 3.75. Missing or zero values and "not applicable" are left out
    // first.
    const highest = Math.max(...levels.map(({ value }) => value))
    return world.rates
      .where('stageId', stage.id)
      .flatMap(({ criterionId, value }) =>
        value && value !== NOT_APPLICABLE ? { criterionId, level: (5 * value) / highest } : [],
      )
  })
  // A note on two criteria counts once for each of them; one without criteria counts for none.
  const notes = rows.flatMap(({ process }) =>
    notesOf(world, process).flatMap(({ kind, criterionIds }) =>
      criterionIds.map((criterionId) => ({ criterionId, kind })),
    ),
  )
  const ratesOf = groupBy(rates, ({ criterionId }) => criterionId)
  const notesOn = groupBy(notes, ({ criterionId }) => criterionId)
  // Starts from the rubrics, not from the rates, so a criterion nobody has rated is listed, too.
  // The Set keeps a rubric used by several processes from repeating its criteria.
  const criteria = [...new Set(rows.map(({ rubric }) => rubric))].flatMap((rubric) =>
    criteriaOf(world, rubric),
  )
  return reply('criteria', criteria, {
    attributes: (criterion) => ({
      number: criterionNumber(world, criterion),
      ratesAverage: average((ratesOf.get(criterion.id) ?? []).map(({ level }) => level)),
    }),
    // A count per kind of note; a criterion without notes gets an empty object.
    rowMeta: ({ id }) => ({ totalComments: countEach((notesOn.get(id) ?? []).map(({ kind }) => kind)) }),
  })
})

// All institutions

/** Those of a query; without a word about them all. */
function readInstitutions(world: World, query: URLSearchParams, name: string): readonly Row[] {
  // Without the filter all institutions count. Ids that aren't found are skipped without an error.
  const ids = query.get(`filter[${name}][in]`)
  return ids === null
    ? world.institutions.all
    : splitList(ids).flatMap((id) => world.institutions.find(Number(id)) ?? [])
}

overseers.get('institutions', ({ world }) =>
  reply('institutions', world.institutions.all, { only: ['name'] }),
)

/** From the highest to the lowest: whoever has several counts once. */
const ranks: RoleName[] = ['super_admin', 'admin', 'editor', 'gestor', 'mentor', 'professor', 'viewer']

overseers.get('statistics/users', ({ world, query }) => {
  const institutions = readInstitutions(world, query, 'roles.institution_id')
  const roles = institutions.flatMap(({ id }) => world.roles.where('institutionId', id))
  // One entry per person, whatever number of roles they have. The rank is the first match in the
  // order of ranks: a mentor who is also a professor counts as a mentor.
  const people = [...groupBy(roles, ({ userId }) => userId)].map(([id, own]) => ({
    user: world.users.get(id),
    rank: ranks.find((rank) => own.some(({ name }) => name === rank))!,
    places: own.map(({ institutionId }) => ({ id: institutionId })),
  }))
  const counts = ranks.map((rank) => [rank, people.filter((person) => person.rank === rank).length] as const)
  // Roles that nobody holds as their highest are left out. Somebody is active if at least one of
  // their institutions has them neither blocked nor pending.
  return {
    meta: {
      user_by_roles: Object.fromEntries(counts.filter(([, count]) => count)),
      users_active_count: people.filter(({ user, places }) =>
        places.some((place) => !isBlocked(world, user, place) && !isPending(world, user, place)),
      ).length,
    },
  }
})

overseers.get('statistics/processes', ({ world, query }) => {
  // An absent filter becomes 0 and lets all through. Unlike the leaders' figures, these cover
  // processes of any status.
  const [mentorId, teacherId] = ['mentor_id', 'teacher_id'].map((name) =>
    Number(query.get(`filter[${name}][eq]`)),
  )
  const processes = readInstitutions(world, query, 'cycle.institution_id')
    .flatMap(({ id }) => world.cycles.where('institutionId', id))
    .flatMap(({ id }) => world.growthProcesses.where('cycleId', id))
    .filter(
      (process) =>
        (!mentorId || process.mentorId === mentorId) && (!teacherId || process.userId === teacherId),
    )
  return {
    meta: {
      processes_by_status: countEach(processes.map(({ status }) => status)),
      stages: { evidences: describeEvidences(world, processes) },
    },
  }
})

/** How far the observations are. Those of a process that has stopped are at no step any more. */
function describeEvidences(world: World, processes: readonly Process[]) {
  const rows = processes.flatMap((process) => {
    const stages = stagesOf(world, process)
    // Gives -1 without such a stage; the lookup is then undefined and the row is dropped.
    const index = stages.findIndex(({ type }) => type === 'evidences')
    const stage = stages[index]
    // A process that is no longer running stays in just if its observation was finished, so no
    // open step is counted for it.
    if (!stage || (process.status !== 'initiated' && stage.step !== 'finished')) return []
    // The stage starts when the one before it ended. For a first stage, or when that end is
    // missing, the start of the process is used.
    return { stage, process, start: stages[index - 1]?.finishedAt ?? process.initiatedAt }
  })
  const videosOf = ({ stage }: (typeof rows)[number]) => world.evidenceVideos.where('stageId', stage.id)
  const at = (step: string) => rows.filter(({ stage }) => stage.step === step)
  // Just the mentor of the process counts here; comments by others don't.
  const isCommented = (row: (typeof rows)[number]) =>
    videosOf(row).some(({ id }) =>
      world.evidenceComments
        .where('evidenceVideoId', id)
        .some(({ authorId }) => authorId === row.process.mentorId),
    )
  // In milliseconds. A missing start or end gives an empty list, which flatMap drops, so
  // unfinished spans don't enter the average as 0.
  const time = (start: Date | null, end: Date | null) => (start && end ? Number(end) - Number(start) : [])
  return {
    by_step: countEach(rows.map(({ stage }) => stage.step)),
    // Each among those that are at that step.
    with_media: at('collecting').filter((row) => videosOf(row).length).length,
    with_comments: at('mentoring').filter(isCommented).length,
    teacher_time_evidence_average: average(
      rows.flatMap(({ start, stage }) => time(start, stage.collectingFinishedAt)),
    ),
    mentor_time_evidence_average: average(
      rows.flatMap(({ stage }) => time(stage.collectingFinishedAt, stage.finishedAt)),
    ),
  }
}
