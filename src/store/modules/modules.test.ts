import { afterEach, expect, test, vi } from 'vitest'
import { rootStore } from '@/store'
import { modules } from '.'
import { areaModules } from './areas'

const { getters, commit, dispatch } = rootStore

afterEach(() => void vi.useRealTimers())

test('no two modules answer to the same name', () => {
  const kinds = ['getters', 'mutations', 'actions'] as const
  const open = Object.values({ ...modules, ...areaModules }).filter((module) => !('namespaced' in module))
  const names = open.flatMap((module: Partial<Record<(typeof kinds)[number] | 'modules', object>>) =>
    kinds.flatMap((kind) => Object.keys(module[kind] ?? {}).map((name) => `${kind}/${name}`)),
  )
  expect(names.filter((name, index) => names.indexOf(name) !== index)).toEqual([])
})

test('alerts go together, five seconds after the newest', async () => {
  vi.useFakeTimers()
  const raise = (html: string) => dispatch('newAlert', { context: 'neutral', html })
  const shown = () => getters.getAlerts.map(({ html }) => html)
  await raise('1')
  vi.advanceTimersByTime(3000)
  await raise('2')
  vi.advanceTimersByTime(4999)
  expect(shown()).toEqual(['2', '1'])
  vi.advanceTimersByTime(1)
  expect(shown()).toEqual([])
})

test('what is said of an institution is laid over it; another one starts anew', () => {
  const list = { 1: { id: '1', type: 'institutions', attributes: { name: 'Um', city: 'Recife' } } }
  commit('setInstitutionList', list as never)
  commit('setInstitution', { id: 1, name: 'Um', city: 'Recife' })
  commit('setInstitution', { subdomainAlias: 'um' })
  expect(getters.getCurrentInstitution).toMatchObject({ id: 1, city: 'Recife', subdomainAlias: 'um' })
  expect(getters.getInstitutionList[1].attributes).toMatchObject({ name: 'Um', subdomainAlias: 'um' })
  commit('setInstitution', { id: 2, name: 'Dois' })
  expect(getters.getCurrentInstitution).toMatchObject({ name: 'Dois', city: null, subdomainAlias: null })
})
