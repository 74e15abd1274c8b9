import { expect, test } from 'vitest'
import { followersText, slugForm } from './channels'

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
