import { expect, test } from './test'

test('an invited person makes a profile on the phone', async ({ page, sample }) => {
  await page.goto(sample.links.invitation)
  await expect(page).toHaveURL(/#\/mobile\/invite\//)
  await page.getByLabel('Nome completo').fill('Tatiana Prado')
  await page.getByLabel('Senha', { exact: true }).fill('segredo1')
  await page.getByLabel('Confirme sua senha').fill('segredo1')
  await page.getByRole('button', { name: 'COMEÇAR AGORA' }).click()
  await expect(page.getByRole('link', { name: 'Formações' })).toBeVisible()
})
