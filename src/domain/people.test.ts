import { expect, test } from 'vitest'
import { cleanName, everybody, nameFault, peopleFilter, personName, readAddresses } from './people'

test.each([
  [' Ana\t\n Souza ', 'Ana Souza', undefined],
  ['\u200b\u3164 \u2800', '', 'Digite seu nome'],
  ['Ana \u202e', 'Ana', undefined],
  ['a'.repeat(129), 'a'.repeat(129), 'No máximo 128 caracteres.'],
])('the name %j is kept as %j', (typed, name, fault) => {
  expect([cleanName(typed), nameFault(typed, 'Digite seu nome')]).toEqual([name, fault])
})

const none = Object.fromEntries(Object.keys(everybody()).map((flag) => [flag, false])) as ReturnType<
  typeof everybody
>

test.each([
  ['active pending blocked', undefined, undefined],
  ['active pending', 'false', undefined],
  ['active blocked', undefined, 'notnull'],
  ['active', 'false', 'notnull'],
  ['pending blocked', undefined, 'isnull'],
  ['pending', undefined, 'isnull'],
  ['blocked', 'true', undefined],
  ['', 'true', 'isnull'],
])('whoever is %s is asked for', (states, active, confirmation) => {
  const flags = { ...none, ...Object.fromEntries(states.split(' ').map((state) => [state, true])) }
  const filter = peopleFilter(flags, 'ana')
  expect(filter['roles.active'].ne).toBe(active)
  const tests = Object.entries(filter.confirmed_at).filter(([, value]) => value !== undefined)
  expect(tests).toEqual(confirmation ? [[confirmation, '']] : [])
})

test.each([
  ['Ana', 'ana@escola.com', 'Ana'],
  ['pendente', 'ana@escola.com', 'ana@escola.com'],
  ['--', null, '--'],
  [null, null, '--'],
])('somebody with the name %j and the address %j is called %s', (name, email, called) => {
  expect(personName({ name, email })).toBe(called)
})

test.each([
  ['ana@escola.com, bia@escola.com,caio', ['ana@escola.com', 'bia@escola.com'], 'caio', 1],
  [
    'ana@escola.com\r\nbia@escola.com;\tcaio @escola.com',
    ['ana@escola.com', 'bia@escola.com', 'caio@escola.com'],
    '',
    0,
  ],
  ['Ana@escola.com, ana@escola.com', ['ana@escola.com'], '', 1],
  ['VELHA@escola.com, Caio, bia@\ncaio@escola.com', ['caio@escola.com'], 'Caio, bia@', 3],
  [' , ', [], '', 0],
  ['\u2068ana\u200b@escola.com\u2069', ['ana@escola.com'], '', 0],
  [
    'ana@casa.com <ana@escola.com>, bia@escola.com<bia@escola.com>',
    ['ana@escola.com', 'bia@escola.com'],
    '',
    0,
  ],
  ['Souza, Ana <ana@escola.com>; Lima, Bia <bia@escola.com>', ['ana@escola.com', 'bia@escola.com'], '', 0],
  [
    'Ana Souza <ana@escola.com>; "Bia, Lima" <bia@escola.com>, caio@escola.com Davi <davi@escola.com>',
    ['ana@escola.com', 'bia@escola.com', 'caio@escola.com', 'davi@escola.com'],
    '',
    0,
  ],
  [
    'ana@escola.com<mailto:ana@escola.com>, [Bia Lima](mailto:bia@escola.com?subject=Oi), caio, davi@',
    ['ana@escola.com', 'bia@escola.com'],
    'caio, davi@',
    2,
  ],
])('%j has the new addresses %j', (text, addresses, rest, refused) => {
  expect(readAddresses(text, ['velha@escola.com'])).toEqual({ addresses, rest, refused })
})

test('a long text without a separator is read at once', () => {
  const text = 'ana@escola.com|'.repeat(10_000)
  expect(readAddresses(text)).toEqual({ addresses: [], rest: text, refused: 1 })
})
