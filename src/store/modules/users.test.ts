import { beforeEach, expect, test } from 'vitest'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'

const { commit, dispatch, getters } = rootStore
const texts = () => getters.getAlerts.map(({ html }) => html)
const find = (name: string) => getters.getUserList.find((row) => row.name.startsWith(name))!
const statuses = () => new Map(getters.getUserList.map(({ id, status }) => [id, status]))
const byState = (status: string) => getters.getUserList.filter((row) => row.status === status)

beforeEach(async () => {
  await signIn('admin')
  await dispatch('requestUsersList')
  await dispatch('cleanAlerts')
})

test('people are listed with their role, and without a name as long as they are invited', async () => {
  const { length } = getters.getUserList
  expect(getters.getUserListLength).toBe(length)
  expect(find('Beatriz')).toMatchObject({ role: 'editor', status: 'active', email: 'editora@escola.example' })
  expect(new Set(byState('pending').map(({ name }) => name))).toEqual(new Set(['--']))

  await dispatch('requestUsersList', { params: { 'page[size]': 3 } })
  expect([getters.getUserList.length, getters.getUserListLength]).toEqual([3, length])
})

test('of all that are blocked at once, those change that the server took, and nobody who is invited', async () => {
  const users = getters.getUserList.filter(({ email }) => email !== 'admin@escola.example')
  const pending = byState('pending')
  const failing = find('Rafael')
  sample.next({ method: 'PUT', path: `/institutions/1/users/${failing.id}` }, { status: 500 })
  const changed = await dispatch('changeUsersStatus', { users, blocked: true })
  expect(texts()[0]).toContain('Alguns usuários não foram bloqueados.')
  expect(
    byState('active')
      .map(({ name }) => name)
      .sort(),
  ).toEqual(['Helena Albuquerque', failing.name])
  expect(byState('pending')).toEqual(pending)
  expect(changed.every(({ status }) => status === 'blocked')).toBe(true)
  const before = statuses()
  await dispatch('requestUsersList')
  expect(statuses()).toEqual(before)
})

test('a list that was asked for before a change shows that, too', async () => {
  const user = find('Bruna')
  let answer = () => {}
  const until = new Promise<void>((resolve) => (answer = resolve))
  const { length } = sample.requests
  sample.next({ method: 'GET', path: '/institutions/1/users' }, { until })
  const reading = dispatch('requestUsersList')
  await expect.poll(() => sample.requests.length).toBeGreaterThan(length)
  await dispatch('blockUser', user)
  answer()
  await reading
  expect(find('Bruna').status).toBe('blocked')
})

test('what still waits to be blocked ends with a change of institution', async () => {
  await signIn('rede')
  await dispatch('changeInstitution', { institutionId: 2 })
  await dispatch('requestUsersList')
  const users = byState('active').filter(({ id }) => Number(id) !== getters.getUser.id)
  expect(users.length).toBeGreaterThan(6)
  const blocking = dispatch('changeUsersStatus', { users, blocked: true })
  await dispatch('changeInstitution', { institutionId: 1 })
  expect(await blocking).toEqual([])
  const sent = sample.requests.filter(({ method, path }) => method === 'PUT' && path.includes('/users/'))
  expect(sent).toHaveLength(6)
})

test('a deletion names whoever takes part in an active cycle, as text, and deletes nobody', async () => {
  const users = [find('Aline'), find('Rafael'), find('Bruna')]
  sample.world.users.update({ id: Number(users[0].id) }, { name: '<b>Aline</b>' })
  await expect(dispatch('deleteUsers', users)).rejects.toThrow(
    'Um ou mais usuários participam de algum ciclo ativo: &lt;b&gt;Aline&lt;/b&gt; e Rafael Tavares.',
  )
  expect(find('Bruna')).toBeDefined()

  await dispatch('deleteUsers', [find('Bruna'), find('Elisa')])
  expect([find('Bruna'), find('Elisa')]).toEqual([undefined, undefined])
})

test('a deletion that is tried again is done once nobody is left', async () => {
  const users = [find('Bruna'), find('Elisa')]
  const path = /destroy$/
  sample.next({ path }, { status: 500 })
  await expect(dispatch('deleteUsers', users)).rejects.toMatchObject({ status: 500 })
  const { roles } = sample.world
  roles.where('userId', Number(users[0].id)).forEach((role) => roles.remove(role))
  await expect(dispatch('deleteUsers', users)).rejects.toMatchObject({ status: 404 })
  expect(await dispatch('findChanged', users)).toEqual([users[0]])

  sample.next({ path }, { lose: true })
  await expect(dispatch('deleteUsers', [users[1]])).rejects.toMatchObject({ ok: false })
  await dispatch('deleteUsers', [users[1]])
  expect(find('Elisa')).toBeUndefined()
})

test('nobody deletes, blocks or demotes the own account', async () => {
  const own = find('Helena')
  sample.requests.length = 0
  await expect(dispatch('deleteUsers', [find('Bruna'), own])).rejects.toThrow('seu próprio usuário')
  const change = dispatch('changeRole', { users: [find('Bruna'), own], role: 'viewer' })
  await expect(change).rejects.toThrow('sua própria permissão')
  await dispatch('changeUserStatus', { user: own, blocked: true })
  expect(texts()).toEqual(['Você não pode bloquear seu próprio usuário.'])
  expect(sample.requests).toEqual([])
})

test('whoever was invited stands in front; an address that is known adds nobody', async () => {
  const newUsers = ['nova.pessoa@escola.example', 'editora@escola.example']
  const { data } = await dispatch('registerUsers', { newUsers, role: 'editor' })
  expect(data.users.map(Boolean)).toEqual([true, false])
  expect(getters.getUserList[0]).toMatchObject({
    email: newUsers[0],
    name: '--',
    status: 'pending',
    role: 'editor',
  })
  const { link } = (await dispatch('requestInviteLink', getters.getUserList[0])).data
  expect(link).toMatch(/^http.*\/invite\//)
})

test('rows are hidden while the filter leaves nothing', () => {
  commit('setFilter', { admin: false })
  expect(getters.getUserList).toEqual([])
  commit('setFilter', { last: true, admin: false })
  expect(getters.getUserList).not.toEqual([])
})
