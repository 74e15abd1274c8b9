import type { ApiDocument, Query } from '@/services/http'
import type { ResourceRecord } from '@/services/jsonApi'
import { meta, records, reportModule } from '../../../reportModule'

/** How much mentoring there is in a school, or by a mentor. */
export interface ActivityRow {
  dataId: number
  name: string
  avatar?: string | null
  category_one: number
  category_two: number
  category_three: number
  users_count: number
  total_users_count: number
  finished_count: number
}

interface Totals {
  total?: number
  /** The longest bar. */
  max_itens?: number
}

type Sent = Record<string, never>

const rowsOf = (list: string, read: (row: Sent) => Partial<ActivityRow>) => (document: ApiDocument) =>
  ((document.meta as Record<string, unknown> | undefined)?.[list] as Sent[] | undefined)?.map(
    (row) =>
      ({
        category_one: row.category_one,
        category_two: row.category_two,
        category_three: row.category_three,
        ...read(row),
      }) as ActivityRow,
  )

const totals =
  (total: string, most: string) =>
  (document: ApiDocument): Totals | undefined => {
    const counts = document.meta as Record<string, number> | undefined
    return counts && { total: counts[total], max_itens: counts[most] }
  }

interface Asked {
  params?: Query
}

export default reportModule(
  () => ({
    schoolsActivities: [] as ActivityRow[],
    schoolsActivitiesMetadata: {} as Totals,
    mentorsActivities: [] as ActivityRow[],
    mentorsActivitiesMetadata: {} as Totals,
    schoolActivitiesDetails: [] as ResourceRecord[],
    schoolActivitiesDetailsMetadata: {} as { total_count?: number },
    mentorActivitiesDetails: [] as ResourceRecord[],
    mentorActivitiesDetailsMetadata: {} as { total_count?: number },
  }),
  (into) => ({
    fetchSchoolsActivitesData: into(({ params }: Asked) => ['reports/oxlan/school_activities', params], {
      schoolsActivities: rowsOf('schools', (row) => ({
        dataId: row.school_group_id,
        name: row.school_name,
        users_count: row.finished_users_count,
        total_users_count: row.total_users_count,
        finished_count: row.finished_mentoring_count,
      })),
      schoolsActivitiesMetadata: totals('schools_count', 'max_school_users'),
    }),
    fetchMentorsActivitesData: into(({ params }: Asked) => ['reports/oxlan/mentor_activities', params], {
      mentorsActivities: rowsOf('mentors', (row) => ({
        dataId: row.mentor_id,
        name: row.mentor_name,
        avatar: row.mentor_avatar,
        users_count: row.mentored_count,
        total_users_count: row.total_mentored_count,
        finished_count: row.processes_count,
      })),
      mentorsActivitiesMetadata: totals('mentors_count', 'max_mentor_activity_count'),
    }),
    fetchSchoolActivitesDetails: into(
      ({ params }: Asked) => ['reports/oxlan/school_activity_details', params],
      { schoolActivitiesDetails: records('users'), schoolActivitiesDetailsMetadata: meta },
    ),
    fetchMentorActivitesDetails: into(
      ({ params }: Asked) => ['reports/oxlan/mentor_activity_details', params],
      { mentorActivitiesDetails: records('users'), mentorActivitiesDetailsMetadata: meta },
    ),
  }),
)
