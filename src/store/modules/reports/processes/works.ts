import { path } from '@/helpers/path'
import type { ApiDocument, Query } from '@/services/http'
import type { ResourceRecord } from '@/services/jsonApi'
import { meta, records, reportModule } from '../../../reportModule'

type Id = number | string

interface Asked {
  cycleId: Id
  params?: Query
}

interface MonthOfLessons {
  /** "2026-03" */
  date: string
  total_media?: number
  total_mentored_comments?: number
  total_mentor_comments?: number
}

interface Summary {
  total?: number
  total_filtered?: number
  not_started?: number
  started?: number
  finished?: number
}

/** How far people are, from the counts of each step. */
const summary =
  (underWay: string, handedIn: string) =>
  ({ meta: list }: ApiDocument): Summary => {
    const totals = (list?.totals ?? {}) as Record<string, number | undefined>
    const count = (step: string) => totals[step] ?? 0
    return {
      total: Object.values(totals).reduce<number>((sum, one) => sum + (one ?? 0), 0),
      total_filtered: Number(list?.total_count ?? 0),
      not_started: count('locked'),
      started: count(underWay),
      finished: count('finished') + count(handedIn),
    }
  }

const statsOf = (type: string, what: string) => (asked: Asked) =>
  [`${path`reports/cycles/${asked.cycleId}/growth_processes/`}${type}/${what}`, asked.params] as [
    string,
    Query?,
  ]

const listOf = (type: string) => (asked: Asked) =>
  [`${path`reports/cycles/${asked.cycleId}/`}${type}`, asked.params] as [string, Query?]

/** What somebody has done in their other processes of the cycle. */
const othersOf =
  (type: string) =>
  ({ cycleId, growthProcessId }: { cycleId: Id; growthProcessId: Id }): [string, Query] => [
    `${path`reports/cycles/${cycleId}/recurrencies/growth_processes/${growthProcessId}/`}${type}`,
    { 'filter[growth_process.current][ne]': true },
  ]

/** The observed lessons of a cycle. */
export const evidences = reportModule(
  () => ({
    headerData: { time_average: 0, total: 0, total_comments: 0, total_finished: 0, total_media: 0 },
    evidencesChartData: [] as MonthOfLessons[],
    evidencesMetaData: {} as Summary,
    evidences: [] as ResourceRecord[],
    evidencesRecurrences: [] as ResourceRecord[],
  }),
  (into) => ({
    fetchHeaderData: into(statsOf('evidences', 'stats'), { headerData: meta }),
    fetchEvidencesChartData: into(statsOf('evidences', 'comments'), { evidencesChartData: meta }),
    fetchEvidenceData: into(listOf('evidences'), {
      evidences: records('evidences'),
      evidencesMetaData: summary('collecting', 'mentoring'),
    }),
    fetchRecurrences: into(othersOf('evidences'), { evidencesRecurrences: records('evidences') }),
  }),
)

/** Its final projects. */
export const finalProject = reportModule(
  () => ({
    headerData: {
      total: 0,
      total_evaluated: 0,
      total_finished: 0,
      total_initiated: 0,
      total_answered: 0,
      percent: 0,
    },
    finalProjectChartData: [] as { date: string; percent: number }[],
    finalProjectMetaData: {} as Summary,
    finalProject: [] as ResourceRecord[],
    finalProjectRecurrences: [] as ResourceRecord[],
  }),
  (into) => ({
    fetchHeaderData: into(statsOf('final_projects', 'stats'), { headerData: meta }),
    fetchFinalProjectChartData: into(statsOf('final_projects', 'percents'), { finalProjectChartData: meta }),
    fetchFinalProjectData: into(listOf('final_projects'), {
      finalProject: records('final_projects'),
      finalProjectMetaData: summary('answering', 'evaluating'),
    }),
    fetchRecurrences: into(othersOf('final_projects'), {
      finalProjectRecurrences: records('final_projects'),
    }),
  }),
)
