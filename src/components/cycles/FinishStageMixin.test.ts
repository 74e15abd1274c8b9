import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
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

test('a process is left once its pictures are in their texts, and stays for one that has failed', async () => {
  const { vm } = open()
  const ends: string[] = []
  const leave = () => mayLeavePage().then((mayLeave) => void ends.push(mayLeave ? 'left' : 'stayed'))
  const bring = async () => {
    let arrive = () => {}
    vm.ownSaves.wait(new Promise<void>((resolve) => (arrive = resolve)))
    const leaving = leave()
    await Promise.resolve()
    ends.push('arrived')
    arrive()
    await leaving
  }
  await bring()
  vm.ownSaves.add({ flush: () => Promise.reject(), drop() {}, isUnsaved: () => true })
  await bring()
  // Whoever was told may go.
  await leave()
  expect(ends).toEqual(['arrived', 'left', 'arrived', 'stayed', 'left'])
  expect(rootStore.getters.getAlerts.map(({ html }) => html)).toContain('Não foi possível enviar a imagem.')
})
