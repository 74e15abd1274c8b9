import type { Page } from '@playwright/test'
import type { Sample } from '../sample/server'
import { act, dialog, expect, open, test } from './test'

const cycleIn = ({ world }: Sample) => world.cycles.where('name', 'Docência compartilhada')[0].id
const rows = (page: Page) => dialog(page).locator('tbody tr').filter({ hasText: 'Detalhar' })
const score = (page: Page, row: number) => rows(page).nth(row).locator('td').nth(7)

test('the people of a feedback, and what they say of themselves beside it', async ({ page, sample }) => {
  await open(page, 'admin', `/#/reports/formations/${cycleIn(sample)}/feedback`)
  const report = dialog(page, 'Feedback - Docência compartilhada')
  await expect(report.getByRole('button', { name: /^Total de feedbacks/ }).locator('.number')).toHaveText(
    '59',
  )
  await report.getByRole('button', { name: /^Finalizadas/ }).click()
  await expect(rows(page).filter({ hasText: 'FINALIZADO' })).toHaveCount(10)
  await act(page, 'Próxima página').click()
  await expect(page.getByText(/^11 - 20 de/)).toBeVisible()
  const own = (await score(page, 0).textContent())!
  expect(own).toMatch(/^[\d.,]+%$/)

  const compare = page.getByRole('switch', { name: 'Comparar com autorreflexão:' })
  sample.next({ path: /self_reflections\/users$/ }, { status: 500 })
  await compare.click()
  await expect(page.getByText('Não foi possível carregar a comparação.')).toBeVisible()
  await expect(compare).not.toBeChecked()
  await expect(score(page, 0)).toHaveText(own)
  await compare.click()
  await expect(score(page, 0)).toHaveText(/%.*%/)
  await expect(page.getByText(/^11 - 20 de/)).toBeVisible()

  await act(page, 'Pesquisar').click()
  await page.getByPlaceholder('Nome').fill('Telma Abrantes')
  await expect(rows(page).filter({ hasText: 'Telma' }).first()).toBeVisible()
  await expect(rows(page).filter({ hasNotText: 'Telma' })).toHaveCount(0)
  const count = await rows(page).count()
  await rows(page).filter({ hasText: '2ª' }).click()
  await expect(rows(page)).toHaveCount(count + 2)
  const again = rows(page).filter({ hasText: '1ª' })
  await expect(again).toHaveCount(2)
  await expect(again.nth(0).locator('td').nth(7)).toHaveText(
    (await again.nth(1).locator('td').nth(7).textContent())!,
  )
})

test('the criteria by level and in a list, in the order that is asked for', async ({ page, sample }) => {
  await open(page, 'admin', `/#/reports/formations/${cycleIn(sample)}/self_reflection`)
  const panel = page.locator('.criteria-panel-table')
  const criteria = panel.locator('tbody tr')
  const averages = async () =>
    (await criteria.locator('td:last-child strong').allTextContents()).map(parseFloat)
  await expect(criteria).toHaveCount(8)
  await expect(criteria.first()).toContainText('1.1')
  const inOrder = await averages()
  expect(inOrder).toHaveLength(8)
  await act(panel, 'Taxa Média').click()
  expect(await averages()).toEqual([...inOrder].sort((one, other) => other - one))
  await act(panel, 'Taxa Média').click()
  expect(await averages()).toEqual([...inOrder].sort((one, other) => one - other))
  await act(panel, 'Taxa Média').click()
  expect(await averages()).toEqual(inOrder)

  await act(page, 'Em lista').click()
  await expect(criteria.first()).toContainText('Abaixo da média')
  expect(await averages()).toEqual(inOrder)
  // Here the lowest come first.
  await act(panel, 'Taxa Média').click()
  expect(await averages()).toEqual([...inOrder].sort((one, other) => one - other))
  await page.getByRole('switch', { name: 'Comparar com feedback:' }).click()
  await expect(criteria.first().locator('td:last-child')).toHaveText(/%.*%/)

  // Without the levels, the list takes their place.
  sample.next({ path: /criteria_by_level$/ }, { status: 500 })
  await act(page, 'Por nível').click()
  await expect(page.getByText('Não foi possível carregar os critérios por nível.')).toBeVisible()
  await expect(criteria.first()).toContainText('Abaixo da média')
})

test('the lines of two people, and of two stages', async ({ page, sample }) => {
  await open(page, 'admin', `/#/reports/formations/${cycleIn(sample)}/feedback`)
  const chart = page.getByRole('table', { name: 'Taxas de desenvolvimento', includeHidden: true })
  await expect(chart).toContainText('Feedback')
  await act(page, 'Comparar usuário').click()
  for (const [picker, name] of [
    ['Usuário A', 'Telma Abrantes'],
    ['Usuário B', 'Telma Brito'],
  ]) {
    await page.getByRole('combobox', { name: picker }).fill('Telma')
    await page.getByRole('option', { name, exact: true }).click()
    await expect(chart).toContainText(name)
    await expect(page.getByRole('option')).toHaveCount(0)
  }
  await page.getByRole('combobox', { name: 'Usuário B' }).fill('Telma ')
  await expect(page.getByRole('option', { name: 'Telma Cunha' })).toBeVisible()
  await expect(page.getByRole('option', { name: 'Telma Abrantes' })).toHaveCount(0)
  await page.keyboard.press('Escape')

  await page.getByRole('switch', { name: 'Comparar com autorreflexão:' }).click()
  await expect(chart).toContainText('Autorreflexão')
  await expect(chart).not.toContainText('Telma')
  await expect(page.getByRole('combobox', { name: /^Usuário/ })).toHaveCount(0)
})

test('the lists of the form, as far as it has any', async ({ page, sample }) => {
  await open(page, 'admin', `/#/reports/formations/${cycleIn(sample)}/feedback`)
  const lists = page.getByRole('group', { name: 'Listas de seleção' })
  await expect(lists.getByRole('region')).toHaveCount(4)
  await expect(lists.getByRole('region').last()).not.toBeInViewport()
  await act(page, 'Próximos').click()
  await expect(lists.getByRole('region').last()).toBeInViewport()
  await expect(page.getByRole('region', { name: 'Antes da aula' })).toContainText('1º')

  sample.next({ path: /checklists$/ }, { body: { data: [] } })
  await page.reload()
  await expect(lists.getByRole('region')).toHaveCount(4)
  await expect(page.getByRole('heading', { name: 'Checklists' })).toHaveCount(0)
})
