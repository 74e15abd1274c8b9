import type { Query } from '@/services/http'
import { meta, reportModule } from '../../../reportModule'
import { levelingReport } from './levelings'
import { ratedReport } from './ratedStages'
import { evidences, finalProject } from './works'

export type GrowthStagesType = 'feedbacks' | 'self_reflections'

interface MonthlyComments {
  cycle_date: string
  comment_type: string
  count: number
}

/** What the finished processes say by one type of stage. Rates go from 0 to 1. */
interface Statistics {
  total: number
  percentage_expired: number
  /** Unless nobody was rated. */
  development_rate: number | null
  /** How many there are in each fifth of the scale. */
  grouped_development_rates: number[]
  development_rates_by_months: Record<string, number>
  comments_by_month: MonthlyComments[]
}

const nothing: Statistics = {
  total: 0,
  percentage_expired: 0,
  development_rate: null,
  grouped_development_rates: [],
  development_rates_by_months: {},
  comments_by_month: [],
}

const report = reportModule(
  () => ({
    report: {} as { finished?: number; running?: number; not_initiated?: number },
    statistics: { feedbacks: nothing, self_reflections: nothing } as Record<GrowthStagesType, Statistics>,
    growthStagesType: 'feedbacks' as GrowthStagesType,
  }),
  (into) => ({
    fetchReport: into((params: Query) => ['reports/general/processes', params], { report: meta }),
    /** For both types at once. */
    statistics: into((params: Query) => ['statistics/processes', params], { statistics: meta }),
  }),
)

type State = ReturnType<typeof report.state>

const chosen = ({ statistics, growthStagesType }: State) => statistics[growthStagesType]

/** How far everybody's processes are, and below it the report of each stage. */
export default {
  ...report,
  getters: {
    ...report.getters,
    // Those of the chosen type
    total: (state: State) => chosen(state).total,
    percentageExpired: (state: State) => chosen(state).percentage_expired,
    developmentRate: (state: State) => chosen(state).development_rate,
    groupedDevelopmentRates: (state: State) => chosen(state).grouped_development_rates,
    developmentRatesByMonths: (state: State) => chosen(state).development_rates_by_months,
    commentsByMonth: (state: State) => chosen(state).comments_by_month,
  },
  mutations: {
    ...report.mutations,
    setGrowthStagesType: (state: State, type: GrowthStagesType) => void (state.growthStagesType = type),
  },
  modules: {
    placement: levelingReport('levelings'),
    finalEvaluation: levelingReport('final_evaluations'),
    evidences,
    finalProject,
    feedback: ratedReport('feedbacks'),
    selfReflection: ratedReport('self_reflections'),
  },
}
