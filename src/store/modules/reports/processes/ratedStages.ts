import { path } from '@/helpers/path'
import type { ApiDocument, Query } from '@/services/http'
import { readResource, type ResourceRecord } from '@/services/jsonApi'
import { meta, records, reportModule } from '../../../reportModule'

type Id = number | string

interface Asked {
  cycleId: Id
  params?: Query
}

interface CriterionByLevel {
  id: number
  name: string
  meta: {
    /** Such as "1.10". */
    criteriaNumber: number | string
    ratesCount: { position: number | string; [figure: string]: unknown }[]
  }
}

/** "1.2" comes before "1.10". */
function compareNumbers(one: string, other: string): number {
  const [first, second] = [one, other].map((text) => text.split('.').map(Number))
  const index = first.findIndex((part, place) => part !== second[place])
  return index < 0 ? first.length - second.length : first[index] - (second[index] ?? -1)
}

function byNumber(document: ApiDocument): CriterionByLevel[] {
  const criteria = readResource<CriterionByLevel[]>({ data: document }, 'criteria') ?? []
  for (const { meta: rates } of criteria)
    rates.ratesCount = [...(rates.ratesCount ?? [])].sort(
      (one, other) => Number(one.position) - Number(other.position),
    )
  return criteria.sort((one, other) =>
    compareNumbers(String(one.meta.criteriaNumber), String(other.meta.criteriaNumber)),
  )
}

/** What a cycle's people say of themselves, or what their mentors say. */
export const ratedReport = (stage: 'feedbacks' | 'self_reflections') =>
  reportModule(
    () => ({
      criteria: [] as ResourceRecord[],
      criteriaByLevel: [] as CriterionByLevel[],
      selectionLists: [] as ResourceRecord[],
      checklists: [] as ResourceRecord[],
      stageStatus: {} as { total?: number; started?: number; finished?: number },
      /** The time in seconds, the score from 0 to 1. */
      stageStats: {} as {
        total?: number
        finished?: number
        time_average?: number | null
        score_average?: number | null
      },
      users: [] as ResourceRecord[],
      usersMeta: {} as { total_count?: number },
      recurrences: [] as Record<string, unknown>[],
      developmentData: [] as Record<string, unknown>[],
      firstUserDevelopmentData: [] as Record<string, unknown>[],
      secondUserDevelopmentData: [] as Record<string, unknown>[],
      firstUserSearchData: [] as ResourceRecord[],
      secondUserSearchData: [] as ResourceRecord[],
    }),
    (into) => {
      const ask =
        (what: string) =>
        ({ cycleId, params }: Asked): [string, Query?] => [
          `${path`reports/cycles/${cycleId}/growth_processes/`}${stage}/${what}`,
          params,
        ]
      return {
        fetchCriteria: into(ask('criteria'), { criteria: records('criteria') }),
        fetchCriteriaByLevel: into(ask('criteria_by_level'), { criteriaByLevel: byNumber }),
        fetchSelectionLists: into(ask('selection_lists'), { selectionLists: records('questions') }),
        fetchChecklists: into(ask('checklists'), { checklists: records('questions') }),
        fetchStageStatus: into(ask('stage_status'), { stageStatus: meta }),
        fetchStageStats: into(ask('stats'), { stageStats: meta }),
        fetchUsers: into(ask('users'), { users: records(stage), usersMeta: meta }),
        fetchRecurrences: into(
          ({ cycleId, userId, groupId, params }: Asked & { userId: Id; groupId: Id }) => [
            `${path`reports/cycles/${cycleId}/growth_processes/`}${stage}${path`/users/${userId}/team_groups/${groupId}/recurrencies`}`,
            params,
          ],
          { recurrences: meta },
        ),
        fetchDevelopmentData: into(ask('developments'), { developmentData: meta }),
        fetchFirstUserDevelopmentData: into(ask('developments'), { firstUserDevelopmentData: meta }),
        fetchSecondUserDevelopmentData: into(ask('developments'), { secondUserDevelopmentData: meta }),
        fetchFirstUserSearchData: into(ask('user_selection'), { firstUserSearchData: records('users') }),
        fetchSecondUserSearchData: into(ask('user_selection'), { secondUserSearchData: records('users') }),
      }
    },
  )
