import { mount } from '@vue/test-utils'
import { beforeEach, expect, test } from 'vitest'
import { rootStore } from '@/store'
import type { CycleRecord } from '@/store/modules/cycles'
import type { GrowthProcess } from '@/store/modules/growthProcess'
import { signIn } from '../../../../testing/setup'
import GrowthProcessItem from './GrowthProcessItem.vue'

const currentCycle = {
  id: '1',
  attributes: { freeToJoin: true },
  meta: { userRole: 'mentor' },
} as CycleRecord

function open(type: string, props: object) {
  const growthProcess = { id: '8', attributes: {}, meta: {}, stages: [{ type }] } as unknown as GrowthProcess
  return mount(GrowthProcessItem, { props: { growthProcess, currentCycle, selecting: true, ...props } })
}

beforeEach(() => signIn('mentora'))

test('where there is no room, a process stays out, and the user is told why', async () => {
  const row = open('feedbacks', {})
  await row.get('button').trigger('click')
  expect(row.emitted('selected')).toBeUndefined()
  expect(rootStore.getters.getDialogInfo.content).toContain('mais de 20 processos')
})

test.each([
  ['is selected', 'feedbacks', { selectable: true }, [true]],
  ['is taken back, room or not', 'feedbacks', { isSelected: true }, [false]],
  ['without a feedback stays out', 'levelings', { selectable: true }, []],
  [
    'that the phone has can be taken back',
    'levelings',
    { availableOffline: true, isSelected: true },
    [false],
  ],
])('a process %s', async (_, type, props, choices) => {
  const row = open(type, props)
  await row.get('button').trigger('click')
  const events = (row.emitted('selected') ?? []) as [{ selected: boolean }][]
  expect(events.map(([{ selected }]) => selected)).toEqual(choices)
})

test('somebody who was invited is called by the address, once', () => {
  const mentored = { attributes: { name: 'pendente', email: 'vitor.hugo@escola.example' } }
  const growthProcess = { id: '8', attributes: {}, meta: {}, mentored }
  const text = open('feedbacks', { growthProcess }).text()
  expect(text.match(/pendente|PE|vitor\.hugo@escola\.example/g)).toEqual(['vitor.hugo@escola.example'])
})
