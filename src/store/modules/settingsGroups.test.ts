import { beforeEach, expect, test } from 'vitest'
import type { GroupRecord } from '@/domain/groups'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'

const { getters, commit, dispatch } = rootStore
const named = (name: string) => Object.values(getters.getGroups).find((group) => group.name === name)!
const counts = (...names: string[]) => names.map((name) => named(name).viewersCount)

async function open(...names: string[]) {
  await dispatch('requestChildren')
  await dispatch('requestChildren')
  for (const name of names) await dispatch('requestChildren', { parent: named(name) })
}

beforeEach(async () => {
  await signIn('admin')
  commit('cleanGroups')
  commit('cleanSelectedGroups')
})

test('the people of a team count in every group above it', async () => {
  await open('Ensino Fundamental', 'Anos iniciais', 'Alfabetização')
  const above = ['Ensino Fundamental', 'Anos iniciais', 'Alfabetização', 'Turma da tarde']
  expect(counts(...above)).toEqual([15, 15, 15, 1])
  const all = getters.getViewersCountRootGroup

  const people = sample.world.users.all.slice(20, 23)
  await dispatch('addUsersToGroup', { group: named('Turma da tarde'), users: people })
  expect(counts(...above)).toEqual([18, 18, 18, 4])
  await dispatch('deleteUsersToGroup', { group: named('Turma da tarde'), userIds: [people[0].id] })
  expect(counts(...above)).toEqual([17, 17, 17, 3])
  expect(getters.getViewersCountRootGroup).toBe(all + 2)

  await dispatch('deleteGroup', named('Turma da tarde'))
  expect(counts(...above.slice(0, 3))).toEqual([14, 14, 14])
  expect([named('Alfabetização').childrenCount, getters.getViewersCountRootGroup]).toEqual([3, all - 1])
})

test('every group is listed, though one is removed and one renamed between two pages', async () => {
  await dispatch('requestChildren')
  const [first, second] = Object.values(getters.getGroups).filter(({ childrenCount }) => !childrenCount)
  await dispatch('deleteGroup', first)
  await dispatch('editGroup', { id: second.id, type: 'node_groups', name: 'Zoologia' })
  while (getters.getGroupPages[''].hasMore) await dispatch('requestChildren')
  const top = sample.world.groups.all.filter(
    ({ institutionId, parentId }) => institutionId === 1 && !parentId,
  )
  expect(Object.values(getters.getGroups)).toHaveLength(top.length)
})

test('a new group joins its parent, whose other children can still be loaded', async () => {
  await open()
  const parent = named('Oficinas')
  await dispatch('addGroup', { type: 'team_groups', name: 'Oficina 0', parent_id: parent.id })
  expect(named('Oficinas').childrenCount).toBe(26)
  await dispatch('requestChildren', { parent })
  expect(getters.getGroupPages[parent.id].hasMore).toBe(true)
})

test('what was asked for an earlier tree is dropped', async () => {
  sample.next({ path: /groups$/ }, { delay: 50 })
  const late = dispatch('requestChildren')
  commit('cleanGroups')
  await expect(late).rejects.toMatchObject({ problem: 'CANCEL_ERROR' })
  expect(getters.getGroups).toEqual({})
})

test('the groups of a cycle bring its ticks along', async () => {
  const load = (parent?: GroupRecord) =>
    dispatch('requestChildren', { parent, endPointPath: 'cycles/1/mentored/groups' })
  await load()
  for (const name of ['Ensino Fundamental', 'Anos iniciais', 'Alfabetização']) {
    expect(named(name)).toMatchObject({ selected: false, indeterminate: true })
    await load(named(name))
  }
  const ids = ['Turma da manhã', 'Turma da noite', 'Turma da tarde'].map((name) => Number(named(name).id))
  expect(getters.getSelectedGroups).toEqual(ids)
  commit('deleteGroupInSelected', String(ids[0]))
  commit('pushUnselectedGroups', ids[1])
  commit('pushSelectedGroups', String(ids[2]))
  expect([getters.getSelectedGroups, getters.getUnselectedGroups]).toEqual([[ids[2]], [ids[1]]])
})
