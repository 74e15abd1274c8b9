import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import BaseFilterPanel from '@/components/reports/BaseFilterPanel/index.vue'
import StatsSmallCard from './index.vue'

test.each([
  [{ centralNumber: 0, circularProgressValue: 0 }, '00.00%'],
  [{ centralNumber: 3, circularProgressValue: null }, '3'],
  [{ centralNumber: null, circularProgressValue: 12.5 }, '12.50%'],
  [{ title: 'Total', centralNumber: 3, circularProgressValue: 5, loadingContent: true }, 'Total'],
])('a tile with %j reads "%s"', (props, expected) => {
  const tile = mount(StatsSmallCard, { props })
  expect(tile.text().replace(/\s/g, '')).toBe(expected)
})

test('a tile that only shows says nothing about clicks', async () => {
  const tile = mount(StatsSmallCard, { props: { activated: true } })
  await tile.trigger('click')
  expect(tile.emitted()).not.toHaveProperty('itemClicked')
  expect(tile.find('.marker').exists()).toBe(false)
})

test('one tile of a panel is always chosen', async () => {
  const items = ['Total', 'Iniciados', 'Finalizados'].map((title) => ({
    key: title,
    title,
    value: 1,
  }))
  const panel = mount(BaseFilterPanel, { props: { items } })
  const chosen = () => panel.findAll('button').map((tile) => tile.attributes('aria-pressed'))
  expect(chosen()).toEqual(['true', 'false', 'false'])
  await panel.findAll('button')[2].trigger('click')
  await panel.findAll('button')[2].trigger('click')
  expect(chosen()).toEqual(['false', 'false', 'true'])
  expect(panel.emitted('wasItemClicked')).toEqual([[items[2]], [items[2]]])
})
