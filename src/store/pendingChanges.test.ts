import { expect, test, vi } from 'vitest'
import { createStore } from 'vuex'
import type { Item } from '@/domain/pendingChanges'
import { dropSaves } from '@/helpers/autosave'
import { joinLines } from '@/helpers/joinTexts'
import { pendingChanges } from './pendingChanges'

interface Answer extends Item<string | number | null> {
  id: string
}

test('an answer shows at once; a refused pick goes back, a refused text stays and goes again', async () => {
  let isDown = true
  const told: string[] = []
  const taken: unknown[] = []
  const server: Record<string, Answer['value']> = { pick: 1 }
  const store = createStore<{ changes: Record<string, Answer> }>({
    getters: { getUser: () => ({ id: 1 }), getCurrentInstitution: () => ({ id: 1 }) },
    ...pendingChanges<Answer>('answers', () => ({
      read: async ({ id }) => ({ value: server[id] ?? null }),
      joinOf: ({ id }) => (id === 'text' ? joinLines : undefined),
      async deliver({ value }) {
        if (isDown) throw { ok: false, status: 422 }
        taken.push(value)
      },
      tell: ({ id }) => void told.push(id),
    })),
  } as never)
  const shown = (id: string) => store.state.changes[id].value
  void store.dispatch('change', { change: { id: 'pick', value: 2, confirmed: 1 } })
  void store.dispatch('change', { change: { id: 'text', value: 'Sim', confirmed: null } })
  expect([shown('pick'), shown('text')]).toEqual([2, 'Sim'])
  await vi.waitFor(() => expect([shown('pick'), shown('text'), told]).toEqual([1, 'Sim', ['pick', 'text']]))
  isDown = false
  await store.dispatch('flush')
  expect(taken).toEqual(['Sim'])
  await store.dispatch('load', async () => 'records')
  expect(Object.keys(store.state.changes)).toEqual([])
  dropSaves()
})
