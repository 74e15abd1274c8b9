import { beforeEach, expect, test } from 'vitest'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'

const { dispatch, getters } = rootStore
const texts = () => getters.getAlerts.map(({ html }) => html)
const levels = [{ name: 'Sim', value: 1 }]
const attributes = { name: 'Presença', description: '', inverted: false, levels }

beforeEach(async () => {
  await signIn('editora')
  await dispatch('requestScales')
  await dispatch('cleanAlerts')
})

test('a scale is created, changed and deleted, and the list follows', async () => {
  const known = getters.getScales.length
  await dispatch('addScale', attributes)
  const { id } = getters.getScales[known]
  await dispatch('updateScale', { id, ...attributes, inverted: true })
  expect(getters.getScales[known]).toMatchObject({
    attributes: { name: 'Presença', inverted: true, levels },
    relationships: { rubrics: { data: [] } },
  })
  await dispatch('requestScales')
  expect(getters.getScales[known].attributes).toEqual({ ...attributes, inverted: true })
  await dispatch('deleteScale', id)
  expect(getters.getScales).toHaveLength(known)
  expect(texts()).toEqual([
    'A escala foi apagada com sucesso.',
    'A escala foi alterada com sucesso.',
    'A escala foi criada sucesso.',
  ])
})

test('what the server refuses changes nothing, and the caller hears of it', async () => {
  const before = JSON.stringify(getters.getScales)
  const [used] = getters.getScales
  await expect(dispatch('updateScale', { id: used.id, ...attributes })).rejects.toMatchObject({ status: 422 })
  await expect(dispatch('deleteScale', used.id)).rejects.toMatchObject({ status: 422 })
  sample.next({ path: /scales$/ }, { status: 500 })
  await expect(dispatch('requestScales')).rejects.toMatchObject({ status: 500 })
  expect(JSON.stringify(getters.getScales)).toBe(before)
  expect(texts()).toEqual([])
})
