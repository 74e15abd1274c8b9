import { reportQuery, type ReportFilter } from '@/domain/reports'
import { today } from '@/helpers/today'

interface State {
  reportStartDate: string
  reportEndDate: string
  reportGroupsFilter: ReportFilter['groups']
}

const noDates = { reportStartDate: '', reportEndDate: '' }

/** The period and the groups that one report hands on to the next. */
export default {
  belongsTo: 'institution' as const,
  state: (): State => ({ ...noDates, reportGroupsFilter: undefined }),
  getters: {
    getReportStartDate: (state: State) => state.reportStartDate,
    /** Until somebody chooses another day, it is today. */
    getReportEndDate: (state: State) => state.reportEndDate || today(),
    getReportGroupsFilter: (state: State) => state.reportGroupsFilter,
    /** What the reports on the stages of a cycle are narrowed down to. */
    getStageReportQuery: (state: State) =>
      reportQuery('updated_at', {
        start: state.reportStartDate,
        end: state.reportEndDate || today(),
        groups: state.reportGroupsFilter,
      }),
  },
  mutations: {
    setReportStartDate: (state: State, date: string) => void (state.reportStartDate = date),
    setReportEndDate: (state: State, date: string) => void (state.reportEndDate = date),
    cleanReportDates: (state: State) => void Object.assign(state, noDates),
    setReportGroupsFilter: (state: State, groups: ReportFilter['groups']) =>
      void (state.reportGroupsFilter = groups),
    clearReportGroupsFilter: (state: State) => void (state.reportGroupsFilter = undefined),
  },
}
