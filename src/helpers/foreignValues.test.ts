import { expect, test } from 'vitest'
import { hostLabel, replaceHostLabel } from './hosts'
import { html } from './html'
import { path } from './path'

test('a name with markup stays a text', () => {
  const name = `<img src=x onerror="alert('oi')"> & Cia`
  expect(html`Olá <strong>${name}</strong>, ${undefined}!`).toBe(
    'Olá <strong>&lt;img src=x onerror=&quot;alert(&#39;oi&#39;)&quot;&gt; &amp; Cia</strong>, !',
  )
})

test.each([
  ['ana/../admin?x#y', 'check/users/ana%2F..%2Fadmin%3Fx%23y'],
  ['..', 'check/users/..%20'],
  ['josé@escola.example', 'check/users/jos%C3%A9%40escola.example'],
])('%s is one segment of a path', (identifier, expected) => {
  expect(path`check/users/${identifier}`).toBe(expected)
  expect(new URL(path`check/users/${identifier}`, 'http://host/api/').pathname).toMatch(
    /^\/api\/check\/users\/./,
  )
})

test.each([
  ['horizonte.localhost:8080', 'horizonte', 'nova.localhost:8080'],
  ['aurora.morvish.example', 'aurora', 'nova.morvish.example'],
  ['localhost:8080', undefined, undefined],
  ['192.168.0.10:8080', undefined, undefined],
  ['[::1]:8080', undefined, undefined],
])('%s is opened under the label %s', (host, label, renamed) => {
  expect(hostLabel(host)).toBe(label)
  if (renamed) expect(replaceHostLabel(host, 'nova')).toBe(renamed)
})
