import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { mayLeavePage } from '@/helpers/unsavedWork'
import '../../../testing/setup'
import FinishStageMixin from './FinishStageMixin'

test('a process is left once its pictures are in their texts, and asks about one that has failed', async () => {
  const { vm } = mount(Object.assign({}, FinishStageMixin, { render: () => null }))
  const ends: string[] = []
  const leave = () => mayLeavePage().then((mayLeave) => void ends.push(mayLeave ? 'left' : 'stayed'))
  let arrive = () => {}
  vm.ownSaves.wait(new Promise<void>((resolve) => (arrive = resolve)))
  const leaving = leave()
  await flushPromises()
  ends.push('arrived')
  arrive()
  await leaving

  vm.ownSaves.add({ flush: () => Promise.reject(), drop() {}, isUnsaved: () => true })
  for (const answer of [() => vm.stay(), () => vm.decide(true)]) {
    const leaving = leave()
    await vi.waitFor(() => expect(vm.isAsking).toBe(true))
    answer()
    await leaving
  }
  expect(ends).toEqual(['arrived', 'left', 'stayed', 'left'])
})
