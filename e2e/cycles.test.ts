import { devices, type Locator, type Page } from '@playwright/test'
import { expect, signIn, test } from './test'

const act = (page: Page | Locator, name: string | RegExp) => page.getByRole('button', { name, exact: true })
const card = (page: Page, name: string) => page.locator('.resource-info-card').filter({ hasText: name })
const box = (page: Page, name: string) => page.getByRole('checkbox', { name, exact: true })
/** The one on top. */
const dialog = (page: Page) => page.getByRole('dialog').last()

async function openCycles(page: Page, login: string) {
  await page.goto('/#/processes')
  await signIn(page, login)
}

async function openTeams(page: Page) {
  for (const name of ['Ensino Fundamental', 'Anos iniciais', 'Alfabetização'])
    await act(page, `Abrir ${name}`).click()
}

test('who takes teams out of a running cycle is asked first, and can put them back', async ({ page }) => {
  await openCycles(page, 'admin')
  await act(page, 'Editar Laboratório de ciências').click()
  await act(page, 'Associe os mentorados').click()
  await openTeams(page)
  await box(page, 'Turma da manhã').click()
  await box(page, 'Turma da tarde').click()
  await act(page, 'Associe os mentores').click()

  await expect(dialog(page)).toContainText('Processos serão interrompidos')
  await act(dialog(page), 'Remover Turma da manhã').click()
  await act(page, 'Sim, desejo interromper').click()
  await expect(box(page, 'Mentoria')).toBeChecked()

  await page.reload()
  await act(page, 'Editar Laboratório de ciências').click()
  await act(page, 'Associe os mentorados').click()
  await openTeams(page)
  await expect(box(page, 'Turma da manhã')).toBeChecked()
  await expect(box(page, 'Turma da tarde')).not.toBeChecked()
  await expect(box(page, 'Turma da noite')).toBeChecked()
})

test('a cycle is open to whoever has its link until it is interrupted', async ({ page, browser, at }) => {
  await openCycles(page, 'admin')
  await act(page, 'Editar Escrita criativa').click()
  await act(page, 'Mais opções').click()
  await page.getByText('Tornar público').click()
  const link = await page.getByRole('textbox', { name: 'Compartilhar' }).inputValue()
  expect(link).toContain(at('horizonte', '/invite-cycle?t='))
  await act(page, 'COPIAR').click()

  const phone = await browser.newContext(devices['Pixel 7'])
  const visitor = await phone.newPage()
  await visitor.goto(link)
  await expect(visitor.getByLabel('Seu nome')).toBeVisible()

  await act(page, 'Interromper processo de formação').click()
  await expect(act(page, 'Interromper automatização')).toBeDisabled()
  await page.getByText('Sim, tenho certeza e desejo interromper.').click()
  await act(page, 'Interromper automatização').click()
  await expect(act(page, 'Ativar processo de formação')).toBeVisible()
  await expect(act(page, 'Compartilhar')).toHaveCount(0)
  await visitor.reload()
  await expect(visitor.getByText('não é mais público')).toBeVisible()
  await phone.close()

  await act(page, 'Fechar').click()
  await act(page, 'Excluir Inclusão na prática').click()
  await expect(dialog(page)).toContainText('Este ciclo não pode ser excluído')
  await act(page, 'Ok').click()
  await act(page, 'Excluir Horta na escola').click()
  await act(page, 'Sim, excluir').click()
  await expect(card(page, 'Horta na escola')).toHaveCount(0)
  await expect(card(page, 'Inclusão na prática')).toBeVisible()
})
