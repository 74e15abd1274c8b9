import { atRoot } from '@/services/clients'
import type { Query } from '@/services/http'
import { normalizeDocument, type NormalizedRecord } from '@/services/jsonApi'
import { reportModule } from '../../../reportModule'

type Institutions = Partial<Record<string, NormalizedRecord<{ name: string }>>>

/** By their ids. */
export default reportModule(
  () => ({ institutions: {} as Institutions }),
  (into) => ({
    fetchAll: into((params?: Query) => ['institutions', params, atRoot], {
      institutions: (document) => normalizeDocument(document).institutions as Institutions | undefined,
    }),
  }),
)
