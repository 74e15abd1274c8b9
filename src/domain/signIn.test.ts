import { describe, expect, test } from 'vitest'
import {
  accountDialogFor,
  canSubmit,
  emptyForm,
  formErrors,
  identifierKinds,
  identifierLabel,
  introduction,
  isEmailTaken,
  shownFields,
  type IdentifierKind,
  type LoginStage,
  type SignInForm,
} from './signIn'

const form = (fields: Partial<SignInForm>): SignInForm => ({ ...emptyForm(), ...fields })
const profile = (fields: Partial<SignInForm>) =>
  form({
    loginStage: 'set_password',
    identifier: 'nova@escola.example',
    name: 'Nova',
    password: 'aprender123',
    confirmPassword: 'aprender123',
    currentUser: { email: 'nova@escola.example' },
    ...fields,
  })

test.each<[string[] | undefined, string, string]>([
  [undefined, 'E-mail', 'digite seu e-mail cadastrado.'],
  [['cpf', 'email'], 'CPF ou e-mail', 'digite seu CPF ou e-mail cadastrado.'],
  [['login', 'email', 'cpf'], 'Login, e-mail ou CPF', 'digite seu login, e-mail ou CPF cadastrado.'],
  [['matricula', 'login'], 'Login', 'digite seu login cadastrado.'],
  [['matricula'], 'E-mail', 'digite seu e-mail cadastrado.'],
])('the custom login %j asks for "%s"', (customLogin, label, line) => {
  const kinds = identifierKinds(customLogin)
  expect(identifierLabel('get_email', kinds)).toBe(label)
  expect(introduction(emptyForm(), kinds, 'Escola Horizonte')).toEqual([
    'Para acessar Escola Horizonte',
    line,
  ])
})

describe('the button', () => {
  const email: IdentifierKind[] = ['email']
  const any: IdentifierKind[] = ['login', 'email']

  test.each<[string, boolean, SignInForm, IdentifierKind[]]>([
    ['waits for a whole e-mail address', false, form({ identifier: 'ana@escola' }), email],
    ['takes an e-mail address', true, form({ identifier: 'ana@escola.example' }), email],
    ['overlooks marks that nobody sees', true, form({ identifier: '\u200bana@escola.example\u00a0' }), email],
    ['takes any login name', true, form({ identifier: 'ana' }), any],
    ['waits for a login name', false, form({}), any],
    [
      'wants an e-mail where the account has none',
      false,
      form({ loginStage: 'set_email', identifier: 'ana' }),
      any,
    ],
    ['waits for the password', false, form({ loginStage: 'get_password' }), email],
    ['repeats a refused attempt', true, form({ loginStage: 'get_password', loginOk: false }), email],
    ['makes a whole profile', true, profile({}), email],
    ['waits for the name', false, profile({ name: '' }), email],
    ['refuses five characters', false, profile({ password: 'abcde', confirmPassword: 'abcde' }), email],
    ['refuses another confirmation', false, profile({ confirmPassword: 'aprender124' }), email],
    ['overlooks blanks around a password', true, profile({ confirmPassword: ' aprender123 ' }), email],
    ['waits for the missing address', false, profile({ currentUser: { email: null } }), email],
    ['takes the missing address', true, profile({ currentUser: {}, email: 'nova@escola.example' }), email],
    ['can always ask for a recovery', true, form({ loginStage: 'recover_password' }), email],
  ])('%s', (_, isEnabled, fields, kinds) => {
    expect(canSubmit(fields, kinds)).toBe(isEnabled)
  })
})

test.each<[string, SignInForm, string[]]>([
  ['a new account', profile({ hasName: false }), ['name', 'password', 'confirmPassword']],
  ['a new account that has a name', profile({ hasName: true }), ['password', 'confirmPassword']],
  [
    'a new account without an address',
    profile({ currentUser: {} }),
    ['email', 'name', 'password', 'confirmPassword'],
  ],
  [
    'a new account that the server tells nothing of',
    profile({ currentUser: null, hasName: true }),
    ['password', 'confirmPassword'],
  ],
])('%s is asked for what it lacks', (_, fields, shown) => {
  expect(shownFields(fields)).toEqual(shown)
})

test.each<[string, SignInForm, object]>([
  ['nothing before anything is wrong', profile({ password: 'a' }), {}],
  [
    'a short password once its field was left',
    profile({ password: 'abcde', confirmPassword: 'abcde', passwordDirty: true }),
    { password: 'Sua senha deve conter pelo menos 6 caracteres' },
  ],
  [
    'another confirmation',
    profile({ confirmPassword: 'aprender123 ', passwordDirty: true }),
    { confirmPassword: 'Digite a senha novamente' },
  ],
  [
    'an address that somebody else has',
    profile({ loginOk: false, emailTaken: true, currentUser: {} }),
    { email: 'Este e-mail já está cadastrado.' },
  ],
  [
    'above them what none of them can show',
    profile({ loginOk: false }),
    { form: 'Confira seu usuário de acesso ou contate o administrador da conta' },
  ],
])('the fields of a profile show %s', (_, fields, errors) => {
  expect(formErrors(fields)).toEqual(errors)
})

test.each<[LoginStage, number, string | undefined]>([
  ['get_email', 422, 'resendInvitationDialog'],
  ['get_password', 403, 'blockedAccountDialog'],
  ['get_email', 404, undefined],
  ['get_password', 400, undefined],
  ['recover_password', 403, 'blockedAccountDialog'],
  ['recover_password', 424, 'accountNotFoundDialog'],
  ['recover_password', 400, 'importedAccountDialog'],
  ['recover_password', 429, undefined],
])('in %s the status %i opens %s', (stage, status, dialog) => {
  expect(accountDialogFor(stage, status)).toBe(dialog)
})

test.each([
  [[{ code: 'taken', source: { pointer: '/data/attributes/email' } }], true],
  [[{ code: 'taken', source: { pointer: '/data/attributes/name' } }], false],
  [[{ code: 'invalid', source: { pointer: '/data/attributes/email' } }, { code: 'taken' }], false],
  [undefined, false],
])('%j says that the e-mail is taken: %s', (errors, isTaken) => {
  expect(isEmailTaken(errors)).toBe(isTaken)
})
