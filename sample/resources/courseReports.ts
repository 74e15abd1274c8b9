import type { MemberCall } from '../access'
import { average, countEach, dayOf, groupBy } from '../figures'
import { leaders, Refusal, reply, type Resource, type Row, type World } from '../kit'
import { sheetOf } from '../sheet'
import { participantsOf, resultIn } from './courseGrading'
import { cardsOf, isPublished, modsOf, type Course, type CourseCard } from './courses'
import { cameLate, coursesOf, coursesOfCycle } from './courseStages'
import { readGroups } from './groups'
import { users, whoWas } from './people'
import type { GrowthProcess } from './processes'
import { processesIn, processesOf, readPeriod, searchPeople } from './reports'
import { findReported, rowsOf, sentAt, short, type CycleCall } from './stageRows'

// How courses are taken. One function gives the people of a course for a query: all figures are made of them.

const DAY = 24 * 60 * 60 * 1000

/** Somebody's way through some activities, from the first one that they opened. */
interface Pass {
  userId: number
  initiatedAt: Date
  /** When all of them were done. */
  finishedAt: Date | null
  /** What was opened, and when it was done. */
  views: readonly { courseCardId: number; finishedAt: Date | null }[]
  /** What they have reached, on average. */
  percent: number | null
}

/** Everybody's who has begun, be it in the course itself or in the stage of a process. */
function passesOf(world: World, cards: readonly Row[]): Pass[] {
  const views = cards.flatMap(({ id }) => world.recordViews.where('courseCardId', id))
  const people = groupBy(views, ({ userId }) => userId)
  return [...people].map(([userId, own]) => {
    const ends = own.flatMap(({ finishedAt }) => (finishedAt ? Number(finishedAt) : []))
    const starts = own.map(({ initiatedAt, finishedAt }) => Number(initiatedAt ?? finishedAt ?? Date.now()))
    return {
      userId,
      views: own,
      initiatedAt: new Date(Math.min(...starts)),
      finishedAt: ends.length === cards.length ? new Date(Math.max(...ends)) : null,
      percent: average(own.flatMap((view) => resultIn(world, view) ?? [])),
    }
  })
}

/** Every day from the first to the last on which something happened. */
function countByDay(initiated: readonly Date[], finished: readonly Date[]) {
  const [begun, ended] = [initiated, finished].map((dates) => countEach(dates.map(dayOf)))
  const days = Object.keys({ ...begun, ...ended }).sort()
  const length = days.length ? (Date.parse(days.at(-1)!) - Date.parse(days[0])) / DAY + 1 : 0
  return Array.from({ length }, (_, index) => {
    const date = new Date(Date.parse(days[0]) + index * DAY).toISOString().slice(0, 10)
    return { date, initiated: begun[date] ?? 0, finished: ended[date] ?? 0 }
  })
}

/** Somebody who takes a course, by the id of the person. */
interface Learner extends Row {
  /** Once they have begun. */
  pass?: Pass
  finishedAt: Date | null
  /** How much they have done, and how much there is. */
  mods: number
  totalMods: number
  cards: number
  totalCards: number
}

const lastDone = ({ views }: Pass) => Math.max(...views.map(({ finishedAt }) => Number(finishedAt)))

/** In seconds, from the first activity that they opened to the last one that they have done. */
const timeOf = ({ pass }: Learner) =>
  pass ? Math.max(0, Math.round((lastDone(pass) - Number(pass.initiatedAt)) / 1000)) : 0

const statusOf = ({ pass, finishedAt }: Learner) =>
  finishedAt ? 'finished' : pass ? 'in_progress' : 'not_initiated'

const figures: Resource<Learner>['meta'] = {
  timeAverage: timeOf,
  courseModsCount: ({ mods }) => mods,
  totalCourseMods: ({ totalMods }) => totalMods,
  courseCardsCount: ({ cards }) => cards,
  totalCourseCards: ({ totalCards }) => totalCards,
  status: statusOf,
}

export const courseLearners: Resource<Learner> = {
  type: 'course_users',
  attributes: [],
  computed: { percent: ({ pass }) => short(pass?.percent ?? null) },
  hidden: {
    ...figures,
    userName: ({ id }, context) => users.computed!.name(whoWas(context.world, id), context),
    initiatedAt: ({ pass }) => pass?.initiatedAt ?? null,
    finishedAt: ({ finishedAt }) => finishedAt,
  },
  relations: { user: { one: 'users', of: ({ id }, { world }) => whoWas(world, id) } },
  meta: figures,
}

/** What is open of a course, or of one module. While all of it is closed, such as for a correction, what was done still counts. */
function contentOf(world: World, course: Row, modId?: number) {
  const all = modsOf(world, course).map((mod) => ({ mod, cards: cardsOf(world, mod) }))
  const open = all
    .filter(({ mod }) => mod.published)
    .map(({ mod, cards }) => ({ mod, cards: cards.filter(isPublished) }))
    .filter(({ cards }) => cards.length)
  const mods = (open.length ? open : all).filter(({ mod }) => !modId || mod.id === modId)
  return { mods, cards: mods.flatMap(({ cards }) => cards) }
}

/** Who takes a course. Those who have it only in stages that they have ended, with the day of that. */
type People = ReadonlyMap<number, Date | null>

/**
 * Who has each course in a stage of some processes, by its id. One stage that is still open to them is enough, or that they had
 * ended before the course came.
 */
function readStudents(call: MemberCall, processes: readonly Readonly<GrowthProcess>[]): Map<number, People> {
  const { world } = call
  const rows = rowsOf(world, processes, 'courseStages')
  const places = rows
    .filter(({ stage }) => stage.step !== 'locked')
    .flatMap((row) => coursesOf(row.stage, call).map((course) => ({ courseId: course.id, row })))
  const byCourse = groupBy(places, ({ courseId }) => courseId)
  return new Map(
    [...byCourse].map(([id, own]) => {
      const ends = own.map(({ row }) => {
        const end = cameLate(world, { id }, row.stage) ? null : sentAt(row)
        return [row.process.userId, end] as const
      })
      return [id, new Map([...ends, ...ends.filter(([, end]) => !end)])]
    }),
  )
}

/** Reports are on all courses, or on those of the cycle in their path. */
type ReportCall = MemberCall & { params: { cycle?: string } }

const isInCycle = (call: ReportCall): call is CycleCall => call.params.cycle !== undefined

/** Tells who takes a course: in the cycle, or anywhere, in stages as well. */
function readPeople(call: ReportCall): (course: Readonly<Course>) => People {
  const { world, institution } = call
  const { hasPerson, hasTeam } = readGroups(call, 'filter[groups.id][in]')
  if (isInCycle(call)) {
    const processes = processesIn(world, findReported(call))
    const students = readStudents(
      call,
      processes.filter(({ teamGroupId }) => hasTeam(teamGroupId)),
    )
    return ({ id }) => students.get(id) ?? new Map()
  }
  const students = readStudents(call, processesOf(world, institution))
  return (course) => {
    const own = [...participantsOf(world, course)].map((id) => [id, null] as const)
    return new Map([...(students.get(course.id) ?? []), ...own].filter(([id]) => hasPerson(id)))
  }
}

/**
 * All who take a course. The period leaves out who has done nothing in it, but for those yet to begin. Whoever has ended its
 * stage is through: what is added later isn't asked of them.
 */
function readLearners(call: ReportCall) {
  const { world, query } = call
  const isIn = readPeriod(query, 'updated_at')
  const peopleOf = readPeople(call)
  return (course: Readonly<Course>, modId?: number): Learner[] => {
    const { mods, cards } = contentOf(world, course, modId)
    const passes = new Map(passesOf(world, cards).map((pass) => [pass.userId, pass]))
    return [...peopleOf(course)].flatMap(([id, endedAt]) => {
      const pass = passes.get(id)
      const last = pass ? new Date(Math.max(lastDone(pass), Number(pass.initiatedAt))) : endedAt
      if (last && !isIn(last)) return []
      const done = new Set(pass?.views.flatMap((view) => (view.finishedAt ? view.courseCardId : [])))
      const asked = mods
        .map((mod) => mod.cards.filter((card) => !endedAt || done.has(card.id)))
        .filter(({ length }) => length)
      return {
        id,
        pass,
        finishedAt: pass?.finishedAt ?? endedAt,
        mods: asked.filter((some) => some.every((card) => done.has(card.id))).length,
        totalMods: asked.length,
        cards: done.size,
        totalCards: asked.flat().length,
      }
    })
  }
}

/** What the people of a course come to. */
function describeLearners(learners: readonly Learner[]) {
  const { not_initiated = 0, in_progress = 0, finished = 0 } = countEach(learners.map(statusOf))
  const begun = learners.filter(({ pass }) => pass)
  return {
    timeAverage: Math.round(average(begun.map(timeOf)) ?? 0),
    totalUsers: learners.length,
    notInitiated: not_initiated,
    initiated: in_progress,
    finished,
    percent: short(average(begun.flatMap(({ pass }) => pass!.percent ?? []))),
  }
}

interface ReportedCourse extends Course, ReturnType<typeof describeLearners> {}

const counts: Resource<ReportedCourse>['meta'] = {
  timeAverage: ({ timeAverage }) => timeAverage,
  totalUsers: ({ totalUsers }) => totalUsers,
  notInitiated: ({ notInitiated }) => notInitiated,
  initiated: ({ initiated }) => initiated,
  finished: ({ finished }) => finished,
  percent: ({ percent }) => percent,
}

export const reportedCourses: Resource<ReportedCourse> = {
  type: 'courses',
  attributes: ['name', 'createdAt', 'styleType'],
  computed: { imageUrl: ({ styleValue }) => styleValue },
  hidden: counts,
  meta: counts,
}

/** Without their texts. */
export const reportedCards: Resource<CourseCard> = { type: 'course_cards', attributes: ['position'] }

const coursesIn = (call: ReportCall): readonly Readonly<Course>[] =>
  isInCycle(call)
    ? coursesOfCycle(call.world, findReported(call))
    : call.world.courses.where('institutionId', call.institution.id)

type CourseCall = ReportCall & { params: { course: string } }

/** The course of a path, and the module that the query narrows it to. */
function readCourse(call: CourseCall) {
  const { world, find, params, query } = call
  const course = find('courses', params.course)
  if (!coursesIn(call).some(({ id }) => id === course.id)) throw new Refusal(404)
  const key = 'filter[course_mod_id][eq]'
  const id = query.get(key)
  query.delete(key)
  return { course, modId: id ? world.courseMods.get(id, { courseId: course.id }).id : undefined }
}

for (const base of ['reports', 'reports/cycles/:cycle']) {
  leaders.get(`${base}/courses`, (call: ReportCall) => {
    const learnersOf = readLearners(call)
    return reply(
      'reportedCourses',
      coursesIn(call).map((course) => ({ ...course, ...describeLearners(learnersOf(course)) })),
    )
  })

  /** How many activities were done on each day. */
  leaders.get(`${base}/course_cards/stats`, (call: ReportCall) => {
    const isIn = readPeriod(call.query, 'records.created_at')
    const learnersOf = readLearners(call)
    const ends = coursesIn(call)
      .flatMap((course) => learnersOf(course))
      .flatMap(({ pass }) => pass?.views ?? [])
      .flatMap(({ finishedAt }) => (finishedAt && isIn(finishedAt) ? finishedAt : []))
    return { meta: countByDay([], ends).map(({ date, finished }) => ({ date, finished })) }
  })

  leaders.get(`${base}/courses/:course`, (call: CourseCall) => {
    const { course } = readCourse(call)
    const { mods, cards } = contentOf(call.world, course)
    const row = { ...course, ...describeLearners(readLearners(call)(course)) }
    return reply('reportedCourses', row, {
      rowMeta: () => ({ courseModsCount: mods.length, courseCardsCount: cards.length }),
    })
  })

  leaders.get(
    `${base}/courses/:course/course_mods/:mod`,
    (call: CourseCall & { params: { mod: string } }) => {
      const { course } = readCourse(call)
      const mod = call.world.courseMods.get(call.params.mod, { courseId: course.id })
      const { timeAverage, percent } = describeLearners(readLearners(call)(course, mod.id))
      const { length: totalCards } = contentOf(call.world, course, mod.id).cards
      return reply('courseMods', mod, { rowMeta: () => ({ totalCards, timeAverage, percent }) })
    },
  )

  /** How many people have come to each activity. */
  leaders.get(`${base}/courses/:course/course_cards`, (call: CourseCall) => {
    const { world } = call
    const { course, modId } = readCourse(call)
    const opened = readLearners(call)(course, modId).flatMap(({ pass }) => pass?.views ?? [])
    const totals = countEach(opened.map(({ courseCardId }) => String(courseCardId)))
    return reply('reportedCards', contentOf(world, course, modId).cards, {
      rowMeta: ({ id, courseModId }) => {
        const { position, name } = world.courseMods.get(courseModId)
        return { courseModPosition: position, courseModName: name, totalUsers: totals[id] ?? 0 }
      },
    })
  })

  leaders.get(`${base}/courses/:course/course_users`, (call: CourseCall) => {
    const { course, modId } = readCourse(call)
    const learners = readLearners(call)(course, modId)
    searchPeople(call.query, 'user.')
    return reply('courseLearners', learners, { include: ['user'] })
  })
}

/** The published ones, by which a report can be narrowed down. */
leaders.get('courses/:course/course_mods', ({ world, find, params }) =>
  reply('courseMods', modsOf(world, find('courses', params.course))),
)

leaders.get('reports/general/courses', (call) => {
  const isIn = readPeriod(call.query, 'created_at')
  const learnersOf = readLearners(call)
  const learners = coursesIn(call)
    .flatMap((course) => learnersOf(course))
    .filter(({ pass, finishedAt }) => [pass?.initiatedAt, finishedAt].some((date) => date && isIn(date)))
  const initiated = learners.flatMap(({ pass }) => pass?.initiatedAt ?? []).filter(isIn)
  const finished = learners.flatMap(({ finishedAt }) => finishedAt ?? []).filter(isIn)
  return {
    meta: {
      total_courses_by_date: countByDay(initiated, finished),
      average: average(learners.flatMap(({ pass }) => pass?.percent ?? [])),
    },
  }
})

const columns = ['Curso', 'Participante', 'Status', 'Atividades', 'Início', 'Fim', 'Nota (%)']

/** Everybody's way through some courses comes by mail. */
function mailReport(call: MemberCall, name: string, courses: readonly Readonly<Course>[]) {
  const { user, files, sendMail } = call
  const learnersOf = readLearners(call)
  const day = (date?: Date | null) => date && dayOf(date)
  const lines = courses.flatMap((course) =>
    learnersOf(course).map((learner) => [
      course.name,
      courseLearners.hidden!.userName(learner, call),
      statusOf(learner),
      `${learner.cards}/${learner.totalCards}`,
      day(learner.pass?.initiatedAt),
      day(learner.finishedAt),
      short(learner.pass?.percent ?? null),
    ]),
  )
  const link = files.keep(`${name}.txt`, sheetOf([columns, ...lines]))
  sendMail({ to: user.email!, subject: `Relatório de ${name}`, link })
  return reply('courses', courses, { status: 201, only: ['name'] })
}

leaders.post('reports/courses/:course/export_reports', (call) => {
  const course = call.find('courses', call.params.course)
  return mailReport(call, course.name, [course])
})
leaders.post('reports/exports/courses', (call) => mailReport(call, 'cursos', coursesIn(call)))
