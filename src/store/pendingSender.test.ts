import { afterEach, expect, test, vi } from 'vitest'
import { failed, undone, write, type Item } from '@/domain/pendingChanges'
import { dropSaves, settleSaves } from '@/helpers/autosave'
import { joinLines } from '@/helpers/joinTexts'
import { createSender } from './pendingSender'

interface Entry extends Item<string | number | null> {
  id: string
}

afterEach(() => void dropSaves())

/** The same history for the same seed. */
function createDice(seed: number) {
  let state = seed * 7919 + 1
  const roll = () => (state = (state * 1103515245 + 12345) & 0x7fffffff) / 0x7fffffff
  for (let i = 0; i < 5; i++) roll()
  return roll
}

/** Answers come in any order, or not at all; what was asked may have been done all the same. */
function openLine(roll: () => number) {
  const asked: (() => void)[] = []
  const line = {
    isReliable: false,
    send: (work: () => void) =>
      new Promise<void>((resolve, reject) => {
        asked.push(() => {
          const luck = line.isReliable ? 1 : roll()
          if (luck > 0.2) work()
          if (luck > 0.4) resolve()
          else reject(new Error('no answer'))
        })
      }),
    async answer() {
      asked.splice(Math.floor(roll() * asked.length), 1)[0]?.()
      for (let i = 0; i < 12; i++) await Promise.resolve()
    },
  }
  return line
}

test('on the worst line the server ends up with what is shown, and no text is lost', async () => {
  for (let seed = 1; seed <= 500; seed++) {
    const roll = createDice(seed)
    const line = openLine(roll)
    const server: Record<string, Entry['value']> = {}
    const items = new Map<string, Entry>()
    const underway = new Set<string>()
    const sender = createSender<Entry>({
      memory: {
        all: () => [...items.values()],
        find: (id) => items.get(id),
        keep: (item) => void items.set(item.id, item),
        forget: (gone) => gone.forEach(({ id }) => items.delete(id)),
      },
      read: async ({ id }) => ({ value: server[id] ?? null }),
      joinOf: ({ id }) => (id.startsWith('text') ? joinLines : undefined),
      async deliver({ id, value }) {
        expect(underway, 'one request at a time for each item').not.toContain(id)
        underway.add(id)
        await line.send(() => void (server[id] = value)).finally(() => underway.delete(id))
      },
      fail(asked) {
        const item = items.get(asked.id)!
        const isText = typeof asked.value === 'string'
        items.set(item.id, isText ? failed(item) : undone(item, asked, true))
      },
    })
    const change = (id: string, value: Entry['value']) => {
      items.set(id, write(items.get(id) ?? { id, value: null, confirmed: null }, value))
      sender.take(id)
    }

    const typed: Record<string, string> = {}
    for (let step = 0; step < 40; step++) {
      const [dice, end] = [roll(), roll() < 0.5 ? 'a' : 'b']
      if (dice < 0.2) change(`level ${end}`, step)
      else if (dice < 0.4) change(`text ${end}`, (typed[`text ${end}`] = `typed at ${step}`))
      else if (dice < 0.5) sender.flush().catch(() => {})
      else await line.answer()
    }
    line.isReliable = true
    for (let step = 0; step < 100; step++) {
      if (step % 20 === 0) sender.flush().catch(() => {})
      await line.answer()
    }
    const chosen = [...items.values()].filter(({ value }) => value !== null)
    const shown = Object.fromEntries(chosen.map(({ id, value }) => [id, value]))
    expect({ ...server, seed }).toEqual({ ...shown, seed })
    expect({ ...shown, seed }).toMatchObject({ ...typed, seed })
  }
})

test('what is left on the device as the session ends stays there, whatever was on its way', async () => {
  const items = new Map<string, Entry>()
  let kept: Entry[] = []
  let refuse = () => {}
  const sender = createSender<Entry>({
    memory: {
      all: () => [...items.values()],
      find: (id) => items.get(id),
      keep: (item) => void items.set(item.id, item),
      forget: (gone) => gone.forEach(({ id }) => items.delete(id)),
    },
    read: async () => ({ value: null }),
    joinOf: () => joinLines,
    keepWaiting: (waiting) => ((kept = waiting), true),
    deliver: () => new Promise((_, reject) => (refuse = () => reject(new Error('401')))),
    fail() {},
  })
  items.set('text', write<Entry>({ id: 'text', value: null }, 'Da noite'))
  sender.take('text')
  const settled = settleSaves()
  await vi.waitFor(() => expect(items.get('text')!.tried).toHaveLength(1))
  dropSaves()
  refuse()
  await settled
  expect(kept).toMatchObject([{ value: 'Da noite' }])
})
