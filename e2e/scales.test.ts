import type { Page } from '@playwright/test'
import { comeBack, dialog, expect, open, test } from './test'

async function openScales(page: Page, login: string) {
  await open(page, login)
  await page.getByRole('link', { name: 'Formação', exact: true }).click()
  await page.getByRole('tab', { name: 'Escala de Desenvolvimento' }).click()
}

const level = (page: Page, value: number) => page.getByLabel(`Nome do nível ${value}`, { exact: true })
const levels = (page: Page) => dialog(page).getByRole('listitem')

test('an editor makes a scale, finds it again, and removes it', async ({ page, sample }) => {
  await openScales(page, 'editora')
  await page.getByRole('button', { name: 'Adicionar escala' }).click()
  const save = page.getByRole('button', { name: 'Salvar' })
  await page.getByLabel('Nome', { exact: true }).fill('Engajamento')
  await page.getByText('Não aplicável').click()
  for (const [index, name] of ['Baixo', 'Médio', 'Alto'].entries()) await level(page, index + 1).fill(name)
  await page.getByRole('button', { name: 'Adicionar nível' }).click()
  await expect(save).toBeDisabled()
  await page.keyboard.type('Pleno')
  await page.getByText('Decrescente').click()
  await page.getByRole('button', { name: 'Remover o nível 2' }).click()
  await expect(levels(page)).toHaveText(['0', '1', '2', '3'])

  // The server has done it all the same.
  sample.next({ path: /scales$/ }, { lose: true })
  await save.click()
  await expect(page.getByText('Não foi possível salvar a escala.')).toBeVisible()
  await save.click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  expect(sample.world.scales.where('name', 'Engajamento')).toHaveLength(1)

  await page.reload()
  await page.getByRole('button', { name: 'Editar Engajamento' }).click()
  await expect(page.getByLabel('Decrescente')).toBeChecked()
  for (const [index, name] of ['Baixo', 'Alto', 'Pleno'].entries())
    await expect(level(page, index + 1)).toHaveValue(name)
  await page.getByRole('button', { name: 'Cancelar' }).click()

  const remove = page.getByRole('button', { name: 'Excluir Engajamento' })
  const confirm = page.getByRole('button', { name: 'Excluir', exact: true })
  await remove.click()
  sample.next({ path: /scales\/\d+$/ }, { status: 500 })
  await confirm.click()
  await expect(page.getByText('Não foi possível apagar a escala.')).toBeVisible()
  await confirm.click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(remove).toHaveCount(0)
})

test('a scale that forms use is locked and stays', async ({ page }) => {
  await openScales(page, 'admin')
  await page.getByRole('button', { name: 'Editar Prática em sala de aula' }).click()
  await expect(page.getByRole('dialog')).toContainText('utilizada por 3 formulários de observação')
  await expect(level(page, 1)).toBeDisabled()
  await expect(page.getByRole('button', { name: 'Salvar' })).toHaveCount(0)
  await page.getByRole('button', { name: 'Fechar' }).click()
  await page.getByRole('button', { name: 'Excluir Prática em sala de aula' }).click()
  const refusal = page.getByRole('dialog', { name: 'Esta escala não pode ser' })
  await expect(refusal).toContainText('existem 3 formulários de observação')
})

test('what was typed into a scale that colleagues change, use or delete is kept', async ({
  page,
  sample,
}) => {
  const { rubrics, scales } = sample.world
  const [scale] = scales.where('name', 'Autonomia das crianças')
  const forms = rubrics.where('scaleId', scale.id)
  for (const form of forms) rubrics.update(form, { scaleId: null })
  const name = page.getByLabel('Nome', { exact: true })
  const save = page.getByRole('button', { name: 'Salvar' })
  await openScales(page, 'admin')
  const edit = () => page.getByRole('button', { name: 'Editar Autonomia' }).click()
  await edit()
  await name.fill('Autonomia')
  scales.update(scale, { description: 'De um colega' })
  await save.click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  expect(scales.get(scale.id)).toMatchObject({ name: 'Autonomia', description: 'De um colega' })
  scales.update(scale, { description: 'De outro colega' })
  await comeBack(page)
  await expect(page.getByText('De outro colega')).toBeVisible()

  await edit()
  await name.fill('Autonomia na creche')
  rubrics.update(forms[0], { scaleId: scale.id })
  await save.click()
  await expect(page.getByText('já está sendo utilizada por um formulário')).toBeVisible()
  await save.click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  expect(scales.where('name', 'Autonomia na creche')).toHaveLength(1)

  await page.getByRole('button', { name: 'Excluir Autonomia na creche' }).click()
  rubrics.update(forms[0], { scaleId: scales.where('name', 'Autonomia na creche')[0].id })
  await page.getByRole('button', { name: 'Excluir', exact: true }).click()
  await expect(page.getByRole('dialog', { name: 'Esta escala não pode ser' })).toBeVisible()
})

test('a list that fails is no empty one', async ({ page, sample, at }) => {
  sample.next({ path: /scales$/ }, { status: 500 })
  await open(page, 'diretora', at('aurora', '/#/processes/scales'))
  await page.getByRole('button', { name: 'Tentar novamente' }).click()
  await page.getByRole('button', { name: 'Criar escala' }).click()
  await expect(levels(page)).toHaveCount(3)
})
