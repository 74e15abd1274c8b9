import type { Query } from '@/services/http'
import { meta, reportModule } from '../../../reportModule'

interface CoursesReport {
  total_courses_by_date: { date: string; initiated?: number; finished?: number }[]
  /** The grade, in percent. */
  average?: number | string | null
}

/** How many courses were begun and ended, day by day. */
export default reportModule(
  () => ({ report: { total_courses_by_date: [] } as CoursesReport }),
  (into) => ({
    fetchReport: into((params: Query) => ['reports/general/courses', params], { report: meta }),
  }),
)
