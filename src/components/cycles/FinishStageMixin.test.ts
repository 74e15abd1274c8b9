import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import type { GrowthStage } from '@/domain/processes'
import { mayLeavePage } from '@/helpers/unsavedWork'
import { rootStore } from '@/store'
import { advance } from '../../../sample/resources/processes'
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

test('whoever ends a stage of a process that was interrupted meanwhile is told so', async () => {
  await signIn('professor')
  await rootStore.dispatch('requestGrowthProcess', 3)
  const { growthProcesses } = sample.world
  growthProcesses.update(growthProcesses.get(3), { status: 'interrupted' })
  const isCurrent = ({ attributes }: GrowthStage) => attributes.step === 'collecting'
  expect(await open().vm.finishStage(rootStore.getters.getGrowthStages.find(isCurrent)!)).toBe(false)
  expect(rootStore.getters.getAlerts[0].html).toBe('Este processo foi interrompido.')
})

test('while a stage ends, another process that is opened can be worked on', async () => {
  await signIn('professor')
  await rootStore.dispatch('requestGrowthProcess', 3)
  const { vm } = open()
  const stage = rootStore.getters.getGrowthStages.find(({ attributes }) => attributes.step === 'collecting')!
  const ending = vm.finishStage(stage)
  expect(vm.isEndingStage).toBe(true)
  await rootStore.dispatch('requestGrowthProcess', 6)
  expect(vm.isEndingStage).toBe(false)
  await ending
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

test('after a refusal the process is read again, and whoever is shut out reads what they typed', async () => {
  const { commit, dispatch, getters } = rootStore
  await signIn('professor')
  await dispatch('requestGrowthProcess', 3)
  const page = open()
  const { id } = getters.getGrowthStages.find(({ type }) => type === 'evidences')!
  advance(sample.world, sample.world.growthProcesses.get(3))
  await expect(dispatch('evidence/deleteVideo', { evidenceId: id, videoIdArray: [1] })).rejects.toBeDefined()
  const step = () => getters.getGrowthStages.find(({ type }) => type === 'evidences')!.attributes.step
  await vi.waitFor(() => expect(step()).toBe('mentoring'))
  page.unmount()

  await signIn('mentora')
  await dispatch('requestGrowthProcess', 8)
  const other = open()
  const goBack = vi.spyOn(other.vm, 'goBack')
  const { growthProcesses } = sample.world
  growthProcesses.update(growthProcesses.get(8), { mentorId: 1 })
  const feedback = getters.getGrowthStages.find(({ type }) => type === 'feedbacks')!
  const stage = { type: 'feedbacks' as const, id: feedback.id, processId: '8' }
  void dispatch('ratedChanges/change', {
    change: { kind: 'comment', stage, value: '<p>Muito bem</p>', commentId: null },
  })
  const content = expect.stringMatching(/não está mais disponível.*Feedback de Adriana Lopes.*<p>Muito bem/)
  await vi.waitFor(() => expect(getters.getDialogInfo).toMatchObject({ show: true, content }))
  expect(goBack).not.toHaveBeenCalled()
  commit('setDialogInfo', { ...getters.getDialogInfo, show: false })
  await vi.waitFor(() => expect(goBack).toHaveBeenCalled())
  getters.getDialogInfo.action1.callback!()
  expect([getters['unsentTexts/get'], getters['ratedChanges/getChanges']]).toEqual([{}, {}])
})
