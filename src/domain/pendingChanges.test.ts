import { expect, test } from 'vitest'
import { joinLines } from '@/helpers/joinTexts'
import { compared, isUndone, loaded, sent, trying, undone, write, type Item } from './pendingChanges'

const choice: Item<number> = { value: 1, confirmed: 1 }
const text: Item<string | null> = { value: null, confirmed: null }
const waiting = <I extends Item>(item: I) => ({ ...item, since: undefined })

const picked = write(choice, 2)
const putBack = undone(trying(picked), trying(picked), true)

test.each<[string, Item<number>, number, number, boolean]>([
  ['an old pick goes if nothing else was chosen', waiting(picked), 1, 2, true],
  ['a newer one of another device stays', waiting(picked), 3, 3, false],
  ['what was picked after the read goes', { ...picked, since: 200 }, 3, 2, true],
  ['what was put back is only compared', putBack, 2, 2, false],
  ['what came from here is of no other device', waiting(write(trying(picked), 3)), 2, 3, true],
  ['a copy that knows nothing of what was there goes once', { value: 2, mustSync: true }, 3, 2, true],
])('%s', (_, item, theirs, value, mustSync) => {
  expect(isUndone(item)).toBe(item === putBack)
  expect(compared(item, theirs, 100)).toMatchObject({ value, mustSync, confirmed: theirs })
})

test.each<[string, string | null, string | null, string | null, boolean]>([
  ['a\nb', 'a', 'a\nc', 'a\nb\nc', true],
  ['a', null, null, 'a', true],
  ['', 'a', 'a', '', true],
  ['a', 'a', 'c', 'c', false],
])('the text %j over %j meets %j', (value, confirmed, theirs, joined, mustSync) => {
  // The clock was set back since it was begun.
  const item: Item<string | null> = { value, confirmed, mustSync: true, since: 200 }
  expect(compared(item, theirs, 100, joinLines)).toMatchObject({ value: joined, mustSync })
})

test('a text is as old as what it goes on with, until the server has read it', () => {
  const typed = write(text, 'a', 50)
  expect([typed.since, write(typed, 'ab', 90).since]).toEqual([50, 50])
  expect(write(sent(typed, typed), 'abc', 90).since).toBe(90)
  expect(write({ ...typed, since: undefined }, 'ab', 90).since).toBeUndefined()
})

test('what was put back gives way to what is read after that, and nothing else that waits', () => {
  expect([putBack, picked].map((item) => loaded(item, item))).toEqual([undefined, picked])
  expect(loaded(putBack, picked)).toBe(putBack)
})
