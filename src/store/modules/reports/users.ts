import type { Query } from '@/services/http'
import { meta, records, reportModule } from '../../reportModule'

export type UserStatus = 'ATIVO' | 'PENDENTE' | 'BLOQUEADO'

export interface ReportedUser {
  id: number
  /** "unconfirmed" until they have one. */
  name: string
  email: string | null
  thumbUrl?: string | null
  confirmedAt?: string | null
  lastLogin?: string | null
  meta: { status: UserStatus }
}

interface UsersStats {
  count?: number
  active?: number
  inactive?: number
  unconfirmed?: number
  min_created_at?: string
}

interface Asked {
  params: Query
}

/** Everybody in the institution. */
export default reportModule(
  () => ({
    users: [] as ReportedUser[],
    usersMeta: {} as { total_count?: number },
    usersStats: {} as UsersStats,
  }),
  (into) => ({
    fetchUsers: into(({ params }: Asked) => ['reports/users', params], {
      users: records('users'),
      usersMeta: meta,
    }),
    fetchUsersStats: into(({ params }: Asked) => ['reports/users_stats', params], { usersStats: meta }),
  }),
)
