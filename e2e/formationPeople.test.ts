/*
 * Checks the report on a cycle's mentors and managers: a list in a dialog, the figures above it,
 * and the details of one person behind each row. The first test goes by keyboard and carries one
 * number from the list into the details, where tile and rows must agree with it. The second looks
 * at the managers' side and at addresses that name nobody fitting.
 */
import type { Page } from '@playwright/test'
import type { Sample } from '../sample/server'
import { act, dialog, expect, open, test } from './test'

const rows = (page: Page) => dialog(page).locator('tbody tr')
const figures = (page: Page) => dialog(page).locator('section').first().locator('.number')
/**
 * The id is looked up by the cycle's name, so the name has to exist in the sample.
 */
const reportOn = ({ world }: Sample, cycle: string) =>
  `/#/reports/formations/${world.cycles.where('name', cycle)[0].id}`

test('by keyboard one finds the mentor for whom most people wait, writes to her and looks through her people', async ({
  page,
  sample,
}) => {
  // The first request for the figures fails while the list still comes with its ten rows, and
  // trying again brings the figures.
  sample.next({ path: /mentors\/stats$/ }, { status: 500 })
  await open(page, 'admin', '/#/reports/formations')
  const way = page.locator('a[href$="/mentors"]')
  await way.press('Enter')
  await expect(rows(page)).toHaveCount(10)
  await act(page, 'Tentar novamente').press('Enter')
  await expect(figures(page)).toHaveCount(5)
  await act(page, 'Próxima página').press('Enter')
  await expect(rows(page)).toHaveCount(2)
  // The last page takes that button away.
  await expect(dialog(page).locator(':focus')).toHaveCount(1)

  // Another stage begins on its first page.
  await dialog(page).getByRole('tab', { name: 'Cursos' }).press('ArrowRight')
  // The arrow key moves between the tabs, and Enter opens the one wanted.
  await dialog(page).getByRole('tab', { name: 'Evidências' }).press('Enter')
  await expect(rows(page)).toHaveCount(10)
  await expect(figures(page)).toHaveCount(4)
  // Sorted upwards by this column, the mentor with most people waiting stands in the last row of
  // the last page.
  await dialog(page)
    .getByRole('columnheader', { name: /Aguardando\s+Mentor$/ })
    .press('Enter')
  await act(page, 'Próxima página').press('Enter')
  await expect(rows(page)).toHaveCount(2)
  const [waiting] = await rows(page).last().locator('td:nth-child(3)').allTextContents()
  expect(Number(waiting)).toBeGreaterThan(0)
  const write = act(rows(page).last(), /^Enviar email a/)
  await write.press('Enter')
  await page.getByLabel('Digite sua mensagem').fill('Há quem espere por você.')
  await act(page, 'Enviar').press('Enter')
  await expect(page.getByText('Mensagem enviada')).toBeVisible()
  await expect(write).toBeFocused()
  // Two rows again show that writing the mail has kept both the sorting and the second page.
  await expect(rows(page)).toHaveCount(2)

  await rows(page)
    .last()
    .getByRole('link', { name: /^Detalhar/ })
    .press('Enter')
  const tile = act(page, /^Aguardando Mentor\b/)
  await expect(tile.locator('.number')).toHaveText(waiting)
  await tile.press('Enter')
  // An array asks for exactly as many rows as it has entries: a '3' in the list means three rows,
  // each with this status.
  await expect(rows(page)).toHaveText(Array.from({ length: Number(waiting) }, () => /AGUARDANDO MENTOR/))
  // The popup is awaited before the key is pressed, or it could open unnoticed.
  const [process] = await Promise.all([
    page.waitForEvent('popup'),
    rows(page)
      .first()
      .getByRole('link', { name: /^Detalhar/ })
      .press('Enter'),
  ])
  await expect(process).toHaveURL(/\/cycle\/\d+\/evidences$/)
  await act(page, 'Fechar').press('Enter')
  await expect(page).toHaveURL(/\/mentors$/)
  await expect(rows(page)).toHaveCount(10)
  await page.keyboard.press('Escape')
  await expect(way).toBeFocused()
})

test('projects wait for each manager, and belong to the one who has graded them', async ({
  page,
  sample,
}) => {
  const { world } = sample
  const report = reportOn(sample, 'Docência compartilhada')
  const [{ id: managerId, name }] = world.users.where('email', 'gestora@escola.example')

  await open(page, 'gestora', `${report}/managers`)
  await expect(figures(page)).toHaveCount(5)
  const own = rows(page).filter({ hasText: name! })
  await expect(own.locator('td:nth-child(4)')).toHaveText(/^[1-9]/)
  // Her own row counts waiting projects from 1 up, while a manager without any shows a dash.
  await expect(rows(page).filter({ hasNotText: name! }).first().locator('td:nth-child(4)')).toHaveText('-')
  await expect(act(own, /^Enviar email a/)).toBeDisabled()
  await own.getByRole('link', { name: /^Detalhar/ }).click()
  await expect(dialog(page, new RegExp(`^Detalhamento de ${name}`))).toBeVisible()
  for (const [title, status] of [
    ['Aguardando Gestor', /AGUARDANDO GESTOR/],
    ['Aguardando Mentorado', /INICIADO|AGUARDANDO MENTORADO/],
    ['Finalizado', /FINALIZADO\d+%/],
  ] as const) {
    const tile = act(dialog(page), new RegExp(`^${title}\\b`))
    await tile.click()
    // The tile's number must return at the end of the list's text, so a tile with 7 needs 'de 7'
    // there.
    await expect(
      dialog(page).getByText(new RegExp(`de ${await tile.locator('.number').textContent()}$`)),
    ).toBeVisible()
    await expect(rows(page).first()).toHaveText(status)
  }

  // Whoever isn't one leads to the list, and so does a stage that there isn't.
  for (const [address, list] of [
    [`mentor/${managerId}/other`, 'mentors'],
    ['managers/99999', 'managers'],
  ]) {
    await page.goto(`${report}/${address}`)
    await expect(page).toHaveURL(new RegExp(`/${list}$`))
    await expect(rows(page).first()).toBeVisible()
  }
})
