/*
 * Drives the settings page of an institution from end to end. Each test changes the sample world
 * behind the page or makes a request fail with `sample.next`, acts in the browser, and compares
 * what the page shows with what the world holds. The alias form has its own helper, which stops at
 * the confirmation, so that the same steps serve a refused change and an accepted one.
 */
import type { Page } from '@playwright/test'
import { areas, comeBack, expect, open, signIn, test } from './test'

const settings = '/#/institution/configuration'

async function changeAlias(page: Page, alias: string) {
  await page.getByLabel('Sub-domínio').fill(alias)
  // The button stays disabled for an alias that is taken, so the answer of the availability check
  // is awaited before the click.
  await expect(page.getByText('Sub-domínio disponível.')).toBeVisible()
  await page.getByRole('button', { name: 'ALTERAR URL' }).click()
  await page.getByRole('button', { name: 'Alterar', exact: true }).click()
}

test('the data of an institution are saved apart, and none is lost to another', async ({
  page,
  sample,
  at,
}) => {
  const { institutions } = sample.world
  await open(page, 'secretaria', at('ipe', settings))
  const address = page.getByLabel('Endereço')
  const phone = page.getByLabel('Telefone')
  await address.fill('Alameda das Rosas, 300')
  const logo = page.getByRole('figure').filter({ hasText: 'Logo' })
  await logo.getByRole('button', { name: 'Escolher uma imagem' }).click()
  const picture = { name: 'logo.png', mimeType: 'image/png', buffer: await page.screenshot() }
  await page.locator('#imageInput').setInputFiles(picture)
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(page.getByText('Logo adicionada com sucesso ao perfil da conta.')).toBeVisible()
  await expect(address).toHaveValue('Alameda das Rosas, 300')

  // A colleague changes the city in the world while the page still shows the old one. Saving the
  // phone afterwards must not write the old city back.
  institutions.update(institutions.get(6), { city: 'De um colega' })
  await phone.clear()
  // Key by key, so that the mask sees each digit: 62998765432 ends as (62) 99876-5432.
  await phone.pressSequentially('62998765432')
  await phone.press('Enter')
  await expect(page.getByText('As informações de sua conta foram salvas com sucesso.')).toBeVisible()
  await comeBack(page)
  await expect(page.getByLabel('Cidade')).toHaveValue('De um colega')
  await page.reload()
  await expect(address).toHaveValue('Alameda das Rosas, 300')
  await expect(phone).toHaveValue('(62) 99876-5432')
  await expect(page.getByLabel('Cidade')).toHaveValue('De um colega')
  const remove = logo.getByRole('button', { name: 'Remover a imagem' })
  await remove.click()
  await expect(page.getByText('Logo removida com sucesso do perfil da conta.')).toBeVisible()
  await expect(remove).toBeHidden()
})

test('a new alias leads to a new address, and the former one can be taken back', async ({
  page,
  sample,
  at,
}) => {
  // Installed before the page opens, so that its timers run on this clock and the wait before the
  // redirect can be skipped below.
  await page.clock.install()
  await open(page, 'secretaria', at('ipe', settings))
  const alias = page.getByLabel('Sub-domínio')
  await alias.fill('horizonte')
  await expect(page.getByText('já está sendo utilizado')).toBeVisible()
  await expect(page.getByRole('button', { name: 'ALTERAR URL' })).toBeDisabled()
  // One failed check must not count as an answer. The retry gets the real one, which is that
  // aurora is taken as well.
  sample.next({ path: /institution_by_subdomain$/ }, { status: 500 })
  await alias.fill('aurora')
  await expect(page.getByText('Não foi possível verificar')).toBeVisible()
  await page.getByRole('button', { name: 'Tentar novamente' }).click()
  await expect(page.getByText('já está sendo utilizado')).toBeVisible()
  await alias.fill('')
  await expect(page.getByText('Sub-domínio não pode ser vazio.')).toBeVisible()
  // Capitals, accents and spaces are dropped while typing: ' Ipê Goiânia ' becomes ipegoiania.
  await alias.pressSequentially(' Ipê Goiânia ')
  await expect(alias).toHaveValue('ipegoiania')

  sample.next({ method: 'PUT', path: /institutions\/6$/ }, { status: 500 })
  await changeAlias(page, 'ipegoiania')
  await expect(page.getByText('Não foi possível alterar a URL de acesso.')).toBeVisible()
  // After the refusal the confirmation is still open, so its button alone is pressed again.
  await page.getByRole('button', { name: 'Alterar', exact: true }).click()
  await expect(page.getByText('Você será redirecionado')).toBeVisible()
  await page.clock.fastForward(5000)
  await expect(page).toHaveURL(new RegExp(`^${at('ipegoiania')}`))

  await signIn(page, 'secretaria')
  await changeAlias(page, 'ipe')
  await expect(page.getByText('Você será redirecionado')).toBeVisible()
  expect(sample.world.institutions.get(6).subdomainAlias).toBe('ipe')
})

test('a phone number with its country is kept as it was stored', async ({ page, sample, at }) => {
  const phone = '+55 (81) 98877-6655'
  sample.world.institutions.update(sample.world.institutions.get(1), { phone })
  sample.next({ path: /institutions\/1$/ }, { status: 500 })
  await open(page, 'admin', at('horizonte', settings))
  await page.getByRole('button', { name: 'Tentar novamente' }).click()
  await expect(page.getByLabel('Telefone')).toHaveValue(phone)
  await page.getByLabel('Cidade').fill('Olinda')
  // Whoever leaves is asked first.
  await areas(page).first().click()
  await expect(page.getByText('As últimas alterações não foram salvas.')).toBeVisible()
  await page.getByRole('button', { name: 'Salvar', exact: true }).click()
  await expect(page).toHaveURL(/processes/)
  // The whole record is compared: the new city is there, and the phone still has its +55, not cut
  // down to the national mask.
  await expect.poll(() => sample.world.institutions.get(1)).toMatchObject({ city: 'Olinda', phone })
})
