import { path } from '@/helpers/path'
import type { ApiDocument, Query } from '@/services/http'
import type { ResourceRecord } from '@/services/jsonApi'
import { meta, records, reportModule } from '../../../reportModule'

type Id = number | string

interface Asked {
  cycleId: Id
  params?: Query
}

export interface Levels {
  levels?: { leveling_ruleable_id: number; name: string; count: number; percent: number }[]
  total_users?: number
}

/** One of the times that somebody has answered, with the names of the server. */
type LevelingRecurrence = Record<`_${string}`, unknown>

/** The questionnaire of a cycle, at its beginning or at its end. */
export const levelingReport = (stage: 'levelings' | 'final_evaluations') =>
  reportModule(
    () => ({
      headerData: {} as { competencies?: number; questions?: number; avg?: number | null },
      averageDuration: null as number | null,
      statusData: {} as { total?: number; not_started?: number; started?: number; finished?: number },
      levelsData: {} as Levels,
      users: [] as ResourceRecord[],
      usersMeta: {} as { total_count?: number; total_competencies?: number; total_questions?: number },
      recurrences: [] as LevelingRecurrence[],
    }),
    (into) => {
      const ask =
        (what: string) =>
        ({ cycleId, params }: Asked): [string, Query?] => [
          `${path`reports/cycles/${cycleId}/growth_processes/`}${stage}/${what}`,
          params,
        ]
      return {
        fetchHeaderData: into(ask('header'), { headerData: meta }),
        fetchAverageDuration: into(ask('header_avg_duration'), {
          averageDuration: (document) => document.meta?.avg_duration as number | undefined,
        }),
        fetchStatusData: into(ask('status_count'), { statusData: meta }),
        fetchLevelsData: into(ask('levels_data'), { levelsData: meta }),
        fetchUsers: into(ask('users'), { users: records('growth_processes'), usersMeta: meta }),
        /** The answer is a plain list. */
        fetchRecurrences: into(
          ({ cycleId, processId, params }: Asked & { processId: Id }) => [
            path`reports/cycles/${cycleId}/growth_processes/${processId}/${stage}/recurrencies`,
            params,
          ],
          { recurrences: (document: ApiDocument) => document as unknown as LevelingRecurrence[] },
        ),
      }
    },
  )
