import { path } from '@/helpers/path'
import type { Query } from '@/services/http'
import type { ResourceRecord } from '@/services/jsonApi'
import { meta, ownRecords, records, reportModule } from '../../reportModule'

type Id = number | string

/** The stages in which mentors have their part. */
export type MentoredStage = 'courses' | 'evidences' | 'feedbacks'

interface Asked {
  cycleId: Id
  stage: MentoredStage
  params?: Query
}

const pathOf = ({ cycleId, stage }: Asked) =>
  path`reports/cycles/${cycleId}/growth_processes/${stage}/mentors`

export default reportModule(
  () => ({
    headerData: {
      mentors_count: 0,
      growth_processes_count: 0,
      finished_mentoring_count: 0,
      in_progress: 0,
      waiting_mentor_count: 0,
    },
    mentors: [] as ResourceRecord[],
    mentorsMetaData: {} as { total_count?: number },
    mentoreds: [] as ResourceRecord[],
    mentoredsMetaData: {} as {
      total_count?: number
      mentor_name?: string
      mentor_stats?: Record<string, number>
    },
  }),
  (into) => ({
    /** Counts the whole stage. */
    fetchHeaderData: into((asked: Asked) => [`${pathOf(asked)}/stats`], { headerData: meta }),
    fetchMentorsData: into((asked: Asked) => [`${pathOf(asked)}/users`, asked.params], {
      mentors: records('users'),
      mentorsMetaData: meta,
    }),
    fetchMentorDetails: into(
      ({ mentorId, ...asked }: Asked & { mentorId: Id }) => [
        `${pathOf(asked)}/users${path`/${mentorId}`}/details`,
        asked.params,
      ],
      { mentoreds: ownRecords, mentoredsMetaData: meta },
    ),
  }),
)
