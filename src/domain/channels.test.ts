import { expect, test } from 'vitest'
import {
  createChannelForm,
  followersText,
  isSameForm,
  joinForms,
  slugForm,
  whatChannelLacks,
  type ChannelForm,
} from './channels'

test.each([
  ['Canal de Matemática_2', 'canal-de-matematica-2'],
  ['Olá, Mundo!', 'ola-mundo'],
  ['Ação & Reação', 'acao--reacao'],
  ['ÉPOCA [2020]', 'epoca-2020'],
  ['a - b', 'a---b'],
  ['niño_1', 'niño-1'],
])('"%s" has the address "%s"', (name, slug) => {
  expect(slugForm(name)).toBe(slug)
  expect(slugForm(slug)).toBe(slug)
})

test.each([
  [0, 'Nenhum seguidor'],
  [1, '1 seguidor'],
  [12, '12 seguidores'],
])('%i', (subscriptionsCount, text) => expect(followersText({ subscriptionsCount })).toBe(text))

const people = (...ids: number[]) => ids.map((id) => ({ id, name: `${id}` }))
const form: ChannelForm = {
  name: 'Planejamento',
  slug: 'planejamento',
  description: 'Passo a passo.',
  styleType: 'color',
  styleValue: '#5CA9CA',
  adminType: 'invitees',
  accessType: 'everyone',
  admins: people(1, 2),
  invitees: [],
}

test.each([
  [{}, []],
  [createChannelForm(), ['Nome', 'Descrição', 'Estilo', 'Administração', 'Acesso']],
  [{ name: ' P ' }, ['Nome']],
  [{ description: ' ' }, ['Descrição']],
  // Nobody has to be invited.
  [{ admins: [] }, []],
  [{ slug: 'p' }, ['Slug']],
])('with %j a channel lacks %j', (fields, missing) => {
  expect(whatChannelLacks({ ...form, ...fields })).toEqual(missing)
})

test.each([
  // The server trims texts, has an order of its own, and keeps nobody where everybody is let in.
  [{ name: 'Planejamento ', admins: people(2, 1), invitees: people(3) }, true],
  [{ admins: people(1) }, false],
  [{ accessType: 'invitees' as const }, false],
  [{ description: 'De um colega.' }, false],
])('%j was sent: %j', (fields, isSame) => {
  expect(isSameForm({ ...form, ...fields }, form)).toBe(isSame)
})

test('what colleagues change meanwhile stays, people included', () => {
  const edited = { ...form, name: 'Planos', admins: people(2, 3, 4) }
  const now = { ...form, description: 'De um colega.', admins: people(1, 2, 4, 5) }
  expect(joinForms(form, edited, now)).toEqual({ ...now, name: 'Planos', admins: people(2, 4, 5, 3) })
})
