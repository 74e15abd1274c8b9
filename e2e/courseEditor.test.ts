import type { Page } from '@playwright/test'
import { act, dialog, dialogs, expect, open, test } from './test'

const name = (page: Page) => page.getByLabel('Nome do curso', { exact: false }).last()

async function close(page: Page) {
  await act(page, 'Fechar').click()
  await expect(dialogs(page)).toHaveCount(0)
}

test('the first course of a school goes as long as nothing has come to it, and stays once it has a name', async ({
  page,
  sample,
}) => {
  await open(page, 'secretaria', '/#/courses')
  await act(page, 'Criar curso').click()
  await expect(name(page)).toHaveValue('Novo curso')
  await page.screenshot({ path: '/tmp/editorframe/new.png' })
  await close(page)
  await expect(page.getByText('Crie seu primeiro curso')).toBeVisible()

  sample.next({ method: 'POST', path: /courses$/ }, { status: 503 })
  await act(page, 'Criar curso').click()
  await expect(page.getByText('Erro ao criar curso')).toBeVisible()
  await expect(dialogs(page)).toHaveCount(0)

  await page.goto('/#/courses/create')
  await expect(name(page)).toHaveValue('Novo curso')
  await expect(page).toHaveURL(/#\/courses$/)
  await name(page).fill('Primeiros passos')
  await close(page)
  await page.reload()
  await act(page, 'Excluir Primeiros passos').click()
  await act(dialog(page), 'Ok').click()
  await expect(page.getByText('Curso apagado com sucesso')).toBeVisible()
  await expect(page.getByText('Crie seu primeiro curso')).toBeVisible()
})
