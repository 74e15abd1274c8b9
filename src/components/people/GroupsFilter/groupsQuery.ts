import type { Query } from '@/services/http'

/** Each stands for all below it, but for those that were taken out. */
export interface ChosenGroups {
  selectedGroupIds: number[]
  unselectedGroupIds: number[]
}

/** Only what belongs to some groups. With none ticked, as before anybody was asked, all. */
export function groupsQuery(groups?: ChosenGroups): Query {
  const { selectedGroupIds: ids, unselectedGroupIds: without } = groups ?? {}
  return {
    'filter[group_ids][in]': ids?.join(','),
    ...(ids?.length && without?.length && { 'filter[group_ids][nin]': without.join(',') }),
  }
}
