import { expect, open, test } from './test'

test('a step back on the first page closes what lies over it, and then leaves', async ({ page, at }) => {
  const add = page.getByRole('button', { name: 'Adicionar escala' })
  const dialog = page.getByRole('dialog')
  await page.goto('about:blank')
  await open(page, 'admin', at('horizonte', '/#/processes/scales'))
  await add.click()
  await page.getByLabel('Nome', { exact: true }).fill('Engajamento')
  await page.goBack()
  await expect(dialog).toHaveCount(0)

  await add.click()
  await page.getByRole('button', { name: 'Cancelar' }).click()
  await expect(dialog).toHaveCount(0)
  await page.goBack().catch(() => {})
  await expect.poll(() => page.url()).toBe('about:blank')
})

test('a list that is open in a dialog closes alone', async ({ page, at }) => {
  await open(page, 'admin', at('horizonte', '/#/settings/users'))
  await page.getByRole('button', { name: 'Criar novo usuário' }).click()
  await page.getByRole('dialog').getByRole('combobox').last().click()
  const options = page.getByRole('listbox')
  await expect(options).toBeVisible()
  await page.goBack()
  await expect(options).toHaveCount(0)
  await expect(page.getByRole('dialog')).toBeVisible()
})
