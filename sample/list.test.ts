import { afterAll, expect, test } from 'vitest'
import { startSample } from './server'
import { signIn } from './testClient'

const sample = await startSample({ quiet: true })
const { get, list } = await signIn(sample, 'admin')
const people = 'institutions/1/users'
const names = async (query: string) =>
  (await list(`${people}?${query}`)).body.data.map(({ attributes }) => attributes.name)

afterAll(() => sample.close())

test('a list is read to its end by its own links, each record once', async () => {
  const { body: whole } = await list(people)
  const ids: string[] = []
  let next: string | null = `${people}?sort=-name,id&page[size]=20&fields[users]=name,email`
  while (next) {
    const { body } = await list(next)
    expect(Object.keys(body.data[0].attributes)).toEqual(['name', 'email'])
    ids.push(...body.data.map(({ id }) => id))
    next = body.links.next
  }
  expect(ids.length).toBeGreaterThan(45)
  expect(ids.length).toBe(whole.meta.total_count)
  expect(new Set(ids)).toEqual(new Set(whole.data.map(({ id }) => id)))
})

test.each([
  ['filter[name][like]=%25AGATA%25', ['Ágata Ribeiro']],
  ['filter[name][like]=%25%25AGATA%25%25', ['Ágata Ribeiro']],
  ['filter[name][like]=ana%25', ['Ana Beatriz Vasconcelos de Oliveira']],
  ['filter[name,email][like]=%25professor@%25', ['Rafael Tavares']],
  ['filter[name][like]=ta%25s', ['Talita Barros']],
  ['filter[roles.name][in]=super_admin,gestor&sort=name', ['Otávio Brandão', 'Vera Lúcia Monteiro']],
  ['filter[id][in]=1,2,6&filter[id][nin]=2&filter[name][ne]=Rafael Tavares', ['Helena Albuquerque']],
  ['filter[id][in]=', []],
  ['filter[id][ge]=2&filter[id][le]=3&sort=-id', ['Vera Lúcia Monteiro', 'Beatriz Sampaio']],
  ['filter[confirmed_at][isnull]=&page[size]=1', ['pendente']],
  ['filter[confirmed_at][notnull]=&sort=name&page[size]=3', ['3º Ano B', 'Adriana Lopes', 'Ágata Ribeiro']],
  ['filter[confirmed_at][ge]=2999-01-01', []],
])('%s', async (query, expected) => {
  expect(await names(query)).toEqual(expected)
})

test('included records come once, along whichever path they are reached', async () => {
  const { body } = await list(`${people}?include=roles.institution,roles.user.roles,&filter[id][in]=6,7`)
  const keys = body.included!.map(({ type, id }) => `${type}/${id}`)
  expect(keys).toEqual(['roles/6', 'institutions/1', 'roles/7'])
  expect(body.data[0].relationships).toEqual({ roles: { data: [{ id: '6', type: 'roles' }] } })
})

test.each(['filter[password][like]=a%25', 'sort=password', 'include=sessions', 'filter[name][near]=a'])(
  '%s is refused',
  async (query) => {
    expect((await get(`${people}?${query}`)).status).toBe(400)
  },
)
