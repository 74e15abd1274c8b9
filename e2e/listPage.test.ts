import { expect, kitTest as test } from './test'

test('a page of the kit finds, creates, edits and removes records, and loses nothing when that fails', async ({
  page,
  sample,
}) => {
  await page.goto('/#/ListPage')
  const names = page.locator('tbody td:first-child')
  const search = page.getByPlaceholder('Nome da turma')
  const name = page.getByLabel('Nome', { exact: true })
  const save = page.getByRole('button', { name: 'Salvar' })
  await expect(names).toHaveCount(10)

  await search.fill('nada')
  await expect(page.getByText('Nenhuma turma com esse nome')).toBeVisible()
  await search.fill('2º')
  await page.getByRole('button', { name: 'Editar 2º ano B' }).click()
  await name.fill('2º ano C')
  sample.next({ path: /classes\/\d+$/ }, { status: 500 })
  await save.click()
  await expect(page.getByText('Não foi possível salvar a turma.')).toBeVisible()
  await save.click()
  await expect(names).toHaveText(['2º ano A', '2º ano C'])

  await page.getByRole('button', { name: 'Nova turma' }).click()
  await expect(save).toBeDisabled()
  await name.fill('2º ano D')
  await save.click()
  await expect(names).toHaveText(['2º ano A', '2º ano C', '2º ano D'])

  await page.getByRole('button', { name: 'Excluir 2º ano C' }).click()
  sample.next({ method: 'DELETE', path: /classes/ }, { lose: true })
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(page.getByText('Não foi possível excluir a turma.')).toBeVisible()
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(names).toHaveText(['2º ano A', '2º ano D'])
})
