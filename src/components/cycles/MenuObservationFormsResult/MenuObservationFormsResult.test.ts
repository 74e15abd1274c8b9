import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../testing/setup'
import MenuObservationFormsResult from './index.vue'

const told = () => rootStore.getters.getAlerts.map(({ html }) => html)
const open = vi.spyOn(window, 'open').mockReturnValue(null)

beforeEach(async () => {
  await signIn('mentora')
  await rootStore.dispatch('requestGrowthProcess', 1)
  await rootStore.dispatch('cleanAlerts')
  open.mockClear()
})

function openMenu() {
  const stage = rootStore.getters.getGrowthStages.find(({ type }) => type === 'feedbacks')!
  const menu = mount(MenuObservationFormsResult, { props: { stage } })
  const choose = (text: string) => menu.vm.options.find((option) => option.text === text)!.run()
  return { menu, choose }
}

const job = (status: string) => ({ body: { data: { id: '1', type: 'jobs', attributes: { status } } } })

test.each([
  ['a refused request', /result_pdf/, { status: 403 }],
  ['a lost job', /jobs/, { status: 404 }],
  ['a broken job', /jobs/, job('failed')],
])('%s is told, and no file opens', async (_, path, answer) => {
  sample.next({ path }, answer)
  await openMenu().choose('Baixar PDF com taxa')
  expect(told()[0]).toBe('Não foi possível solicitar download do PDF.')
  expect(open).not.toHaveBeenCalled()
})

test('whoever has left the process gets no file any more', async () => {
  const { menu, choose } = openMenu()
  const download = choose('Baixar PDF sem taxa')
  await vi.waitFor(() => expect(told()).toContain('Gerando PDF'))
  menu.unmount()
  await download
  expect(open).not.toHaveBeenCalled()
  expect(told().join()).not.toContain('sucesso')
})
