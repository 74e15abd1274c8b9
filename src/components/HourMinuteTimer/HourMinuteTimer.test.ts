import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import HourMinuteTimer from './index.vue'

const DAY = 86_400

test.each([
  [0, '0s'],
  [59.9, '59s'],
  [60, '1m0s'],
  [3605, '1h0m5s'],
  [25 * 3600, '1d1h0m'],
  [31 * DAY, '1m0d0h'],
  [364 * DAY, '11m29d0h'],
  [366 * DAY, '1a0m0d'],
])('%d seconds are %s', (seconds, expected) => {
  expect(mount(HourMinuteTimer, { props: { seconds } }).text()).toBe(expected)
})
