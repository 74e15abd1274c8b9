import { sameId } from '@/helpers/ids'
import type { NormalizedIndex, NormalizedRecord } from '@/services/jsonApi'

// Modules that keep the whole document of a list answer for whatever came along with it.

/** By ascending ids, in whatever order the server sent them. */
export const recordsOf = (index: NormalizedIndex, type: string) => Object.values(index[type] ?? {})

export const linkOf = ({ relationships }: NormalizedRecord, name: string) =>
  [relationships?.[name]?.data ?? []].flat()[0]?.id

/** The people who take part in an institution. Users and their roles have to come along. */
export function findTeachers(index: NormalizedIndex, institutionId: number | string | null) {
  const viewers = recordsOf(index, 'roles').filter(
    (role) => role.attributes.name === 'viewer' && sameId(linkOf(role, 'institution'), institutionId),
  )
  const ids = new Set(viewers.map((role) => linkOf(role, 'user')))
  return recordsOf(index, 'users').filter(({ id }) => ids.has(id))
}
