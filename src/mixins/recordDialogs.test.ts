import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent } from 'vue'
import { rootStore } from '@/store'
import { recordDialogs } from './recordDialogs'

const Page = defineComponent({
  mixins: [recordDialogs(() => ({ name: '' }))],
  methods: {
    reload() {
      return (this.$refs.table as HTMLElement).focus()
    },
  },
  template: '<table ref="table" />',
})

test('what is done after its page was left is no failure', async () => {
  const page = mount(Page)
  let answer = () => {}
  const ended = page.vm.end(new Promise<void>((resolve) => (answer = resolve)), 'Não foi possível excluir.')
  page.unmount()
  answer()
  expect(await ended).toBe(true)
  expect(rootStore.getters.getAlerts).toEqual([])
})
