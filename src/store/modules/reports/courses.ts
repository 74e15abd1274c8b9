import type { ReachedActivity } from '@/domain/reportCharts'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { HttpResult, Query } from '@/services/http'
import type { ResourceRecord } from '@/services/jsonApi'
import { meta, records, reportModule } from '../../reportModule'
import { sendExport } from './exports'

type Id = number | string

interface Asked {
  /** Only what belongs to it. */
  cycleId?: Id
  params?: Query
}

interface AskedOfCourse extends Asked {
  courseId: Id
}

/** A course, with how its participants are getting on. */
export interface ReportedCourse extends ResourceRecord {
  name: string
  createdAt: string
  imageUrl: string
  styleType: 'color' | 'custom' | 'gallery'
  meta: {
    /** In seconds. */
    timeAverage: number | null
    totalUsers: number
    notInitiated: number
    initiated: number
    finished: number
    percent: number | null
    /** Of a single one. */
    courseModsCount?: number
    courseCardsCount?: number
  }
}

/** Somebody's way through a course. */
export interface CourseUser extends ResourceRecord {
  percent: number | null
  $user: { id: number; name: string; thumbUrl: string | null }
  meta: {
    timeAverage: number | null
    courseModsCount: number
    totalCourseMods: number
    courseCardsCount: number
    totalCourseCards: number
    status: 'finished' | 'in_progress' | 'not_initiated'
  }
}

interface ReportedMod extends ResourceRecord {
  meta: { totalCards: number; timeAverage: number | null; percent: number | null }
}

const base = ({ cycleId }: Asked) => (cycleId ? path`reports/cycles/${cycleId}` : 'reports')
const courseOf = ({ courseId, ...asked }: AskedOfCourse) => base(asked) + path`/courses/${courseId}`

const report = reportModule(
  () => ({
    courses: [] as ReportedCourse[],
    coursesMeta: {} as { total_count?: number },
    course: {} as Partial<ReportedCourse>,
    courseCardsStats: [] as { date: string; finished: number }[],
    courseCards: [] as (ResourceRecord & ReachedActivity)[],
    coursesStatsReport: {} as Record<string, unknown>,
    courseModStats: {} as Partial<ReportedMod>,
    courseUsers: [] as CourseUser[],
    courseUsersMetaData: {} as { total_count?: number },
  }),
  (into) => ({
    fetch: into((asked: AskedOfCourse) => [courseOf(asked), asked.params], { course: records('courses') }),
    fetchAll: into((asked: Asked) => [`${base(asked)}/courses`, asked.params], {
      courses: records('courses'),
      coursesMeta: meta,
    }),
    fetchCoursesStatsReport: into((asked: Asked) => [`${base(asked)}/courses_stats`, asked.params], {
      coursesStatsReport: meta,
    }),
    fetchCourseCardsStats: into((asked: Asked) => [`${base(asked)}/course_cards/stats`, asked.params], {
      courseCardsStats: meta,
    }),
    fetchCourseCards: into((asked: AskedOfCourse) => [`${courseOf(asked)}/course_cards`, asked.params], {
      courseCards: records('course_cards'),
    }),
    fetchCourseModStats: into(
      ({ courseModId, ...asked }: AskedOfCourse & { courseModId: Id }) => [
        courseOf(asked) + path`/course_mods/${courseModId}`,
        asked.params,
      ],
      { courseModStats: records('course_mods') },
    ),
    fetchCourseUsers: into((asked: AskedOfCourse) => [`${courseOf(asked)}/course_users`, asked.params], {
      courseUsers: records('course_users'),
      courseUsersMetaData: meta,
    }),
  }),
)

/** How courses are taken, everywhere or in one cycle. */
export default {
  ...report,
  actions: {
    ...report.actions,
    requestCourseReportExportation: (_: object, { courseId }: { courseId: Id }): Promise<HttpResult> =>
      sendExport(apiClient.post(path`reports/courses/${courseId}/export_reports`)),
    requestAllCoursesReportExportation: (): Promise<HttpResult> =>
      sendExport(apiClient.post('reports/exports/courses')),
  },
}
