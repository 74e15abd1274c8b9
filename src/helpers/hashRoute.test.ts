import { expect, test } from 'vitest'
import { toHashRoute } from './hashRoute'

test.each([
  ['/channels/x?videoId=9', '/#/channels/x?videoId=9'],
  ['/invite/abc', '/#/invite/abc'],
  ['/recovery/abc#/login', '/#/login'],
  ['/#/login?redirect=/x', undefined],
  ['/?signup=1', undefined],
  ['/index.html#/login', undefined],
])('%s', (address, route) => {
  expect(toHashRoute(new URL(address, 'http://horizonte.example'))).toBe(route)
})
