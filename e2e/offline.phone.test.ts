import type { Page } from '@playwright/test'
import { expect, open, takeAlong, test } from './test'

const dialog = (page: Page) => page.getByRole('dialog', { name: /^Nome do ciclo/ })
const row = (page: Page, name: string) => dialog(page).getByRole('article').filter({ hasText: name })
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

async function openCycle(page: Page, name: string) {
  await open(page, 'mentora', '/#/mobile/cycles')
  await page
    .getByRole('main')
    .getByRole('button', { name: new RegExp(`^${name}`) })
    .click()
}

test('teachers found by a search are taken along with those selected before', async ({ page, sample }) => {
  await openCycle(page, 'Observação em rede')
  await press(page, 'Selecionar')
  const boxes = dialog(page).getByRole('checkbox')
  const first = await boxes.first().locator('strong').first().innerText()
  await boxes.first().click()

  const others = await dialog(page).getByRole('article').locator('strong').allInnerTexts()
  const second = others.find((name) => name !== first)!
  await press(page, 'Pesquisar')
  await page.getByPlaceholder('Pesquisar...').fill(second)
  await expect(row(page, first)).toHaveCount(0)
  await boxes.first().click()
  await expect(page.getByText('2 selecionados')).toBeVisible()

  sample.next({ path: /\/rubrics\// }, { status: 503 })
  await press(page, 'Baixar')
  await press(page, 'Continuar')
  await expect(page.getByText('Algo deu errado')).toBeVisible()
  await press(page, 'Ok')
  await press(page, 'Baixar')
  await press(page, 'Continuar')
  await expect(page.getByText('Sincronização concluída')).toBeVisible()
  await press(page, 'Ok')
  await press(page, 'Fechar a pesquisa')
  await page.context().setOffline(true)
  await expect(dialog(page).getByRole('article')).toHaveCount(2)
  await expect(row(page, first)).toContainText('Feedback disponível offline')
  await expect(row(page, second)).toContainText('Feedback disponível offline')
})

test('a feedback is given from beginning to end without a connection', async ({ page, sample }) => {
  await openCycle(page, 'Observação em rede')
  const context = page.context()
  const inHours = (hours: number) => Date.now() / 1000 + hours * 3600
  const session = await context.cookies()
  await context.addCookies(session.map((cookie) => ({ ...cookie, expires: inHours(1) })))
  await takeAlong(page, 'Adriana Lopes')
  const ends = (await context.cookies()).map(({ expires }) => expires)
  expect(Math.min(...ends)).toBeGreaterThan(inHours(23))
  await context.setOffline(true)
  await row(page, 'Adriana Lopes').getByRole('link').click()
  await expect(page.getByText('Apenas feedback está disponível')).toBeVisible()
  await page.getByRole('link', { name: /^Feedback/ }).click()
  await page.getByRole('button', { name: 'Comentário opcional' }).first().click()
  await page.getByRole('textbox').first().fill('Foi claro.')
  for (const competency of ['Planejamento da aula', 'Condução da turma', 'Acompanhamento da aprendizagem']) {
    await page.getByRole('button', { name: competency }).click()
    for (const level of await page.getByRole('radio', { name: 'Proficiente' }).all()) await level.click()
  }
  const [kept, undone] = ['Os materiais estavam separados', 'Circulou entre os grupos']
  for (const name of [kept, undone, undone]) await page.getByRole('checkbox', { name }).click()
  for (const name of ['Em duplas', 'Em roda']) await page.getByRole('radio', { name }).click()
  await page.getByRole('textbox', { name: 'Análise Geral' }).fill('Conversamos.')
  await page.getByRole('button', { name: 'Concluir esta etapa' }).click()
  await press(page, 'Concluir')
  await expect(page.getByText('Etapa salva localmente')).toBeVisible()
  // The way back is in reach meanwhile.
  await press(page, 'Voltar ao processo')
  await press(page, 'Voltar às formações')
  await expect(row(page, 'Adriana Lopes')).toContainText('Em andamento')

  const stage = () => sample.world.growthStages.where('processId', 8)[0]
  expect(stage().step).toBe('rating')
  await page.close()
  await page.context().setOffline(false)
  const again = await page.context().newPage()
  await again.goto('/#/mobile/cycles')
  await expect(again.getByText('Sincronização finalizada')).toBeVisible()
  expect(stage().step).toBe('finished')
  const texts = sample.world.criterionComments.where('stageId', stage().id).map(({ text }) => text)
  expect(texts.sort()).toEqual([
    expect.stringContaining('Conversamos.'),
    expect.stringContaining('Foi claro.'),
  ])
  const answers = sample.world.rubricAnswers.where('growthProcessId', 8)
  const chosen = answers.map(({ choiceId }) => sample.world.choices.get(choiceId).text)
  expect(chosen.sort()).toEqual(['Em roda', kept])
  await expect(again.getByText('Disponível offline')).toHaveCount(0)
})

test('without a connection a page that was never opened waits for it, and takes nothing away', async ({
  page,
}) => {
  await open(page, 'mentora', '/#/mobile/cycles')
  const profile = page.getByRole('link', { name: 'Perfil' })
  await expect(profile).toBeVisible()
  await page.context().setOffline(true)
  await profile.click()
  await expect(page.getByText('Conecte-se à internet para abrir esta página.')).toBeVisible()
  await press(page, 'Ok')
  await page.context().setOffline(false)
  await profile.click()
  await expect(page.getByText('Sair', { exact: true })).toBeVisible()
})

test('what was taken along opens without a connection after a new release, too', async ({
  page,
  context,
}) => {
  await openCycle(page, 'Observação em rede')
  await takeAlong(page, 'Adriana Lopes')
  await page.close()
  const later = await context.newPage()
  await (await context.newCDPSession(later)).send('Network.clearBrowserCache')
  await later.goto('/#/mobile/cycles')
  const cycle = later.getByRole('main').getByRole('button', { name: /^Observação em rede/ })
  await cycle.waitFor()
  await later.waitForLoadState('networkidle')
  await context.setOffline(true)
  await cycle.click()
  await row(later, 'Adriana Lopes').getByRole('link').click()
  await later.getByRole('link', { name: /^Feedback/ }).click()
  await expect(later.getByRole('textbox', { name: 'Análise Geral' })).toBeVisible()
})
