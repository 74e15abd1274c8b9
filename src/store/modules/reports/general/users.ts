import type { Query } from '@/services/http'
import { meta, reportModule } from '../../../reportModule'

interface UsersReport {
  total_users?: number
  total_bloqued_users?: number
  total_not_activeted_users?: number
  total_activeted_users?: number
  /** When the first one came. */
  min_created_at?: string
}

/** How many people there are. */
export default reportModule(
  () => ({ report: {} as UsersReport }),
  (into) => ({ fetchReport: into((params: Query) => ['reports/general/users', params], { report: meta }) }),
)
