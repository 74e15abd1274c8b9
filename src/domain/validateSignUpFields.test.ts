/*
 * Checks the sign-up validators against tables of inputs: the check digits of a CPF, the shape of
 * an e-mail address, and the renaming of record keys. Each table row runs as a test of its own,
 * named by its two values.
 */
import { expect, test } from 'vitest'
import { camelizeKeys, isValidCpf, isValidEmail } from './validateSignUpFields'

test.each([
  ['52998224725', true],
  ['11144477735', true],
  ['12345678909', true], // a remainder of 1 gives the digit 0
  ['529982247250', true], // what follows the eleventh digit doesn't count
  ['52998224735', false],
  ['52998224724', false],
  ['5299822472', false],
  ['11111111111', false],
  ['00000000000', false],
  ['', false],
])('the CPF "%s" is valid: %s', (cpf, isValid) => {
  expect(isValidCpf(cpf)).toBe(isValid)
})

// Nothing is trimmed before the match, so a trailing blank fails; "joão" passes because the local
// part excludes listed signs only, not accented letters.
test.each([
  ['ana.souza+aulas@escola.example', true],
  ['joão@escola.example', true],
  ['"ana souza"@escola.example', true],
  ['ana@[192.168.0.1]', true],
  ['ana@sub-1.escola.example', true],
  ['ana@escola', false],
  ['ana@escola.e', false],
  ['ana..souza@escola.example', false],
  ['.ana@escola.example', false],
  ['ana souza@escola.example', false],
  ['ana@@escola.example', false],
  ['ana@escola.example ', false],
  ['""@escola.example', false],
  ['ana@[192.168.0]', false],
  ['', false],
])('the e-mail "%s" is valid: %s', (text, isValid) => {
  expect(isValidEmail(text)).toBe(isValid)
})

test('camelizeKeys leaves nested records alone', () => {
  const company = { legal_name: 'Escola Horizonte' }
  expect(camelizeKeys({ thumb_url: 'a.png', company })).toEqual({ thumbUrl: 'a.png', company })
})
