import { expect, test } from 'vitest'
import { rootStore } from '@/store'
import { signIn } from '../../../testing/setup'

const { dispatch, commit, getters } = rootStore
const names = () => getters['genericResources/getAll'].map(({ name }) => name)

test('a list with a path of its own is read with both queries, and can be changed', async () => {
  await signIn('admin')
  await dispatch('genericResources/fetchAll', {
    type: 'users',
    path: 'users?filter[name][like]=%25lopes%25',
    params: { 'fields[users]': 'name' },
  })
  const [adriana] = getters['genericResources/getAll']
  expect(adriana).toMatchObject({ type: 'users', name: 'Adriana Lopes' })
  expect(adriana).not.toHaveProperty('email')

  commit('genericResources/addResource', { ...adriana, id: 900, name: 'Adriana Prado' })
  commit('genericResources/editResource', { ...adriana, name: 'Adriana Lopes Dias' })
  expect(names()).toEqual(['Adriana Lopes Dias', 'Adriana Prado'])
})
