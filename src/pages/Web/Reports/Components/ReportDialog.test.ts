import { flushPromises, shallowMount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import DialogAddEdit from '@/components/DialogAddEdit/index.vue'
import ReportDialog from './ReportDialog.vue'

test('leaves once for two quick clicks, and again after a move that has failed', async () => {
  window.history.replaceState({ back: null }, '')
  const replace = vi.fn(async () => {}).mockRejectedValueOnce(new TypeError('Failed to fetch'))
  const report = shallowMount(ReportDialog, {
    props: { title: 'Mentores', page: '/reports/formations' },
    global: { mocks: { $router: { replace } } },
  })
  const press = () => report.getComponent(DialogAddEdit).vm.$emit('closeDialog')
  press()
  press()
  expect(replace).toHaveBeenCalledTimes(1)
  await flushPromises()
  press()
  await flushPromises()
  press()
  expect(replace).toHaveBeenCalledTimes(2)
})
