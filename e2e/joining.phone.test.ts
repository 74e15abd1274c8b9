/*
 * Covers two ways into the app on a phone: an invitation that ends in a new profile, and a deep
 * link handed over by the phone shell while another page is open.
 */
import { installPhone, type Phone } from '../testing/phone'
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

test('inside the phone app, a new link takes the place of the one that is open', async ({ page, sample }) => {
  // Must come before `goto`, as init scripts run ahead of the scripts of a page that loads
  // afterwards.
  await page.addInitScript(installPhone)
  await page.goto(sample.links.closedCycle)
  await expect(page.getByText('este processo de formação não é mais público')).toBeVisible()
  // The shell passes path and query without the host.
  const { pathname, search } = new URL(sample.links.publicCycle)
  await page.evaluate((deepLink) => {
    const phone = window.phoneShell as Phone
    phone.happen('ready')
    phone.happen('link', { deepLink })
  }, pathname + search)
  await expect(page.getByLabel('Seu nome')).toBeVisible()
})
