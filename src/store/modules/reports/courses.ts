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

const base = ({ cycleId }: Asked) => (cycleId ? path`reports/cycles/${cycleId}` : 'reports')
const courseOf = ({ courseId, ...asked }: AskedOfCourse) => base(asked) + path`/courses/${courseId}`

const report = reportModule(
  () => ({
    courses: [] as ResourceRecord[],
    coursesMeta: {} as { total_count?: number },
    course: {} as Partial<ResourceRecord>,
    courseCardsStats: [] as { date: string; finished: number }[],
    courseCards: [] as ResourceRecord[],
    coursesStatsReport: {} as Record<string, unknown>,
    courseModStats: {} as Partial<ResourceRecord>,
    courseUsers: [] as ResourceRecord[],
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
