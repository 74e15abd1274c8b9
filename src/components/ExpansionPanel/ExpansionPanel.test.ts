import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import ExpansionPanel from './index.vue'

test('a page can tell whether a panel is open', async () => {
  const panel = mount(ExpansionPanel, { slots: { 'header-content': 'Clareza' } })
  const content = panel.vm.$refs['expansion-content'] as { isActive: boolean }
  expect(content.isActive).toBe(false)
  await panel.get('button').trigger('click')
  expect(content.isActive).toBe(true)
})

test('screen readers know a closed panel, also while its parent says nothing of it', () => {
  const panel = mount(ExpansionPanel, {
    props: { expanded: undefined },
    slots: { 'header-content': 'Clareza' },
  })
  expect(panel.get('button').attributes('aria-expanded')).toBe('false')
})
