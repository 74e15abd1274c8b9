import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import { getColorByProduct } from '@/services/palettes'
import { rootStore } from '@/store'
import CourseIcon from './CourseIcon.vue'

const colorsOf = (html: string) => new Set(html.match(/#\w{6}/g))
const lit = (product: string) =>
  new Set([getColorByProduct(product, 'Primary', 100), getColorByProduct(product, 'Primary', 500)])
const draw = (props: { active?: boolean; hover?: boolean }) => mount(CourseIcon, { props })

test('a navigation icon is grey until it is active or under the mouse', () => {
  expect(colorsOf(draw({}).html())).toEqual(new Set(['#868686']))
  expect(colorsOf(draw({ active: true }).html())).toEqual(lit('morvish'))
  expect(colorsOf(draw({ hover: true }).html())).toEqual(lit('morvish'))
})

test('it follows a change of product', async () => {
  const icon = draw({ active: true })
  rootStore.commit('setProduct', { product: 'aurora' })
  await nextTick()
  expect(colorsOf(icon.html())).toEqual(lit('aurora'))
})
