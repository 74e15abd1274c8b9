import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import ExpansionPanel from '@/components/ExpansionPanel/index.vue'
import CustomHeader from './index.vue'

test('what can be done with a row stands beside the button that opens it, and Escape closes the window', async () => {
  const edit = vi.fn()
  const escape = vi.fn()
  const panel = mount(ExpansionPanel, {
    attrs: { onKeydown: escape },
    slots: {
      header: () => h(CustomHeader, { title: 'Leitura', number: 1, onEdit: edit }),
      'expansion-content': () => h(CustomHeader, { title: 'Sem painel' }),
    },
  })
  expect(panel.find('button button').exists()).toBe(false)
  const opener = panel.get('[aria-expanded]')
  await panel.get('[aria-label="Editar Leitura"]').trigger('click')
  await panel.get('[aria-label="Editar Leitura"]').trigger('keydown', { key: 'Escape' })
  expect([edit.mock.calls.length, escape.mock.calls.length]).toEqual([1, 1])
  expect(opener.attributes('aria-expanded')).toBe('false')
  await opener.trigger('click')
  expect(opener.attributes('aria-expanded')).toBe('true')
  // A row inside that has nothing to open doesn't close the one around it.
  expect(panel.text()).toContain('Sem painel')
  expect(panel.findAll('[aria-expanded]')).toHaveLength(1)
})

test.each([
  [{ hideEvaluationButton: false }, ['evaluate', 'headerClicked']],
  [{}, []],
  [{ hideEvaluationButton: false, clickable: false }, []],
])('a graded activity with %j emits %j', async (props, events) => {
  const row = mount(CustomHeader, {
    props: { title: 'Leitura', evaluationButton: true, buttonText: 'Avaliar', hideButtons: true, ...props },
  })
  await row.get('[aria-label="Avaliar Leitura"]').trigger('click')
  await row.get('.panel-toggle').trigger('click')
  expect(Object.keys(row.emitted()).filter((event) => event !== 'click')).toEqual(events)
})
