/*
 * Checks how a change made here is settled with a value that may have changed elsewhere meanwhile.
 * A change carries the former value, the one chosen here and, after failed sends, what was tried;
 * settle weighs it against theirs by a rule. Rules nest: eachField and eachItem take the rules for
 * what lies inside them.
 */
import { expect, test } from 'vitest'
import { joinLines } from '@/helpers/joinTexts'
import {
  eachField,
  eachItem,
  joinOwn,
  keepMine,
  keepTheirs,
  mustRead,
  settle,
  type Late,
  type Rule,
} from './late'

const note = joinOwn(joinLines)

// In the third row theirs is "b", which was tried from here, so it doesn't count as another's
// choice and "c" goes. In the second, "c" is foreign: it stays, and "b" comes back as unsent.
test.each<[string, Rule<string>, Late<string>, string, object]>([
  ['an untouched one goes', keepTheirs, { was: 'a', mine: 'b' }, 'a', { value: 'b' }],
  ['a newer choice stays', keepTheirs, { was: 'a', mine: 'b' }, 'c', { value: 'c', unsent: 'b' }],
  [
    'what came from here is no other one',
    keepTheirs,
    { was: 'a', mine: 'c', tried: ['b'] },
    'b',
    { value: 'c' },
  ],
  ['without a change theirs is shown', keepTheirs, { was: 'a', mine: 'a' }, 'c', { value: 'c' }],
  [
    'after a failed try even the former value was chosen',
    keepTheirs,
    { was: 'a', mine: 'a', tried: ['b'] },
    'b',
    { value: 'a' },
  ],
  ['own texts join', note, { was: 'a', mine: 'a\nb' }, 'a\nc', { value: 'a\nb\nc' }],
  [
    'what was tried and taken out again stays out',
    note,
    { was: 'a', mine: 'a', tried: ['a\nb'] },
    'a\nb\nc',
    { value: 'a\nc' },
  ],
])('%s', (_, rule, change, theirs, settled) => {
  expect(settle(change, theirs, rule)).toEqual(settled)
})

// Both sides changed the title, so theirs stays and "b" is unsent. Example 2 was removed here and
// is unchanged there, so it goes; example 3 was added there, so it stays.
test('a record and the lists in it are joined part by part', () => {
  interface Sheet {
    title: string
    isOpen: boolean
    examples: { id: number; text: string }[]
  }
  const [one, two, three] = [1, 2, 3].map((id) => ({ id, text: `${id}` }))
  const was: Sheet = { title: 'a', isOpen: false, examples: [one, two] }
  const mine = { ...was, title: 'b', examples: [{ ...one, text: 'mine' }] }
  const theirs = { ...was, title: 'c', isOpen: true, examples: [one, two, three] }
  expect(settle({ was, mine }, theirs, eachField<Sheet>({ examples: eachItem(({ id }) => id) }))).toEqual({
    value: { title: 'c', isOpen: true, examples: [{ ...one, text: 'mine' }, three] },
    unsent: { title: 'b' },
  })
})

// Item 2 was edited here and removed there, yet it stays; item 3 was removed here and edited
// there, yet it goes.
test('in an editor of a shared record, what was typed here wins in its own field', () => {
  interface Item {
    id: number
    name: string
    text: string
  }
  const [one, two, three] = [1, 2, 3].map((id) => ({ id, name: `${id}`, text: '' }))
  const was = [one, two, three]
  const mine = [
    { ...one, name: 'mine' },
    { ...two, name: 'mine' },
  ]
  const theirs = [
    { ...one, name: 'theirs', text: 'theirs' },
    { ...three, text: 'theirs' },
  ]
  const rule = eachItem<Item>(({ id }) => id, eachField<Item>({}, keepMine))
  expect(settle({ was, mine }, theirs, rule).value).toEqual([
    { id: 1, name: 'mine', text: 'theirs' },
    { ...two, name: 'mine' },
  ])
})

test('a new order goes as long as nobody else has changed the list', () => {
  const rule = eachItem<string>((name) => name)
  expect(settle({ was: ['2', '1'], mine: ['1', '2'] }, ['2', '1'], rule).value).toEqual(['1', '2'])
})

// An item is its own key, so "A" is a new item and "a" a removed one. The order of theirs holds
// for "c", "b" and "d", while "new" still follows "b" as it does in mine.
test('texts that were changed in two places keep their places', () => {
  const rule = eachItem<string>((text) => text, keepMine)
  const change = { was: ['a', 'b', 'c'], mine: ['A', 'b', 'new', 'c'] }
  expect(settle(change, ['c', 'a', 'b', 'd'], rule).value).toEqual(['A', 'c', 'b', 'new', 'd'])
})

// The second argument, 10, is the time of the return.
test.each([
  ['a choice that was made after the return', 20, false],
  ['one that was made before it', 5, true],
  ['one that waits since a failure', undefined, true],
])('%s', (_, since, isRead) => {
  expect(mustRead(since, 10)).toBe(isRead)
})
