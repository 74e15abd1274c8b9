import { expect, test } from 'vitest'
import { rootStore } from '@/store'

const { dispatch, getters } = rootStore

test('teachers are narrowed down to some groups, and without any they are all back', async () => {
  const teacher = (id: string, ...groups: string[]) => ({
    id,
    type: 'users',
    attributes: {},
    relationships: { groups: { data: groups.map((group) => ({ id: group, type: 'teamGroups' })) } },
  })
  const teachers = [teacher('8', '1', '2'), teacher('3', '4'), teacher('5', '2')]
  const narrow = async (...teamGroupIds: number[]) => {
    await dispatch('reports/selects/changeTeachersByGroups', { teamGroupIds, teachers })
    return getters['reports/selects/teachers'].map(({ id }) => id)
  }
  expect(await narrow(2, 7)).toEqual(['8', '5'])
  expect(await narrow()).toEqual(['8', '3', '5'])
})
