import { expect, test } from 'vitest'
import { viewersByExcerpt } from './reportCharts'

test('the curve of a video has a point at the end of each excerpt, also where nobody watched', () => {
  const { labels, data } = viewersByExcerpt(100, { 1: 12, 2: 9, 7: 3 })
  expect(labels).toEqual(['0s', '0m 14s', '0m 28s', '0m 42s', '0m 56s', '1m 10s', '1m 24s', '1m 40s'])
  expect(data).toEqual([12, 12, 9, 0, 0, 0, 0, 3])
  expect(viewersByExcerpt(7, { 1: 4 })).toEqual({ labels: ['0s', '0m 7s'], data: [4, 4] })
})
