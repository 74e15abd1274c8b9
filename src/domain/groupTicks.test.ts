/*
 * Builds small trees by hand, runs them through ticking, loading and saving, and checks what each
 * group then shows and which ids hold a decision. Each step returns a new map of ticks that the
 * next one takes in, so earlier states such as `none` or `stored` stay as they were and can be
 * compared with later ones. Group 1 is the top of each tree, and its children count from 10.
 */
import { expect, test } from 'vitest'
import {
  changedTicks,
  hasNewTicks,
  leavingGroups,
  markGroups,
  restoreGroup,
  storeTicks,
  takeUpGroups,
  tickedIds,
  tickGroups,
  type TickedGroup,
  type Ticks,
} from './groupTicks'

/** Group 1 with children from 10 on. */
function build(count: number, more: Partial<TickedGroup> = {}): TickedGroup {
  // The children take over `selected`, but neither `indeterminate` nor `hasMore`.
  const children = Array.from({ length: count }, (_, index) => ({
    id: 10 + index,
    path: [1, 10 + index],
    children: [],
    selected: more.selected,
  }))
  return { id: 1, path: [1], children, ...more }
}

/**
 * Without a parent the map is empty, so the ticks above the group aren't worked out anew and its
 * children can't come to speak for it.
 */
const tick = (ticks: Ticks, group: TickedGroup, on: boolean, [parent]: TickedGroup[] = []) =>
  tickGroups(ticks, [group], on, new Map(parent && [[parent.id, parent]]))

/**
 * With no children to ask, the mark of the group has to come from the ticks alone.
 */
const closed = (group: TickedGroup): TickedGroup => ({ ...group, children: [] })

/**
 * "part off on on +1 -10" gives the marks of the group and of up to three children, then the ids
 * ticked and unticked. An id whose tick is null is in neither list.
 */
function show(ticks: Ticks, group: TickedGroup) {
  const marks = markGroups(ticks, [group])
  const lines = [group, ...group.children.slice(0, 3)].map(({ id }) => marks.get(id))
  const list = (on: boolean) => tickedIds(ticks, on).sort().join()
  return `${lines.join(' ')} +${list(true)} -${list(false)}`
}

const none: Ticks = new Map()

test('a ticked group stands for all below it, and its children for the group once they are alike', () => {
  const group = build(3)
  const [first, second, third] = group.children
  let ticks = tick(none, group, true)
  expect(show(ticks, group)).toBe('on on on on +1 -')
  // Group 1 keeps its tick and 10 becomes the exception, so 11 and 12 still follow the group.
  ticks = tick(ticks, first, false, [group])
  expect(show(ticks, group)).toBe('part off on on +1 -10')
  ticks = tick(ticks, first, true, [group])
  expect(show(ticks, group)).toBe('on on on on +1 -')

  // With the third child all are on: their own ticks are removed, and 1 gets one that keeps theirs
  // in its `children`.
  ticks = [first, second, third].reduce((all, child) => tick(all, child, true, [group]), none)
  expect(show(ticks, group)).toBe('on on on on +1 -')
  expect(show(tick(ticks, group, false), group)).toBe('off off off off + -1,10,11,12')

  const single = build(1)
  // Once the only child is off, the tick of 1 turns from true to null, which is why 1 is in
  // neither list.
  ticks = tick(tick(none, single, true), single.children[0], false, [single])
  expect(show(ticks, single)).toBe('off off + -10')
})

test('children that are still to come keep what was decided above them', () => {
  const group = build(20, { hasMore: true })
  const [first] = group.children
  expect(show(tick(none, first, true, [group]), group)).toBe('part on off off +10 -')
  const ticks = tick(tick(none, group, true), first, false, [group])
  expect(show(ticks, group)).toBe('part off on on +1 -10')
})

test('a team that was ticked in a search shows in its closed group, until that is ticked itself', () => {
  const group = build(3)
  // No parent is passed, but the path [1, 10] in the tick is enough for the closed group to show
  // 'part'.
  let ticks = tick(none, { ...group.children[0] }, true)
  expect(show(ticks, closed(group))).toBe('part +10 -')
  expect(show(ticks, group)).toBe('part on off off +10 -')
  // Ticking 1 drops the ticks that have 1 in their path, so 10 is forgotten. Closed, the group has
  // no children to name when it is unticked.
  ticks = tick(tick(ticks, closed(group), true), closed(group), false)
  expect(show(ticks, closed(group))).toBe('off + -1')
})

test('what the server has ticked counts until somebody unticks it', () => {
  const group = build(3, { selected: true })
  let ticks = takeUpGroups(none, [group])
  expect(show(ticks, closed(group))).toBe('on +1 -')
  // The children arrive as `selected`, but the "off" of 1 in their path keeps them from being
  // taken up.
  ticks = takeUpGroups(tick(ticks, closed(group), false), group.children)
  expect(show(ticks, group)).toBe('off off off off + -1')
})

test('what the server has ticked does not come back once all its children are unticked', () => {
  const group = build(2, { selected: true })
  const ticks = group.children.reduce(
    (all, child) => tick(all, child, false, [group]),
    takeUpGroups(none, [group]),
  )
  // The tick of 1 is null by now, not gone, so it is found and the server's `selected` is passed
  // over.
  expect(show(takeUpGroups(ticks, [group]), group)).toBe('off off off + -10,11')
})

test('what the server has half ticked stays so until somebody decides', () => {
  const group = build(2)
  // Where both flags are set, `indeterminate` decides: the tick becomes null.
  group.children[0].indeterminate = true
  group.children[0].selected = true
  const old = takeUpGroups(none, group.children)
  expect(show(old, group)).toBe('part part off + -')
  // The null of 1 is set anew without `isOld` when its children are off. If it were still old, the
  // closed group would go on showing 'part'.
  const emptied = group.children.reduce(
    (all, child) => tick(all, child, false, [group]),
    takeUpGroups(old, [{ ...group, indeterminate: true }]),
  )
  expect(show(emptied, closed(group))).toBe('off + -10,11')
  const ticks = tick(old, group, true)
  expect(show(ticks, group)).toBe('on on on +1 -')
  expect(show(tick(ticks, group, false), group)).toBe('off off off + -1,10,11')
})

test('an id that came without its place finds it when its group is loaded', () => {
  const group = build(2)
  // The path [10] names no group above, so 1 can't know of it. Taking up the children makes it [1,
  // 10] and keeps the decision.
  const ticks: Ticks = new Map([[10, { path: [10], on: true }]])
  expect(show(ticks, closed(group))).toBe('off +10 -')
  expect(show(takeUpGroups(ticks, group.children), closed(group))).toBe('part +10 -')
})

test('whoever unticks groups is told of those that took part, and can leave each as it was', () => {
  const team = (id: number, selected: boolean) => ({ id, path: [1, 2, id], children: [], selected })
  const [first, second, apart] = [team(10, true), team(11, true), team(12, false)]
  const group = { id: 2, path: [1, 2], children: [first, second, apart], indeterminate: true }
  const root = { id: 1, path: [1], children: [group], indeterminate: true }
  const known = new Map<number, TickedGroup>(
    [root, group, first, second, apart].map((each) => [each.id, each]),
  )
  const change = (ticks: Ticks, on: boolean, ...groups: TickedGroup[]) => tickGroups(ticks, groups, on, known)
  // Children get their marks before their group, so the order is 10, 11, 12, 2, 1.
  const marks = (ticks: Ticks) => [...markGroups(ticks, [root]).values()].join(' ')

  const stored = takeUpGroups(none, [...known.values()])
  expect([hasNewTicks(stored, stored), leavingGroups(stored, stored)]).toEqual([false, []])

  // Ticking 12 leaves one tick on 1 for the whole branch, and 12 then goes off below it. It was
  // off in `stored` too, so no group leaves.
  const single = change(change(stored, true, apart), false, apart)
  expect(leavingGroups(single, stored)).toEqual([])

  // Groups 1 and 2 turn null here and are passed over, so the two teams are named themselves.
  const both = change(change(stored, false, first), false, second)
  expect([hasNewTicks(both, stored), leavingGroups(both, stored)]).toEqual([true, [10, 11]])
  const back = restoreGroup(both, stored, 10)
  expect([leavingGroups(back, stored), marks(back)]).toEqual([[11], 'on off off part part'])

  // 2, 10 and 11 all go off, and 2 is the topmost of them.
  const whole = change(stored, false, group)
  expect(leavingGroups(whole, stored)).toEqual([2])
  const restored = restoreGroup(whole, stored, 2)
  expect([hasNewTicks(restored, stored), marks(restored)]).toEqual([false, marks(stored)])

  // Saving turns the null of 1 and 2 into "off", so ticking 2 and unticking it later takes nobody
  // out.
  const saved = storeTicks(both)
  expect([hasNewTicks(both, saved), leavingGroups(both, saved)]).toEqual([false, []])
  const later = change(change(both, true, group), false, group)
  expect(leavingGroups(later, saved)).toEqual([])
  const chosen = change(both, true, group)
  expect(leavingGroups(change(chosen, false, first), storeTicks(chosen))).toEqual([10])
})

test('a save sends what was ticked and unticked here, with all below it', () => {
  const group = build(3, { indeterminate: true })
  const [first, second, third] = group.children
  first.selected = second.selected = true
  const stored = takeUpGroups(none, [group, ...group.children])
  const sent = (ticks: Ticks, before = stored) => {
    const changed = changedTicks(ticks, before)
    return [true, false].map((on) => tickedIds(changed, on).sort().join()).join(' -')
  }
  expect(sent(stored)).toBe(' -')
  expect(sent(tick(stored, first, false, [group]))).toBe(' -10')
  // Others may have taken out the first two meanwhile.
  const full = tick(stored, third, true, [group])
  expect(show(full, group)).toBe('on on on on +1 -')
  // The tick of 1 stands for its three children. As 10 and 11 were on before, it is spread over
  // them, and only 12 differs from `stored`.
  expect(sent(full)).toBe('12 -')
  expect(sent(tick(full, second, false, [group]))).toBe('12 -11')
  // Who ticks the group itself means all of it.
  const whole = tick(stored, group, true)
  expect(sent(whole)).toBe('1 -')
  // 12 was off before and is no change in itself, but it goes along because 1 would otherwise
  // decide for it.
  expect(sent(tick(whole, third, false, [group]))).toBe('1 -12')

  const saved = storeTicks(tick(whole, third, false, [group]))
  const again = tick(tick(whole, third, false, [group]), third, true, [group])
  // `again` has no tick for 12, but `saved` has one: the ids of both are compared, and 12 is now
  // on by way of 1.
  expect([hasNewTicks(again, saved), sent(again, saved)]).toEqual([true, '12 -'])
})
