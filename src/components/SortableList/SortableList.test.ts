import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { saveGroup } from '@/helpers/autosave'
import SortableList from './index.vue'

test('an order goes where it was made, and whoever closes the editor waits for it', async () => {
  const sent: string[] = []
  let answer = () => {}
  const saveAt = (place: string) => (ids: (number | string)[]) => {
    sent.push(`${place} ${ids.join()}`)
    return new Promise<void>((resolve) => (answer = resolve))
  }
  const saves = saveGroup()
  const list = mount(SortableList, {
    props: { items: [{ id: 1 }, { id: 2 }, { id: 3 }], save: saveAt('here'), failure: '' },
    slots: { default: '<button class="outer-handler" />' },
    global: { provide: { saves } },
  })
  const moveDown = (row: number) => list.findAll('button')[row].trigger('keydown', { key: 'ArrowDown' })
  await moveDown(0)
  await moveDown(1)
  const closing = saves.flush()
  await list.setProps({ save: saveAt('elsewhere') })
  answer()
  await expect.poll(() => sent).toEqual(['here 2,1,3', 'here 2,3,1'])
  expect(saves.isWaiting()).toBe(true)
  answer()
  await closing
})
