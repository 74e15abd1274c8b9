import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import EvaluationScale from './index.vue'

const evaluationScales = [
  { level: -1, levelName: 'Não aplicável' },
  { level: 1, levelName: '' },
  { level: 2, levelName: 'Avançado', descriptors: ['Todos participam.'] },
]

const open = (props: { rate?: number | null; readOnly?: boolean }) => {
  const scale = mount(EvaluationScale, { props: { evaluationScales, ...props } })
  const levels = scale.findAll('[role=radio]')
  const chosen = () => levels.filter((level) => level.attributes('aria-checked') === 'true')
  return { scale, levels, chosen: () => chosen().map((level) => level.text()) }
}

test('a level is chosen once the page says so', async () => {
  const { scale, levels, chosen } = open({ rate: -1 })
  await levels[1].trigger('click')
  await levels[2].trigger('keydown', { key: ' ' })
  expect(scale.emitted('levelSelected')).toEqual([[1], [2]])
  expect(chosen()).toEqual(['Não aplicável'])
  await scale.setProps({ rate: 1 })
  expect(chosen()).toEqual(['1'])
  await scale.setProps({ rate: null })
  expect(chosen()).toEqual([])
})

test('a closed one still tells what its levels mean, and takes nothing', async () => {
  const { scale, levels, chosen } = open({ rate: 1, readOnly: true })
  await levels[2].trigger('mouseenter')
  expect(document.body.textContent).toContain('Todos participam.')
  await levels[2].trigger('click')
  await levels[2].trigger('keydown', { key: 'Enter' })
  expect(scale.emitted('levelSelected')).toBeUndefined()
  expect(chosen()).toEqual(['1'])
})
