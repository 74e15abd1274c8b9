import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import FilterMenu from './index.vue'

const control = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('[role=checkbox], .clear button')].find(
    ({ textContent }) => textContent.trim() === text,
  )!

async function press(text: string) {
  control(text).click()
  await nextTick()
}

async function open() {
  const data = { Status: ['Ativos', 'Inativos'], Papel: ['Mentores'] }
  const menu = mount(FilterMenu, { props: { data }, attachTo: document.body })
  await menu.get('button').trigger('click')
  return () => menu.emitted<[string[]]>('wasFiltersChanged')!.map(([options]) => options)
}

test('the whole first group is wanted while nothing is ticked', async () => {
  const reported = await open()
  for (const option of ['Inativos', 'Mentores', 'Inativos', 'Mentores']) await press(option)
  expect(reported()).toEqual([
    ['Ativos', 'Inativos'],
    ['Inativos'],
    ['Inativos', 'Mentores'],
    ['Mentores'],
    ['Ativos', 'Inativos'],
  ])
})

test('"Limpar filtros" ticks the first group, once', async () => {
  const reported = await open()
  // As many as the first group has.
  for (const option of ['Ativos', 'Mentores']) await press(option)
  await press('Limpar filtros')
  expect(reported().at(-1)).toEqual(['Ativos', 'Inativos'])
  expect(control('Inativos').getAttribute('aria-checked')).toBe('true')
  expect(control('Mentores').getAttribute('aria-checked')).toBe('false')
  expect(control('Limpar filtros')).toHaveProperty('disabled', true)
})
