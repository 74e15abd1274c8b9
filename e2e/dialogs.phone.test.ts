/*
 * Checks on a phone that the browser's Back closes the topmost dialog first, keeps what was typed
 * when only the question is closed, and reaches the previous page once no dialog is left.
 */
import { expect, kitTest as test } from './test'

test('Back closes one layer after the other, and leaves what was typed', async ({ page }) => {
  const editor = page.getByRole('dialog', { name: 'Editando nivelamento' })
  const question = page.getByRole('dialog', { name: 'Salvar as alterações?' })
  const field = editor.getByLabel('Ainda não foi salvo')
  // Visiting another entry first gives the last step back a page to arrive at.
  await page.goto('/#/Button')
  await expect(page.getByRole('heading', { name: 'Button' })).toBeVisible()
  await page.goto('/#/DialogAddEdit')
  await page.getByRole('region', { name: 'Pergunta antes de fechar' }).getByRole('button').click()
  await field.fill('Leitura')

  await page.goBack()
  await expect(question).toBeVisible()
  await page.goBack()
  await expect(question).toBeHidden()
  await expect(field).toHaveValue('Leitura')

  await page.goBack()
  await question.getByRole('button', { name: 'Descartar' }).click()
  await expect(editor).toBeHidden()
  await expect(page).toHaveURL(/DialogAddEdit/)
  await page.goBack()
  await expect(page).toHaveURL(/Button/)
})
