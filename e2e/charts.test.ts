import type { Page } from '@playwright/test'
import { expect, kitTest as test } from './test'

/** Screen readers find what stands in a canvas. */
const figures = (page: Page, name: string) => page.getByRole('table', { name, includeHidden: true })

const kinds = [
  ['Cursos por dia', '05/01/2023 11 5', '05/01/2023 22 10'],
  ['Anotações', 'Nov 2025 9 1', 'Nov 2025 18 2'],
  ['Nivelamento', 'Dentro da média 25%', 'Dentro da média 50%'],
  ['Usuários por perfil', 'Andamento 5', 'Andamento 10'],
  ['Formações', 'Não iniciados 3', 'Não iniciados 6'],
]

test('each chart tells its figures, and takes new ones', async ({ page }) => {
  await page.goto('/#/Charts')
  const row = (name: string, text: string) =>
    expect(figures(page, name).getByRole('row', { name: text, includeHidden: true })).toHaveCount(1)
  for (const [name, text] of kinds) await row(name, text)
  await page.getByRole('button', { name: 'Outros dados' }).click()
  for (const [name, , text] of kinds) await row(name, text)
})

test('a hidden slice leaves the total, whichever legend hides it', async ({ page }) => {
  await page.goto('/#/Charts')
  const drawn = page.getByRole('region', { name: 'Rosca com total' })
  const listed = page.getByRole('region', { name: 'Rosca com a legenda em lista' })
  const total = (place: typeof drawn, text: string) => expect(place.getByRole('status')).toHaveText(text)

  await total(drawn, 'Total: 20')
  const canvas = drawn.locator('canvas')
  await canvas.click({ position: { x: 400, y: 115 } })
  await total(drawn, 'Total: 8')
  await canvas.click({ position: { x: 400, y: 150 } })
  await total(drawn, 'Não iniciados: 3')

  await total(listed, 'Total: 20')
  await listed.getByRole('button', { name: 'Finalizado' }).click()
  await total(listed, 'Total: 8')
  // What is hidden stays so.
  await page.getByRole('button', { name: 'Outros dados' }).click()
  await total(listed, 'Total: 16')
  await total(drawn, 'Não iniciados: 6')

  await page.getByRole('button', { name: 'Só zeros' }).click()
  await total(drawn, 'Ninguém iniciou: 0')
  await page.getByRole('button', { name: 'Outros dados' }).click()
  await total(drawn, 'Não iniciados: 3')
})

test('a click holds the figures of a slice', async ({ page }) => {
  // Nothing moves below the pointer.
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.goto('/#/Charts')
  const drawn = page.getByRole('region', { name: 'Rosca com total' })
  const canvas = drawn.locator('canvas')
  const center = (text: string) => expect(drawn.getByRole('status')).toHaveText(text)
  const green = { x: 280, y: 190 }
  const elsewhere = { x: 5, y: 5 }

  await canvas.hover({ position: green })
  await center('Finalizado: 12')
  await canvas.hover({ position: elsewhere })
  await center('Total: 20')
  await canvas.click({ position: green })
  await canvas.hover({ position: elsewhere })
  await page.waitForTimeout(400)
  await center('Finalizado: 12')
})
