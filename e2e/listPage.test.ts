import { expect, kitTest as test } from './test'

test('a page of the kit finds, creates and edits records, and loses nothing when that fails', async ({
  page,
  sample,
}) => {
  await page.goto('/#/ListPage')
  const rows = page.getByRole('group', { name: 'Turmas' }).getByRole('button')
  const name = page.getByLabel('Nome', { exact: true })
  const save = page.getByRole('button', { name: 'Salvar' })
  await expect(rows).toHaveCount(3)

  await page.getByPlaceholder('Nome da turma').fill('nada')
  await expect(page.getByText('Nenhuma turma com esse nome')).toBeVisible()
  await page.getByPlaceholder('Nome da turma').fill('2º')
  await rows.click()
  await name.fill('2º ano C')
  sample.next({ path: /classes\/2$/ }, { status: 500 })
  await save.click()
  await expect(page.getByText('Não foi possível salvar a turma.')).toBeVisible()
  await save.click()
  await expect(rows).toHaveText('2º ano C')

  await page.getByRole('button', { name: 'Nova turma' }).click()
  await expect(save).toBeDisabled()
  await name.fill('2º ano D')
  await save.click()
  await expect(rows).toHaveText(['2º ano C', '2º ano D'])
})
