/*
 * Runs the code dialog and the partner form by touch, where a search opens as a second dialog over
 * the form. The tests take codes and links from `sample` and check which dialog is left after a
 * tap, a step back or a sign-out.
 */
import { expect, open, test } from './test'

test.use({ settings: { INSTITUTION_DOMAIN: 'dalquin' } })

test('the code of a new mail confirms an address on the phone', async ({ page, sample, at }) => {
  await open(page, 'pendente', at('dalquin'))
  const code = page.getByLabel('Digite o código')
  await expect(code).toBeFocused()
  await page.getByRole('button', { name: 'Deseja reenviar o código?' }).click()
  await expect(page.getByText('Novo código enviado!')).toBeVisible()
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(code).toBeVisible()
  // The notice above has confirmed the new mail, so its subject can be read. It begins with the
  // six digits; if it didn't, `exec` would give null and the test would fail here.
  await code.pressSequentially(/^\d{6}/.exec(sample.mails[0].subject)![0])
  await expect(page.getByText('Sua conta foi ativada!')).toBeVisible()
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(code).toBeHidden()
  await expect(page.getByRole('link', { name: 'Formações' })).toBeVisible()
})

test('whose time is up can only sign out on the phone, too', async ({ page, at }) => {
  await open(page, 'expirada', at('dalquin'))
  const title = page.getByText('Código de verificação')
  await expect(title).toBeVisible()
  await page.touchscreen.tap(195, 820)
  await expect(title).toBeVisible()
  await page.getByRole('button', { name: 'Finalizar sessão' }).click()
  await expect(title).toBeHidden()
  await expect(page.getByRole('button', { name: 'Entrar', exact: true })).toBeVisible()
})

test('a phone searches above its keyboard', async ({ page, sample }) => {
  await page.goto(sample.links.partnerForm)
  await page.locator('label', { hasText: 'Município' }).click()
  await expect(page.getByRole('dialog')).toHaveCount(2)
  // Going back has to close the search alone and leave the form standing beneath it.
  await page.goBack()
  await expect(page.getByRole('dialog')).toHaveCount(1)
  await page.locator('label', { hasText: 'Município' }).click()
  // While the search is open two fields bear this label: the last is in the dialog on top, the
  // first in the form.
  await page.getByLabel('Município').last().pressSequentially('recif')
  await page.getByRole('option', { name: 'Recife', exact: true }).click()
  await expect(page.getByLabel('Município').first()).toHaveValue('Recife')
})
