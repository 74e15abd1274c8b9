import { expect, test } from 'vitest'
import { groupsQuery } from './groupsQuery'

test('a team that was taken out of a ticked group stays out, and no tick lets all through', () => {
  expect(groupsQuery({ selectedGroupIds: [1, 5], unselectedGroupIds: [2] })).toEqual({
    'filter[group_ids][in]': '1,5',
    'filter[group_ids][nin]': '2',
  })
  expect(groupsQuery({ selectedGroupIds: [], unselectedGroupIds: [2] })).toEqual({
    'filter[group_ids][in]': '',
  })
})
