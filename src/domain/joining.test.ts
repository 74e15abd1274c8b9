/*
 * Checks the rules for joining by invitation or by a public cycle: the faults of both forms, the
 * reading of a token, and what a refused or broken sign-up tells.
 */
import { expect, test } from 'vitest'
import { cycleFaults, inviteFaults, mayHaveServed, readCycleToken, takenField } from './joining'

test.each([
  ['Ana', 'segredo', 'segredo', []],
  [' ', '', '', ['Digite seu nome', 'Digite uma senha', 'Digite sua senha novamente']],
  ['Ana', '12345', '12345', [undefined, 'Mínimo de 6 caracteres', 'Mínimo de 6 caracteres']],
  ['Ana', 'segredo', 'segredo ', [undefined, undefined, 'Verifique se as senhas estão iguais']],
])(
  'an invitation with "%s", "%s" and "%s"',
  (name, password, passwordConfirmation, [forName, forPassword, forConfirmation]) => {
    expect(inviteFaults({ name, password, passwordConfirmation })).toEqual({
      name: forName,
      password: forPassword,
      passwordConfirmation: forConfirmation,
    })
  },
)

/**
 * Each case replaces some of these valid values, so a fault can only come from what it typed.
 */
const complete = {
  name: 'Ana',
  email: 'ana@escola.example',
  cpf: '52998224725',
  password: 'segredo',
  group: '1',
}

// `toEqual` passes over undefined fields, so {} means no fault at all. An empty text is a fault
// and has to be listed.
test.each([
  [{}, {}],
  [{ email: ' ana@escola.example ' }, {}],
  [
    { name: ' ', password: '', group: '' },
    { name: '', password: '', group: '' },
  ],
  [{ cpf: '11111111111' }, { cpf: 'Verifique se o CPF é válido.' }],
  [{ password: '12345' }, { password: 'Sua senha deve ter no mínimo 6 caracteres.' }],
])('a sign-up for a cycle with %j', (typed, faults) => {
  expect(cycleFaults({ ...complete, ...typed })).toEqual(faults)
})

const token = (value: unknown) => `a.${Buffer.from(JSON.stringify(value)).toString('base64url')}.b`

// Ids may come as numbers or texts and leave as texts. The last three fail in different steps:
// null can't be taken apart, "%%%" isn't base64, and 'abc' has no middle part.
test.each([
  // This name makes the text contain both signs that the address-safe alphabet has of its own.
  [token({ institution_id: 1, cycle_id: '7', name: 'ÿþ?ÿ>~ ã?' }), { institution: '1', cycle: '7' }],
  [token({ institution_id: 1 }), undefined],
  [token({ institution_id: 1, cycle_id: 0 }), undefined],
  [token({ institution_id: '1/users', cycle_id: 7 }), undefined],
  [token(null), undefined],
  ['a.%%%.b', undefined],
  ['abc', undefined],
])('the token %s', (text, cycle) => expect(readCycleToken(text)).toEqual(cycle))

test.each([
  ['taken', '/data/attributes/email', 'email'],
  ['taken', 'cpf', 'cpf'],
  ['taken', 'cpf/52998224725', 'cpf'],
  ['taken', '/data/attributes/name', undefined],
  ['invalid', '/data/attributes/email', undefined],
])('%s at %s', (code, pointer, field) => {
  // The first error has neither a matching code nor a `source`, and must be passed over without
  // failing.
  expect(takenField([{ code: 'other' }, { code, source: { pointer } }])).toBe(field)
})

test.each([
  [undefined, true],
  [500, true],
  [504, true],
  [429, false],
  [422, false],
])('after a sign-up that ended with %s the account may be there: %s', (status, mayBeThere) => {
  expect(mayHaveServed({ status })).toBe(mayBeThere)
})
