import type { Locator, Page } from '@playwright/test'
import { expect, open, test } from './test'
// After the server, which brings the resources in their order.
import { ratesOf } from '../sample/resources/ratedStages'

/** The row of a competency or of a criterion, which opens what lies below it. */
const row = (page: Page, name: string) => page.getByRole('button', { name })
const levels = (page: Page) => page.getByRole('radiogroup', { name: 'Escala' })
const commentOn = (page: Page, criterion: string) =>
  page.getByRole('textbox', { name: `Comentário sobre ${criterion}` })

/** Two steps to the right, without a mouse. */
async function rateByKeyboard(page: Page, scale: Locator) {
  await scale.locator('[tabindex="0"]').focus()
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('Space')
  await expect(scale.getByRole('radio', { checked: true })).toHaveText('Proficiente')
}

test('a mentor rates by keyboard and finishes in the middle of a text, and the teacher reads it all', async ({
  page,
  sample,
  browser,
  baseURL,
}) => {
  const [stage] = sample.world.growthStages.where('processId', 8)
  const criteria = ['Uso do tempo', 'Participação de todos']
  for (const rate of ratesOf(sample.world, stage)) {
    const { name } = sample.world.criteria.get(rate.criterionId)
    if (!criteria.includes(name)) sample.world.rates.update(rate, { value: 2 })
  }
  await open(page, 'mentora', '/#/cycle/8')
  await expect(page.getByRole('button', { name: 'Concluir etapa' })).toBeDisabled()
  await row(page, 'Condução da turma').press('Enter')
  for (const criterion of criteria) await row(page, criterion).press('Enter')
  await expect(levels(page)).toHaveCount(2)
  for (const scale of await levels(page).all()) await rateByKeyboard(page, scale)
  await expect(page.getByText('Para concluir esta etapa é necessário')).toBeHidden()

  await commentOn(page, 'Uso do tempo').fill('Transições rápidas.')
  await commentOn(page, 'Participação de todos').fill('Todos falaram.')
  let goOn = () => {}
  const until = new Promise<void>((resolve) => (goOn = resolve))
  sample.next({ method: 'GET', path: /processes\/8$/ }, { until })
  await page.getByRole('button', { name: 'Concluir etapa' }).click()
  await page.getByRole('button', { name: 'Sim, concluir esta etapa' }).click()
  // What is typed now would be lost.
  await expect(page.locator('[inert]').filter({ hasText: 'Análise Geral' })).toBeVisible()
  goOn()
  await expect(page).toHaveURL(/processes/)
  await page.getByLabel('Fechar o aviso').click()
  await page.goto('/#/cycle/8')
  await expect(page.getByText('Etapa concluída dia')).toBeVisible()
  await page.getByRole('button', { name: 'Resultado' }).click()
  await page.getByText('Enviar PDF c/ taxa para mentorado').click()
  await expect(page.getByText('PDF enviado com sucesso.')).toBeVisible()
  const to = 'adriana.lopes@escola.example'
  expect(sample.mails).toMatchObject([
    { to, subject: 'Seu feedback está disponível' },
    { to, subject: expect.stringContaining('Resultado do feedback') },
  ])

  const context = await browser.newContext({ baseURL })
  const teacher = await context.newPage()
  await open(teacher, 'adriana.lopes', '/#/cycle/8')
  await row(teacher, 'Condução da turma').click()
  for (const criterion of criteria) await row(teacher, criterion).click()
  await expect(teacher.getByText('Transições rápidas.')).toBeVisible()
  await expect(teacher.getByText('Todos falaram.')).toBeVisible()
  await levels(teacher).first().getByRole('radio', { name: 'Iniciante' }).click()
  await expect(levels(teacher).first().getByRole('radio', { checked: true })).toHaveText('Proficiente')
  await context.close()
})

test('while the server fails only the clicked level goes back, and the comment is saved later', async ({
  page,
  sample,
}) => {
  await open(page, 'professor', '/#/cycle/6')
  const criteria = page.getByRole('button', { name: /^\d / })
  await criteria.first().click()
  await levels(page).getByRole('radio').nth(1).click()
  await expect(levels(page).getByRole('radio').nth(1)).toBeChecked()
  await criteria.nth(1).click()

  await page.route('**/api/**', (route) => route.fulfill({ status: 503 }))
  await page
    .getByRole('textbox', { name: /^Comentário sobre/ })
    .first()
    .fill('Preciso ouvir mais.')
  await levels(page).nth(1).getByRole('radio').nth(2).click()
  await expect(page.getByText('Erro ao salvar avaliação.')).toBeVisible()
  await expect(levels(page).nth(1).getByRole('radio', { checked: true })).toHaveCount(0)
  await expect(levels(page).first().getByRole('radio').nth(1)).toBeChecked()
  await expect(page.getByText('Ocorreu um erro ao salvar comentário.')).toBeVisible()
  await expect(page.getByText(/^Salvo em/)).toBeHidden()

  await page.unroute('**/api/**')
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(page.getByText(/^Salvo em/)).toBeVisible()
  expect(sample.world.criterionComments.where('text', '<p>Preciso ouvir mais.</p>')).toHaveLength(1)
})

test('two results that are asked for at once are two files', async ({ page }) => {
  await open(page, 'mentora', '/#/cycle/1?stage=selfReflections')
  let goOn = () => {}
  const bothAsked = new Promise<void>((resolve) => (goOn = resolve))
  await page.route('**/jobs/*', async (route) => {
    await bothAsked
    await route.continue()
  })
  for (const entry of ['com', 'sem']) {
    await page.getByRole('button', { name: 'Resultado' }).click()
    await page.getByText(`Baixar PDF ${entry} taxa`).click()
  }
  goOn()
  // Browsers may refuse the windows.
  const links = page.getByRole('alert').getByRole('link', { name: 'PDF gerado com sucesso.' })
  await expect(links).toHaveCount(2)
  const addresses = await links.evaluateAll((all) => all.map((link) => (link as HTMLAnchorElement).href))
  expect(new Set(addresses).size).toBe(2)
})
