/*
 * Counts finished mentorings per school and per mentor for leaders. One reader groups the
 * processes of an institution by owner, then by person, and keeps for each person the dates on
 * which mentorings ended within the period asked for. The two overviews take a page of these
 * groups and count people by how often they were mentored; the two detail paths find one group and
 * list its people. All figures come from the lists of dates, so the counts agree with each other.
 */
import type { MemberCall } from '../access'
import { groupBy } from '../figures'
import { leaders, Refusal, reply, type Resource, type Row } from '../kit'
import { selectRows } from '../list'
import { tableOf } from '../resource'
import { groups } from './groups'
import { listGuides } from './guideReports'
import { users, whoWas, type User } from './people'
import type { GrowthProcess } from './processes'
import { processesOf, readPeriod } from './reports'

// How often people were mentored, in each school and by each mentor. A mentoring is a finished process that had a mentor.

/** Somebody who takes part. */
interface Mentored extends User {
  /**
   * Taken from the last of the person's processes within the group, so somebody who changed teams
   * appears with one team only.
   */
  teamId: number | null
  /** When their mentorings ended, the last one first. */
  ends: Date[]
}

/** A school or a mentor: its id is that of the group or of the user. */
interface Mentoring extends Row {
  people: Mentored[]
}

/**
 * Counts mentorings, not people: three people with 2, 0 and 1 dates give 3.
 */
const countAll = ({ people }: Mentoring) => people.reduce((sum, { ends }) => sum + ends.length, 0)

const sums = {
  // Relies on the dates being sorted with the latest first. Somebody without a mentoring in the
  // period has null.
  latestMentoringDate: ({ ends }: Mentored) => ends[0] ?? null,
  mentoringCount: ({ ends }: Mentored) => ends.length,
}

/**
 * The rows go out as users, with the figures about mentorings added in meta. The same two
 * functions are also hidden columns.
 */
export const mentoredPeople: Resource<Mentored> = {
  type: 'users',
  attributes: ['thumbUrl'],
  computed: { name: users.computed!.name },
  hidden: { ...sums, email: ({ email }) => email },
  meta: {
    ...sums,
    active: (user, context) => !users.computed!.blocked(user, context),
    // The team can be null or no longer found; the path then falls back to the root.
    groupPath: ({ teamId }, context) => {
      const team = context.world.groups.find(teamId)
      return team ? groups.meta!.path(team, context) : '/'
    },
  },
}

export const mentorings: Resource<Mentoring> = {
  attributes: [],
  hidden: {
    // The id means a group in one report and a user in the other, so only one of these two names
    // fits a given row. Asking for the school name of a mentor would look up a group by the id of
    // a user.
    schoolName: ({ id }, { world }) => world.groups.get(id).name,
    mentorName: ({ id }, context) => users.computed!.name(whoWas(context.world, id), context),
    totalMentoringCount: countAll,
    processesCount: countAll,
  },
  relations: {
    schoolGroup: { one: 'groups', by: 'id' },
    users: { one: 'users', by: 'id' },
  },
}

/** Schools are the groups above the teams through which people take part. */
const schoolOf = ({ world }: MemberCall, { teamGroupId }: Readonly<GrowthProcess>) =>
  world.groups.find(teamGroupId)?.parentId ?? null

function readMentorings(call: MemberCall, of: 'schools' | 'mentors'): Mentoring[] {
  const { world, institution, query } = call
  const isIn = readPeriod(query, 'growth_processes.finished_at')
  // An empty list makes flatMap drop the process from the dates. The person stays in the group all
  // the same, which is why the totals can include people with no mentoring.
  const endOf = ({ mentorId, finishedAt }: Readonly<GrowthProcess>) =>
    mentorId !== null && finishedAt && isIn(finishedAt) ? finishedAt : []
  // The key is null for processes without a mentor, or whose team has no group above it.
  const owned = groupBy(processesOf(world, institution), (process) =>
    of === 'schools' ? schoolOf(call, process) : process.mentorId,
  )
  // Mentors are there even if nobody is theirs yet.
  const mentors =
    of === 'schools'
      ? []
      : world.cycles
          .where('institutionId', institution.id)
          .flatMap((cycle) => listGuides(world, cycle.id, 'mentor', []))
  // The set merges mentors who have processes with those listed in the cycles, each once. Schools
  // come only from processes, so a school without any isn't listed.
  const ids = new Set([...owned.keys(), ...mentors.map(({ id }) => id)])
  return [...ids].flatMap((id) => {
    // Processes without an owner were gathered under null and belong to no row.
    if (id === null) return []
    // Several processes of one person become a single entry. A mentor without processes gets an
    // empty list of people.
    const people = groupBy(owned.get(id) ?? [], ({ userId }) => userId)
    return {
      id,
      people: [...people].map(([userId, own]) => ({
        ...whoWas(world, userId),
        teamId: own.at(-1)!.teamGroupId,
        ends: own.flatMap(endOf).sort((a, b) => Number(b) - Number(a)),
      })),
    }
  })
}

/** The page that is asked for, and what is told of all. */
function list(call: MemberCall, of: 'schools' | 'mentors') {
  const all = readMentorings(call, of)
  // Only the query matters here; the host just makes the address complete, as URL doesn't accept a
  // query alone.
  const address = new URL(`http://localhost/?${call.query}`)
  const { rows, total } = selectRows(tableOf(call, 'mentorings'), all, call, address)
  // The maximum covers all groups, not just the page, so it stays the same from page to page. The
  // leading 0 is the answer when there are no groups, where Math.max would give -Infinity.
  return { rows: rows as Mentoring[], total, most: Math.max(0, ...all.map(countAll)) }
}

/**
 * People without a mentoring are in no category, so the three add up to mentored. Counts of 0, 1,
 * 2 and 5 give 3 mentored people, one in each category.
 */
function countPeople({ people }: Mentoring) {
  const having = (fits: (count: number) => boolean) => people.filter(({ ends }) => fits(ends.length)).length
  return {
    mentored: having((count) => count > 0),
    categories: {
      category_one: having((count) => count === 1),
      category_two: having((count) => count === 2),
      category_three: having((count) => count > 2),
    },
  }
}

leaders.get('reports/oxlan/school_activities', (call) => {
  const { rows, total, most } = list(call, 'schools')
  // Only the rows of the page are described, while schools_count below tells the number of all
  // that were selected.
  const schools = rows.map((row) => {
    const { mentored, categories } = countPeople(row)
    return {
      school_group_id: row.id,
      school_name: call.world.groups.get(row.id).name,
      ...categories,
      finished_users_count: mentored,
      total_users_count: row.people.length,
      finished_mentoring_count: countAll(row),
    }
  })
  return { meta: { schools, schools_count: total, max_school_users: most } }
})

leaders.get('reports/oxlan/mentor_activities', (call) => {
  const { rows, total, most } = list(call, 'mentors')
  const mentors = rows.map((row) => {
    const { mentored, categories } = countPeople(row)
    // The row has just the id of the mentor, so name and picture are looked up here.
    const mentor = whoWas(call.world, row.id)
    return {
      mentor_id: row.id,
      mentor_name: users.computed!.name(mentor, call),
      mentor_avatar: mentor.thumbUrl,
      ...categories,
      mentored_count: mentored,
      total_mentored_count: row.people.length,
      processes_count: countAll(row),
    }
  })
  return { meta: { mentors, mentors_count: total, max_mentor_activity_count: most } }
})

for (const [path, of, key] of [
  ['school_activity_details', 'schools', 'group_id'],
  ['mentor_activity_details', 'mentors', 'user_id'],
] as const) {
  leaders.get(`reports/oxlan/${path}`, (call) => {
    // Searches all groups under the same period as the overviews, without paging. A mentor whom
    // nobody has yet is found and gives an empty list; only an id that isn't among the groups
    // leads to 404.
    const found = readMentorings(call, of).find(({ id }) => id === Number(call.query.get(key)))
    if (!found) throw new Refusal(404)
    return reply('mentoredPeople', found.people)
  })
}
