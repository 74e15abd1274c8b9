import { sameId } from '@/helpers/ids'
import { path } from '@/helpers/path'
import { atRoot } from '@/services/clients'
import type { ApiDocument, Query } from '@/services/http'
import { normalizeDocument, type NormalizedRecord } from '@/services/jsonApi'
import { linkOf, recordsOf } from '../../../normalizedLists'
import { meta, reportModule } from '../../../reportModule'

type Id = number | string
type Person = NormalizedRecord<{ name: string }>

/** Whoever has this role in the institution; what they are elsewhere doesn't count. */
const withRole = (name: string) => (document: ApiDocument, institutionId: Id) => {
  const index = normalizeDocument(document)
  const roles = recordsOf(index, 'roles').filter((role) => sameId(linkOf(role, 'institution'), institutionId))
  return recordsOf(index, 'users').filter(
    ({ id }) => roles.find((role) => linkOf(role, 'user') === id)?.attributes.name === name,
  ) as Person[]
}

const report = reportModule(
  () => ({
    meta: {} as { user_by_roles?: Record<string, number>; users_active_count?: number },
    teachers: [] as Person[],
    mentors: [] as Person[],
  }),
  (into) => ({
    fetchStats: into((params: Query = {}) => ['statistics/users', params, atRoot], { meta }),
    /** Those of one institution. */
    fetchAll: into(
      (id: Id) => [path`institutions/${id}/users`, { 'filter[name][ne]': 'unconfirmed' }, atRoot],
      { teachers: withRole('professor'), mentors: withRole('mentor') },
    ),
  }),
)

type State = ReturnType<typeof report.state>

const byRole = ({ meta }: State) => meta.user_by_roles ?? {}

/** How many people there are, in some institutions or in all. */
export default {
  ...report,
  getters: {
    ...report.getters,
    getTotal: (state: State) => Object.values(byRole(state)).reduce((sum, count) => sum + count, 0),
    getTotalByRole: byRole,
    getTotalActive: ({ meta }: State) => meta.users_active_count ?? 0,
  },
}
