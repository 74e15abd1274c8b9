/*
 * Checks the sign-up form's rules as plain functions, with no page: when an answer is complete,
 * how phones are written, and what is emptied, searched for and sent. Fields, hiding rules and
 * searches all find answers by `modelAttribute`. The last two tests share a chain of selects,
 * state to city to school, and one set of answers.
 */
import { expect, test } from 'vitest'
import { answersToSend, formatPhone, isAnswered, searchQuery, takeAnswer, type FormField } from './signUpForm'

/**
 * The attribute defaults to the kind, so a test can store its answer under the kind's own name.
 */
const field = (
  kind: FormField['kind'],
  modelAttribute: string = kind,
  more: Partial<FormField> = {},
): FormField => ({
  position: 0,
  label: '',
  kind,
  modelAttribute,
  ...more,
})

// Without a `minLength` a text needs 4 characters after trimming, so "Ana" fails. The last answer
// has 16 × 5 = 80 characters, over the default limit of 60, yet passes because choices aren't
// measured.
test.each<[FormField['kind'], string | null, boolean]>([
  ['text', null, false],
  ['text', 'Ana', false],
  ['text', '    ', false],
  ['text', 'Anna', true],
  ['email', 'ana@escola', false],
  ['email', 'ana@escola.example', true],
  ['tel', '(81) 3333-448', false],
  ['tel', '(81) 3333-4480', true],
  ['tel', '(81) 98765-4321', true],
  ['tel', '(55) 81987-654321', false],
  ['password', '12345', false],
  ['password', '123456', true],
  ['radio', null, false],
  ['select', 'PE', true],
  ['select', 'Rede municipal, '.repeat(5), true],
])('a %s field with %s: %s', (kind, answer, isValid) => {
  expect(isAnswered(field(kind), { [kind]: answer })).toBe(isValid)
})

test('a text that is too long holds the form up, whole as it is', () => {
  const email = field('email', 'email', { maxLength: 20 })
  // 24 characters against a limit of 20; the address below has 18.
  expect(isAnswered(email, { email: 'ana.maria@escola.example' })).toBe(false)
  expect(isAnswered(email, { email: 'ana@escola.example' })).toBe(true)
})

// Rows with one entry must come back unchanged. Only 10 or 11 digits that don't begin with 0 are
// rewritten, and a "+" or a letter also prevents it.
test.each([
  ['62998765432', '(62) 99876-5432'],
  [' (62) 3333-0021', '(62) 3333-0021'],
  ['+55 (62) 99876-5432'],
  ['55 62 99876-5432'],
  ['62 3333-0021 r. 1'],
  ['0800 123 4567'],
  ['3333'],
])('the phone number %j is written as %j', (typed, written = typed) => {
  expect(formatPhone(typed)).toBe(written)
})

// Both spellings count because the name is compared in camel case.
test.each(['password_confirmation', 'passwordConfirmation'])('%s repeats the password', (name) => {
  const confirmation = field('password', name)
  expect(isAnswered(confirmation, { password: 'segredo1', [name]: 'segredo2' })).toBe(false)
  expect(isAnswered(confirmation, { password: 'segredo1', [name]: 'segredo1' })).toBe(true)
})

test('a hidden field holds nothing up, and its answer stays here', () => {
  const subject = field('text', 'subject', { hidden: { modelAttribute: 'teaches', values: ['no'] } })
  // "a" is too short for a text, so only the hiding lets it pass.
  expect(isAnswered(subject, { teaches: 'no', subject: 'a' })).toBe(true)
  expect(answersToSend([subject], { teaches: 'no', subject: 'Física' })).toEqual({ subject: null })
  expect(answersToSend([subject], { teaches: 'yes', subject: 'Física' })).toEqual({ subject: 'Física' })
})

const search = { path: '', modelType: '', filterName: 'name', label: 'name', value: 'inep_code' }
/**
 * The first name is the form's field, the second the server's filter; they differ for `city` and
 * `city_id`.
 */
const narrowedBy = (modelAttribute: string, filter: string) => ({
  ...search,
  filters: [{ modelAttribute, filter, operator: 'eq' }],
})
const fields = [
  field('select', 'state'),
  field('select', 'city', { searcheable: narrowedBy('state', 'state') }),
  field('select', 'school', { searcheable: narrowedBy('city', 'city_id') }),
]
const answers = { state: 'PE', city: { id: 4 }, school: { id: 9, inepCode: '26001233' } }

test('another answer empties what was searched among its results, and what hangs on that', () => {
  // City is narrowed by state and school by city, so emptying city empties school in turn.
  expect(takeAnswer(fields, answers, 'state', 'RJ')).toEqual({ state: 'RJ', city: null, school: null })
  expect(takeAnswer(fields, answers, 'state', 'PE')).toEqual(answers)
  // A new object with the same id is the same answer, so the school stays.
  expect(takeAnswer(fields, answers, 'city', { id: 4 })).toEqual(answers)
})

test('a search result is known by its id, and sent as the attribute that was asked for', () => {
  expect(searchQuery(fields[2].searcheable!, 'gua', answers)).toEqual({
    page: { size: 10 },
    filter: { name: { like: '%gua%' }, city_id: { eq: 4 } },
  })
  // `inep_code` is looked up in the record as `inepCode`.
  expect(answersToSend(fields.slice(2), answers)).toEqual({ school: '26001233' })
})
