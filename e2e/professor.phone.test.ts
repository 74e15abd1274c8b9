import { expect, open, test } from './test'

test('on a phone the notifications wait in the profile', async ({ page }) => {
  await open(page, 'professor')
  const tabs = page.getByRole('navigation').getByRole('link')
  await expect(tabs).toHaveText(['Formações', 'Cursos', 'Portfólio', 'Canais', 'Perfil'])
  const dot = page.getByLabel('Notificações não lidas')
  await expect(dot).toBeVisible()

  await tabs.last().click()
  const notifications = page.getByRole('button', { name: 'Notificações' })
  await expect(notifications).toContainText('12')
  await notifications.click()
  const drawer = page.getByRole('dialog', { name: 'Notificações' })
  const unread = drawer.locator('.-unread')
  await expect(unread).not.toHaveCount(0)

  await unread.first().click()
  await expect(page).not.toHaveURL(/profile/)
  await page.goBack()
  await expect(dot).toBeHidden()

  await expect(notifications).not.toContainText(/\d/)
  await notifications.click()
  await drawer.getByRole('button', { name: 'Marcar todas como lidas' }).click()
  await expect(unread).toHaveCount(0)
})
