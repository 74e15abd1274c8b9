import { expect, test } from 'vitest'
import { capitalizeFirst, parseQueryString, toCamelCase, toSnakeCase, withFewBreaks } from './stringHelpers'

test.each([
  ['growth_processes', '_', 'growthProcesses'],
  ['ID_CARD', '_', 'IDCard'],
  ['a-b', '-', 'aB'],
  ['users', '_', 'users'],
  ['double__break_', '_', 'doubleBreak'],
])('writes %s in camel case', (text, separator, expected) => {
  expect(toCamelCase(text, separator)).toBe(expected)
})

test.each([
  ['userRole', 'user_role'],
  ['Name', 'name'],
  ['URL', 'u_r_l'],
  ['file_name', 'file_name'],
  ['_hidden', '_hidden'],
  ['Ávila', 'Ávila'],
])('writes %s in snake case', (text, expected) => {
  expect(toSnakeCase(text)).toBe(expected)
})

test.each([
  ['um\n\n\ndois', 'um\n\n\ndois'],
  ['um\n \n\n\r\n\n  dois\ntrês', 'um\n\n\n  dois\ntrês'],
])('%j is shown as %j', (text, shown) => expect(withFewBreaks(text)).toBe(shown))

test('capitalises texts that may be empty', () => {
  expect([capitalizeFirst('login ou e-mail'), capitalizeFirst('')]).toEqual(['Login ou e-mail', ''])
})

test.each([
  [
    '/users?page%5Bnumber%5D=2&fields%5Busers%5D=name%2Cemail',
    { 'page[number]': '2', 'fields[users]': 'name%2Cemail' },
  ],
  ['a?x&y=1', { x: '', y: '1' }],
  ['x=1&x=2&y=a=b', { x: '2', y: 'a' }],
  ['?nome=Jos%C3%A9', { nome: 'José' }],
])('reads the query of %s', (address, expected) => {
  expect(parseQueryString(address)).toEqual(expected)
})
