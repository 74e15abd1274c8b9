import type { Query } from '@/services/http'
import { meta, reportModule } from '../../../reportModule'
import { levelingReport } from './levelings'
import { ratedReport } from './ratedStages'
import { evidences, finalProject } from './works'

/** How far everybody's processes are, and below it the report of each stage. */
export default {
  ...reportModule(
    () => ({ report: {} as { finished?: number; running?: number; not_initiated?: number } }),
    (into) => ({
      fetchReport: into((params: Query) => ['reports/general/processes', params], { report: meta }),
    }),
  ),
  modules: {
    placement: levelingReport('levelings'),
    finalEvaluation: levelingReport('final_evaluations'),
    evidences,
    finalProject,
    feedback: ratedReport('feedbacks'),
    selfReflection: ratedReport('self_reflections'),
  },
}
