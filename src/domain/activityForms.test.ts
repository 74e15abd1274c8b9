import { expect, test } from 'vitest'
import {
  addressIn,
  descriptionField,
  embedFields,
  faultIn,
  isAddress,
  isAddressIfAny,
  titleField,
} from './activityForms'

test.each([
  ['https://escola.example/refrao', true],
  ['Ouça em http://www.escola.example, por favor', true],
  ['http://127.0.0.1:8000/files/canto.mp3', true],
  ['escola.example/refrao', false],
  ['HTTPS://escola.example', false],
  ['https://', false],
  ['', false],
])('%j is an address: %s', (text, isRight) => {
  expect(isAddress.$validator(text)).toBe(isRight)
  expect(isAddressIfAny.$validator(text)).toBe(isRight || !text)
})

const code = embedFields.find(({ name }) => name === 'html')!

test.each([
  [titleField, '  ', 'O título é obrigatório'],
  [titleField, null, 'O título é obrigatório'],
  [titleField, 'Oi', 'O título deve possuir três ou mais caracteres'],
  [titleField, 'Olá', undefined],
  [descriptionField, '', undefined],
  [descriptionField, '<p>Oi</p>', 'A descrição deve possuir três ou mais caracteres'],
  [descriptionField, '<p>Olá</p>', undefined],
  [code, '<iframe/>', 'Esse campo deve conter ao menos 10 caracteres'],
  [code, '<iframe></iframe>', 'O texto inserido deve conter uma URL válida'],
  [code, '<iframe src="https://escola.example/a"></iframe>', undefined],
])('of $name, %j is told: %j', (field, text, fault) => {
  expect(faultIn(field, text)).toBe(fault)
})

test('the address is taken out of a code', () => {
  expect(addressIn('<iframe src="HTTPS://escola.example/a?b=1&c=2."></iframe>')).toBe(
    'HTTPS://escola.example/a?b=1&c=2',
  )
  expect(addressIn('sem endereço')).toBe('')
})
