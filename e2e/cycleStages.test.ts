import type { Page } from '@playwright/test'
import { act, dialog, dialogs, expect, open, test } from './test'

const toggle = (page: Page, name: string) => page.getByRole('switch', { name, exact: true })
const stage = (page: Page, name: string) => page.getByRole('region', { name, exact: true })
const duration = (page: Page, name: string) => stage(page, name).getByLabel('Duração da etapa em dias')
const name = (page: Page) => page.getByLabel('Nome do processo de formação')

async function openCycles(page: Page) {
  await open(page, 'editora', '/#/processes/all')
}

async function choose(page: Page, field: string, option: string) {
  await page.getByLabel(field, { exact: true }).click()
  await page.getByRole('option', { name: option, exact: true }).click()
}

/** Those far down are made when they come into view. */
async function chooseLastDay(page: Page) {
  await page.getByLabel('Dia', { exact: true }).click()
  await page.getByRole('option', { name: '01', exact: true }).waitFor()
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('Enter')
}

test('a cycle without mentors begins anew on the days of the year that an editor has chosen', async ({
  page,
  sample,
}) => {
  await openCycles(page)
  await act(page, 'Editar Planejamento do semestre').click()
  await expect(page.getByText('Associe os gestores')).toBeVisible()
  await expect(page.getByText('Associe os mentores')).toHaveCount(0)
  await act(page, 'Fechar').click()
  await expect(dialogs(page)).toHaveCount(0)

  await act(page, 'Criar processo de formação').click()
  await toggle(page, 'Processo sem mentor').click()
  await expect(toggle(page, 'Feedback')).not.toBeChecked()
  await expect(toggle(page, 'Feedback')).toBeDisabled()

  await toggle(page, 'Recorrência').click()
  await act(page, 'Adicionar recorrência').click()
  await act(dialog(page), 'Salvar').click()
  await choose(page, 'Mês', 'Dezembro')
  await chooseLastDay(page)
  await choose(page, 'Mês', 'Novembro')
  await act(dialog(page), 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(2)
  await chooseLastDay(page)
  await act(dialog(page), 'Salvar').click()
  await act(page, 'Adicionar recorrência').click()
  await choose(page, 'Mês', 'Janeiro')
  await choose(page, 'Dia', '05')
  await act(dialog(page), 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(1)
  await page.getByText('Encerrar a automatização deste ciclo após').click()
  await page.getByLabel('Repetições').fill('1')
  await expect(page.locator('.limit')).toContainText('repetição')
  await name(page).fill('Diário de classe')
  sample.next({ method: 'POST', path: /cycles$/ }, { status: 500 })
  await act(page, 'Salvar').click()
  await expect(page.getByText('Erro ao salvar processo de formação.')).toBeVisible()
  await act(page, 'Salvar').click()
  await expect(page.getByText('Processo de formação salvo com sucesso.')).toBeVisible()

  await page.reload()
  await act(page, 'Editar Diário de classe').click()
  await expect(toggle(page, 'Feedback')).toBeDisabled()
  await expect(page.getByLabel('Repetições')).toHaveValue('1')
  await expect(page.getByText(/^\d\d, [A-Z]{3}$/)).toHaveText(['05, JAN', '30, NOV'])
  await act(page, 'Excluir 05, JAN').click()
  await act(page, 'Sim, excluir').click()
  await expect(page.getByText(/^\d\d, [A-Z]{3}$/)).toHaveText(['30, NOV'])
  await act(page, 'Excluir 30, NOV').click()
  await act(page, 'Sim, excluir').click()
  await expect(act(page, 'Adicionar recorrência')).toBeFocused()
})

test('a step that can be saved half done says what is missing before it can be left', async ({ page }) => {
  await openCycles(page)
  await act(page, 'Criar processo de formação').click()
  await expect(act(page, 'Salvar')).toBeDisabled()
  await name(page).fill('Avaliar para aprender')
  for (const title of ['Cursos', 'Observação de Sala de Aula', 'Autorreflexão', 'Feedback', 'Nivelamento']) {
    await toggle(page, title).click()
  }
  await duration(page, 'Avaliação Final').fill('5')
  await expect(stage(page, 'Avaliação Final')).toContainText('é necessário ativar a etapa de Nivelamento')
  await act(page, 'Salvar').click()
  await expect(page.getByText('Processo de formação salvo com sucesso.')).toBeVisible()

  await toggle(page, 'Nivelamento').click()
  await duration(page, 'Nivelamento').pressSequentially('-a3')
  await expect(duration(page, 'Nivelamento')).toHaveValue('3')
  await duration(page, 'Projeto Final').fill('20')
  await expect(page.getByLabel('Pendente')).toHaveCount(1)
  await expect(act(page, 'Próximo passo')).toBeDisabled()
  await stage(page, 'Projeto Final').getByText('Textos').click()
  await expect(page.getByLabel('Pendente')).toHaveCount(0)
  // The stages that the first save has made are saved again, and no others.
  await act(page, 'Próximo passo').click()
  await expect(name(page)).toHaveCount(0)

  await page.reload()
  await act(page, 'Editar Avaliar para aprender').click()
  await expect(duration(page, 'Nivelamento')).toHaveValue('3')
  await expect(stage(page, 'Projeto Final').getByRole('checkbox', { name: 'Textos' })).toBeChecked()
  await expect(page.getByText('Etapa configurada')).toHaveCount(3)
  await expect(page.getByText('Duração da etapa em dias')).toHaveCount(7)
})
