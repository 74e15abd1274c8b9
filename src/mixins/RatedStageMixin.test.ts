import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent } from 'vue'
import type { RatedStageType } from '@/domain/ratedStage'
import { rootStore } from '@/store'
import { signIn } from '../../testing/setup'
import RatedStageMixin from './RatedStageMixin'

const { dispatch } = rootStore
const Page = defineComponent({ mixins: [RatedStageMixin], render: () => null })

async function open(login: string, processId: number, stageType: RatedStageType = 'feedbacks') {
  await signIn(login)
  await dispatch('requestGrowthProcess', processId)
  const { vm } = mount(Page, { props: { stageType } })
  await vm.load()
  return vm
}

test('a finished feedback is read in the order of its form', async () => {
  const page = await open('professor', 1)
  const rates = page.sections.map(({ criteria }) =>
    criteria.map(({ number, id }) => [number, page.rateOf(id)]),
  )
  expect(rates).toEqual([
    [
      ['1.1', 3],
      ['1.2', 2],
    ],
    [
      ['2.1', 4],
      ['2.2', 3],
      ['2.3', 1],
    ],
    [
      ['3.1', 3],
      ['3.2', 2],
    ],
  ])
  expect(page.checklists.map(({ choices }) => choices.map(({ isTicked }) => isTicked))).toEqual([
    [true, true, false],
    [true, false],
  ])
  expect(page.selectionLists.map(({ chosen, choices }) => chosen === choices[1].id)).toEqual([true, true])
  expect(page.generalComment).toEqual({
    text: expect.stringContaining('Uma aula bem preparada'),
    state: expect.stringMatching(/^Salvo em \d\d\/\d\d\/\d{4} às \d\d:\d\d$/),
  })
  expect(page.distribution.map(({ percentage }) => percentage)).toEqual(['14.3', '28.6', '42.9', '14.3'])
  expect([page.isReadOnly, page.isAllRated, page.figures.ratesByLevel.toFixed(3)]).toEqual([
    true,
    true,
    '0.643',
  ])
})
