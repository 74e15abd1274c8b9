import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import type { GrowthStage } from '@/domain/processes'
import { mayLeavePage } from '@/helpers/unsavedWork'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'
import FinishStageMixin from './FinishStageMixin'

const open = () => mount(Object.assign({}, FinishStageMixin, { render: () => null }))

test('a page that was left leads nowhere once its stage has ended', async () => {
  await signIn('professor')
  await rootStore.dispatch('requestGrowthProcess', 3)
  const page = open()
  const isCurrent = ({ attributes }: GrowthStage) => attributes.step === 'collecting'
  const ending = page.vm.finishStage(rootStore.getters.getGrowthStages.find(isCurrent)!)
  page.unmount()
  expect(await ending).toBe(false)
  expect(sample.world.growthStages.where('processId', 3).map(({ step }) => step)).not.toContain('collecting')
})

test('a process is left once its pictures are in their texts, and asks about one that has failed', async () => {
  const { vm } = open()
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
