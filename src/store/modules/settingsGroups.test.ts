import { beforeEach, expect, test, vi } from 'vitest'
import type { GroupRecord } from '@/domain/groups'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'

const { getters, commit, dispatch } = rootStore
const named = (name: string) => Object.values(getters.getGroups).find((group) => group.name === name)!
const counts = (...names: string[]) => names.map((name) => named(name).viewersCount)

const search = (text: string) => dispatch('requestGroups', { params: { 'filter[name][like]': `%${text}%` } })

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
  const team = named('Turma da tarde')
  for (const person of people) await dispatch('addUsersToGroup', { group: team, users: [person] })
  expect(counts(...above)).toEqual([18, 18, 18, 4])
  await dispatch('deleteUsersToGroup', { group: named('Turma da tarde'), userIds: [people[0].id] })
  expect(counts(...above)).toEqual([17, 17, 17, 3])
  expect(getters.getViewersCountRootGroup).toBe(all + 2)

  await dispatch('deleteGroup', named('Turma da tarde'))
  expect(counts(...above.slice(0, 3))).toEqual([14, 14, 14])
  expect([named('Alfabetização').childrenCount, getters.getViewersCountRootGroup]).toEqual([3, all - 1])
})

test('a team that only a search has found counts where it stands', async () => {
  await dispatch('requestChildren')
  await search('Oficina 5')
  commit('pushSelectedGroups', named('Oficina 5').id)
  await dispatch('deleteGroup', named('Oficina 5'))
  expect(getters.getSelectedGroups).toEqual([])
  expect(named('Oficinas')).toMatchObject({ childrenCount: 24, viewersCount: 4 })
})

test('an answer from before a change undoes nothing', async () => {
  await open()
  await search('oficina')
  const asked = sample.requests.length
  const [removed, renamed, joined] = [1, 2, 3].map((number) => named(`Oficina ${number}`))
  let answer = () => {}
  const until = new Promise<void>((resolve) => (answer = resolve))
  for (const path of [/groups$/, /groups.\d+$/]) sample.next({ path }, { until })
  const late = [search('oficina'), dispatch('requestGroup', renamed.id)] as const
  await vi.waitFor(() => expect(sample.requests).toHaveLength(asked + late.length))

  await dispatch('deleteGroup', removed)
  await dispatch('editGroup', { id: renamed.id, type: 'team_groups', name: 'Oficina de música' })
  await dispatch('addUsersToGroup', { group: joined, users: [sample.world.users.all[20]] })
  const { getGroups, getViewersCountRootGroup } = getters
  answer()
  const [found, group] = await Promise.all(late)
  expect(getters.getGroups).toEqual(getGroups)
  expect(getters.getViewersCountRootGroup).toBe(getViewersCountRootGroup)
  expect(found.records.map(({ id }) => id)).not.toContain(removed.id)
  expect(group).toMatchObject({ name: 'Oficina de música', path: 'Oficinas / Oficina de música' })
})

test('every group is listed, though one is removed and one renamed between two pages', async () => {
  await dispatch('requestChildren')
  const [first, second] = Object.values(getters.getGroups).filter(({ childrenCount }) => !childrenCount)
  await dispatch('deleteGroup', first)
  await dispatch('editGroup', { id: second.id, type: 'node_groups', name: 'Zoologia' })
  await search('Várzea')
  await dispatch('editGroup', { id: named('Unidade Várzea').id, type: 'node_groups', name: 'Ateliê' })
  while (getters.getGroupPages[''].hasMore) await dispatch('requestChildren')
  const top = sample.world.groups.all.filter(
    ({ institutionId, parentId }) => institutionId === 1 && !parentId,
  )
  expect(Object.values(getters.getGroups)).toHaveLength(top.length)
})

test('every group is listed, though colleagues remove some of those before', async () => {
  await dispatch('requestChildren')
  const gone = Object.values(getters.getGroups).filter(({ childrenCount }) => !childrenCount)
  for (const { id } of gone.slice(0, 2)) sample.world.groups.remove({ id: Number(id) })
  while (getters.getGroupPages[''].hasMore) await dispatch('requestChildren')
  const top = sample.world.groups
    .where('parentId', null)
    .filter(({ institutionId }) => institutionId === 1)
    .map(({ id }) => String(id))
  expect(Object.keys(getters.getGroups)).toEqual(expect.arrayContaining(top))
})

test('what a colleague deletes loses its tick, in the tree or not', async () => {
  const [kept, gone] = ['Mentoria', 'Turma única'].map((name) => sample.world.groups.where('name', name)[0])
  commit('setSelectedGroups', [kept.id, gone.id])
  sample.world.groups.remove(gone)
  await dispatch('dropDeletedTicks')
  expect(getters.getSelectedGroups).toEqual([kept.id])
})

test('a new group joins its parent, whose other children can still be loaded', async () => {
  await open()
  const parent = named('Oficinas')
  await dispatch('addGroup', { type: 'team_groups', name: 'Oficina 0', parent_id: parent.id })
  expect(named('Oficinas').childrenCount).toBe(26)
  await dispatch('requestChildren', { parent })
  expect(getters.getGroupPages[parent.id].hasMore).toBe(true)
})

test('a group whose creation got no answer is made once, and takes the name that is typed next', async () => {
  await open()
  const parent = named('Oficinas')
  const add = (name: string) => dispatch('addGroup', { type: 'team_groups', name, parent_id: parent.id })
  sample.next({ method: 'POST', path: /groups$/ }, { lose: true })
  await expect(add('')).rejects.toMatchObject({ problem: 'NETWORK_ERROR' })
  await expect(add('Oficina de música')).resolves.toMatchObject({ name: 'Oficina de música' })
  expect(sample.world.groups.where('parentId', Number(parent.id))).toHaveLength(26)
})

test('lists that stand open follow what colleagues add, rename and remove', async () => {
  await open('Ensino Fundamental')
  const { groups } = sample.world
  const child = Object.values(getters.getGroups).find(
    ({ ancestry }) => ancestry === named('Ensino Fundamental').id,
  )!
  const empty = Object.values(getters.getGroups).find(
    ({ childrenCount, viewersCount }) => !childrenCount && !viewersCount,
  )!
  groups.remove(groups.get(Number(empty.id)))
  groups.update(groups.get(Number(child.id)), { name: 'Novo nome' })
  const { id } = groups.add({ ...groups.get(Number(child.id)), id: undefined, name: 'Nova' })
  await dispatch('followGroups')
  expect(getters.getGroups[empty.id]).toBeUndefined()
  expect([getters.getGroups[child.id].name, getters.getGroups[id].name]).toEqual(['Novo nome', 'Nova'])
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
  expect(getters.hasUnsavedGroups).toBe(false)
  commit('deleteGroupInSelected', String(ids[0]))
  commit('pushUnselectedGroups', ids[1])
  commit('pushSelectedGroups', String(ids[2]))
  expect([getters.getSelectedGroups, getters.getUnselectedGroups]).toEqual([[ids[2]], [ids[1]]])
  expect([getters.hasUnsavedGroups, getters.getLeavingGroups]).toEqual([true, [ids[1]]])
  commit('storeGroupTicks')
  expect([getters.hasUnsavedGroups, getters.getLeavingGroups]).toEqual([false, []])
})

test('a save of groups leaves alone what a colleague has decided meanwhile, and then shows it', async () => {
  const endPointPath = 'cycles/1/mentored/groups'
  const load = (parent?: GroupRecord) => dispatch('requestChildren', { parent, endPointPath })
  await load()
  for (const name of ['Ensino Fundamental', 'Anos iniciais', 'Alfabetização']) await load(named(name))
  const [morning, evening, support] = ['manhã', 'noite', 'apoio'].map((name) =>
    Number(named(`Turma ${name === 'apoio' ? 'de' : 'da'} ${name}`).id),
  )
  const place = { cycleId: 1, userRoleInCycle: 'mentored' as const }
  await dispatch('addGroupsToCycle', { ...place, groupIds: [], excludedIds: [morning] })

  commit('pushUnselectedGroups', evening)
  commit('pushSelectedGroups', support)
  expect(getters.getGroupChanges).toEqual({ groupIds: [support], excludedIds: [evening] })
  // What isn't saved yet stays.
  await dispatch('followGroups', { endPointPath })
  expect(getters.hasUnsavedGroups).toBe(true)
  await dispatch('addGroupsToCycle', { ...place, ...getters.getGroupChanges })
  commit('storeGroupTicks')
  expect(getters.getSelectedGroups).toContain(morning)
  await dispatch('followGroups', { endPointPath })
  expect(getters.getSelectedGroups).toEqual([Number(named('Turma da tarde').id), support])
  expect(getters.hasUnsavedGroups).toBe(false)
})
