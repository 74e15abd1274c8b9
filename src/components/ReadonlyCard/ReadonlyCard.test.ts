import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent } from 'vue'
import ReadonlyCard from './index.vue'

const Host = defineComponent({
  components: { ReadonlyCard },
  data: () => ({ isLocked: true, heard: [] as string[] }),
  template: `<div>
    <readonly-card v-if="isLocked" />
    <button @click="heard.push('click')" @keydown="heard.push($event.key)" />
  </div>`,
})

test('a locked card hears no key but those that lead out of it, until it is unlocked', async () => {
  const host = mount(Host)
  const use = async () => {
    await host.get('button').trigger('click')
    await host.get('button').trigger('keydown', { key: 'Enter' })
    await host.get('button').trigger('keydown', { key: 'Tab' })
    return host.vm.heard.splice(0)
  }
  expect(await use()).toEqual(['Tab'])
  await host.setData({ isLocked: false })
  expect(await use()).toEqual(['click', 'Enter', 'Tab'])
})
