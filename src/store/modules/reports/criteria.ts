import type { Query } from '@/services/http'
import { normalizeDocument, type NormalizedIndex, type NormalizedRecord } from '@/services/jsonApi'
import { recordsOf } from '../../normalizedLists'
import { reportModule } from '../../reportModule'

/** What was said of a criterion, over all lessons. */
export type ReportedCriterion = NormalizedRecord<{
  number: string
  name: string
  description: string | null
  /** Out of five. */
  ratesAverage: number | null
}> & { meta?: { totalComments?: { positive?: number; observation?: number; negative?: number } } }

const report = reportModule(
  () => ({ normalizedCriteria: {} as NormalizedIndex }),
  (into) => ({
    list: into((params: Query = {}) => ['statistics/criteria', params], {
      normalizedCriteria: normalizeDocument,
    }),
  }),
)

/** What is observed in lessons, and how well it goes. */
export default {
  ...report,
  getters: {
    ...report.getters,
    all: ({ normalizedCriteria }: ReturnType<typeof report.state>) =>
      recordsOf(normalizedCriteria, 'criteria') as unknown as ReportedCriterion[],
  },
}
