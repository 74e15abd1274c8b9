import { mount } from '@vue/test-utils'
import { QTooltip } from 'quasar'
import { expect, test } from 'vitest'
import ResourceInfoCard from './index.vue'

const long = 'Planejamento de aulas'

test.each([
  [{ title: long.slice(1) }, 0],
  [{ title: long }, 1],
  [{ title: null, description: null }, 0],
  [{ type: 'warning' }, 0],
  [{ type: 'warning', warningText: 'Faltam critérios' }, 1],
  [{ type: 'ok-locked', warningText: 'Faltam critérios' }, 0],
] as const)('%j has %i tooltips', (props, count) => {
  expect(mount(ResourceInfoCard, { props }).findAllComponents(QTooltip)).toHaveLength(count)
})
