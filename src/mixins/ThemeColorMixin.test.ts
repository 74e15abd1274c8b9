import { mount } from '@vue/test-utils'
import { beforeEach, expect, test } from 'vitest'
import { defineComponent } from 'vue'
import { rootStore } from '@/store'
import ThemeColorMixin from './ThemeColorMixin'

const Host = defineComponent({ mixins: [ThemeColorMixin], render: () => null })
const { vm } = mount(Host)

beforeEach(() => rootStore.commit('setProduct', { product: 'morvish' }))

test('colours are those of the product at the moment', () => {
  expect([vm.getColor('Primary', 500), vm.getColor('Grey', 500)]).toEqual(['#2B8FBA', '#7F7F7F'])
  rootStore.commit('setProduct', { product: 'aurora' })
  expect([vm.getColor('Primary', 500), vm.getColor('Grey', 500)]).toEqual(['#A23B72', '#7F7F7F'])
})

test('a product whose two first colours are one has the third as its second', () => {
  expect(vm.secondaryColor(500)).toBe('#F17450')
  rootStore.commit('setProduct', { product: 'aurora' })
  expect(vm.secondaryColor(500)).toBe('#C2570C')
})

test.each([
  [[0.2], 'rgba(43,143,186,0.2)'],
  [[], 'rgba(43,143,186,1)'],
])('#2B8FBA with the alpha %j is %s', (alpha, expected) => {
  expect(vm.hexToRgba('#2B8FBA', ...alpha)).toBe(expected)
})
