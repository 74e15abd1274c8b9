import { expect, test } from 'vitest'
import { originOf } from './hosts'

test.each([
  ['aurora', 'horizonte.morvish.example', 'https://aurora.morvish.example'],
  ['aurora', 'app.localhost:8080', 'https://aurora.localhost:8080'],
  ['aurora', 'localhost:8080', 'https://localhost:8080'],
  ['aurora', '127.0.0.1', 'https://127.0.0.1'],
  [null, 'horizonte.morvish.example', 'https://horizonte.morvish.example'],
])('%s lives, seen from %s, at %s', (alias, host, origin) => {
  expect(originOf(alias, { protocol: 'https:', host } as Location)).toBe(origin)
})
