import { expect, test } from 'vitest'
import { storage } from '@/platform/storage'
import { beginningOf, keptChanges } from './keptChanges'
import type { RootGetters } from './typing'

test('what a page takes up of another one is on the device all the while', () => {
  const getters = { getUser: { id: 1 }, getCurrentInstitution: { id: 2 } } as RootGetters
  const beginning = beginningOf(getters, 'answers')
  const kept = () => storage.keys(beginning).flatMap((key) => storage.get(key))
  storage.set(`${beginning}gone`, [{ id: 'text' }])
  const taken: unknown[] = []
  keptChanges(getters, 'answers').takeUp(new AbortController().signal, (changes) => taken.push(...changes))
  expect([taken, kept()]).toEqual([[{ id: 'text' }], [{ id: 'text' }]])
})
