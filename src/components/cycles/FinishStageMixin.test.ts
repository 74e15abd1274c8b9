import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { mayLeavePage } from '@/helpers/unsavedWork'
import { rootStore } from '@/store'
import '../../../testing/setup'
import FinishStageMixin from './FinishStageMixin'

test('a process is left once its pictures are in their texts, and stays for one that has failed', async () => {
  const { vm } = mount(Object.assign({}, FinishStageMixin, { render: () => null }))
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
