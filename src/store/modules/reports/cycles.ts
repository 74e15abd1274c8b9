import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { HttpResult, Query } from '@/services/http'
import { meta, reportModule } from '../../reportModule'
import { sendExport } from './exports'

type Id = number | string

interface Part {
  finished: number
  not_finished: number
}

export interface CycleReport {
  header_section?: { total: number; not_started: number; started: number; finished: number }
  /** By the stage. */
  overall_section?: Record<string, Part>
  mentor_section?: Record<string, Part>
  manager_section?: Record<string, Part>
}

const report = reportModule(
  () => ({ cycleReport: {} as CycleReport }),
  (into) => ({
    fetchCycleReport: into(
      ({ cycleId, params }: { cycleId: Id; params?: Query }) => [
        path`reports/cycles/${cycleId}/growth_processes`,
        params,
      ],
      { cycleReport: meta },
    ),
  }),
)

/** How a cycle is getting on. */
export default {
  ...report,
  actions: {
    ...report.actions,
    /** The server writes it, and mails it to the user. */
    requestCycleReportExportation: (
      _: object,
      { cycleId, step }: { cycleId: Id; step: string },
    ): Promise<HttpResult> =>
      sendExport(
        apiClient.post(path`reports/cycles/${cycleId}/growth_processes/export_reports`, {
          data: { type: 'GrowthStage', attributes: { type: step } },
        }),
      ),
  },
}
