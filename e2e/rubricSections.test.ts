import type { Page } from '@playwright/test'
import { act, expect, kitTest as test } from './test'

const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })
const row = (page: Page, text: string) => page.locator('.item-row').filter({ hasText: text }).last()

async function open(page: Page, form: string) {
  await page.goto('/#/RubricSections')
  await page.getByLabel('Formulário').selectOption(form)
}

test('a criterion reaches a competency that is saved while its dialog is open', async ({ page, sample }) => {
  await open(page, 'Leitura em voz alta')
  const save = act(page, 'Salvar')
  await act(page, 'Adicionar Competência').click()
  await field(page, 'Nome').fill('Roda')
  await expect(page.getByText('Mínimo de 5 caracteres')).toBeVisible()
  await expect(save).toBeDisabled()
  // What was typed survives a tap beside the dialog.
  await page.mouse.click(5, 5)
  await field(page, 'Nome').fill('Roda de conversa')
  await save.dblclick()
  await expect(page.getByRole('dialog')).toHaveCount(0)

  sample.next({ path: /rubrics\/\d+$/, method: 'PUT' }, { delay: 3000 })
  const answer = page.waitForResponse((response) => response.request().method() === 'PUT')
  await act(page, 'Salvar o formulário').click()
  await row(page, 'Roda de conversa').getByRole('button', { name: 'Adicionar critério' }).click()
  await field(page, 'Nome').fill('Escuta atenta')
  for (const example of ['', 'Olha para quem fala.']) {
    await act(page, 'Adicionar exemplo').click()
    await page.keyboard.type(example)
  }
  const levels = page.getByRole('dialog').locator('.level-item')
  await expect(levels.locator('.badge')).toHaveText(['3', '2', '1'])
  await levels.first().getByRole('button', { name: 'Adicionar rubrica' }).click()
  await page.keyboard.type('Interrompe os colegas.')
  await answer
  await save.click()
  await expect(row(page, 'Escuta atenta')).toContainText('3.1')

  await act(page, 'Salvar o formulário').click()
  await expect
    .poll(() => sample.world.criteria.where('name', 'Escuta atenta').map(({ examples }) => examples))
    .toEqual([['Olha para quem fala.']])
  await page.reload()
  await open(page, 'Leitura em voz alta')
  await expect(page.getByText('Roda de conversa', { exact: true })).toHaveCount(1)
  await page.getByText('Roda de conversa', { exact: true }).click()
  await page.getByText('Escuta atenta', { exact: true }).click()
  await expect(row(page, 'Escuta atenta').locator('.level-item').first()).toContainText(
    /3.*Interrompe os colegas\./,
  )
})

test('a menu works by keyboard, and what is cancelled changes nothing', async ({ page }) => {
  await open(page, 'Leitura em voz alta')
  const options = act(page, 'Opções de Antes da leitura')
  const choose = async (key: string) => {
    await options.press('Enter')
    await page.getByRole('button', { name: key }).press('Enter')
  }
  await choose('Editar')
  await field(page, 'Nome').fill('Outro nome')
  await page.keyboard.press('Escape')
  await expect(options).toBeFocused()
  await expect(page.getByText('Escolha do livro')).toHaveCount(0)
  await choose('Excluir competência')
  await expect(page.locator('.item-row')).toHaveText([/^1\s*Depois da leitura/])
  await expect(page.locator('.item-row :focus')).toContainText('Depois da leitura')
})

test('checklists keep what was typed until the server has it', async ({ page, sample }) => {
  await open(page, 'Leitura em voz alta')
  const section = page.locator('.editor-section').filter({ hasText: 'Checklists' })
  await act(page, 'Adicionar checklist').click()
  sample.next({ path: /checklists$/ }, { status: 500 })
  await field(page, 'Nome').fill('Materiais')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Erro ao criar.')).toBeVisible()
  await expect(field(page, 'Nome')).toHaveValue('Materiais')

  // After Enter the dialog waits for the next one.
  await page.keyboard.press('Enter')
  await expect(field(page, 'Nome')).toHaveValue('')
  await expect(field(page, 'Nome')).toBeFocused()
  await page.keyboard.type('Espaço')
  await act(page, 'Salvar').dblclick()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(field(page, 'Título')).toHaveCount(2)

  sample.next({ path: /choices$/ }, { delay: 500 })
  const newItem = section.getByLabel('Novo item').first()
  for (const item of ['Livros', 'Almofadas', 'Tapete']) {
    await newItem.pressSequentially(item)
    await newItem.press('Enter')
    await newItem.press('Enter')
    await expect(newItem).toHaveValue('')
  }
  const texts = () => sample.world.choices.all.map(({ text }) => text)
  await expect.poll(() => texts().slice(-3)).toEqual(['Livros', 'Almofadas', 'Tapete'])

  // Whoever rests between two words goes on with the second one.
  await field(page, 'Item 1').press('End')
  await page.keyboard.type(' e ')
  await expect.poll(() => texts().at(-3)).toBe('Livros e')
  await expect(page.getByText('Salvando…')).toHaveCount(0)
  await page.keyboard.type('revistas')
  await expect.poll(() => texts().at(-3)).toBe('Livros e revistas')

  // A text that still waits goes with its item.
  sample.next({ path: /choices\/\d+$/, method: 'DELETE' }, { delay: 1500 })
  await field(page, 'Item 2').fill('Almofadas azuis')
  await field(page, 'Item 3').fill('Tapete azul')
  await act(page, 'Excluir Almofadas').click()
  await expect(field(page, 'Item 2')).toHaveValue('Tapete azul')
  await expect(act(page, 'Excluir Tapete azul')).toBeFocused()
  await expect.poll(() => texts().slice(-2)).toEqual(['Livros e revistas', 'Tapete azul'])
  await expect(page.getByText('Erro ao editar opção.')).toHaveCount(0)
})
