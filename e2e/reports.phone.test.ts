import { act, expect, open, test } from './test'

test('Back closes the calendar of a report, and leaves the report', async ({ page }) => {
  await open(page, 'admin', '/#/reports/general')
  await page.getByRole('tab', { name: 'Formações' }).tap()
  // Both reports have a calendar.
  await expect(page.getByRole('combobox', { name: 'Formações' })).toBeVisible()
  const calendar = page.getByRole('dialog', { name: 'Início' })
  await page.getByRole('combobox', { name: 'Início' }).tap()
  await expect(act(calendar, 'Salvar')).toBeVisible()
  await page.goBack()
  await expect(calendar).toHaveCount(0)
  await expect(page).toHaveURL(/reports\/formations$/)
  await page.goBack()
  await expect(page).toHaveURL(/reports\/general$/)
})

test('whoever has nothing to report on yet reads where it is made', async ({ at, page }) => {
  await open(page, 'diretora', at('aurora', '/#/reports/formations'))
  await expect(page.getByText('Para criar uma formação, acesse a plataforma pelo computador.')).toBeVisible()
  await expect(act(page, 'Criar uma formação')).toHaveCount(0)
})
