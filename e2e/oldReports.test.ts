import type { Page } from '@playwright/test'
import { dialog, expect, open, test } from './test'
// After the server, which brings the resources in their order.
import { ratesOf } from '../sample/resources/ratedStages'

const figure = (page: Page, title: string) =>
  page.locator('.small').filter({ hasText: title }).locator('strong')
const total = (page: Page) => figure(page, 'Processos de formação')

async function choose(page: Page, field: string, option: string) {
  await page.getByRole('combobox', { name: field, exact: true }).click()
  await page.getByRole('option', { name: option }).click()
}

async function find(page: Page, field: string, name: string) {
  await page.getByRole('combobox', { name: field, exact: true }).fill(name.slice(0, 5))
  await page.getByRole('option', { name }).click()
}

test('what an editor sees belongs to all that she has chosen, however late some answers come', async ({
  page,
  sample,
}) => {
  await open(page, 'editora', '/#/reports-old')
  const all = await total(page).textContent()
  await page.getByRole('button', { name: 'Filtrar por grupos' }).click()
  const groups = dialog(page, 'Filtrar por grupos')
  await groups.getByRole('checkbox', { name: 'Unidade Boa Viagem' }).click()
  await groups.getByRole('button', { name: 'Filtrar', exact: true }).click()
  await expect(page.getByRole('button', { name: 'Limpar filtro' })).toBeVisible()
  await expect(total(page)).toBeVisible()

  let goOn = () => {}
  const until = new Promise<void>((resolve) => (goOn = resolve))
  const statistics = /statistics\/processes$/
  for (let held = 0; held < 3; held++) sample.next({ path: statistics }, { until })
  await choose(page, 'Processos de formação', 'Docência compartilhada')
  await page.getByRole('combobox', { name: 'Mentorado' }).fill('Tel')
  await expect(page.getByText('Digite ao menos 4 letras.')).toBeVisible()
  await find(page, 'Mentorado', 'Telma Dornelles')
  await find(page, 'Mentor', 'Simone Teixeira')
  await choose(page, 'Período', '6 meses')
  await expect(total(page)).toHaveText('1')
  let late = 0
  page.on('response', (answer) => void (late += Number(answer.url().includes('statistics/processes'))))
  goOn()
  await expect.poll(() => late).toBe(3)
  await expect(total(page)).toHaveText('1')

  const asked = sample.requests.length
  const rate = await figure(page, 'Taxa de desenvolvimento').textContent()
  await page.getByRole('radio', { name: 'Autorreflexão' }).click()
  await expect(figure(page, 'Taxa de desenvolvimento')).not.toHaveText(rate!)
  expect(sample.requests).toHaveLength(asked)
  await page.getByRole('radio', { name: 'Feedback' }).click()

  await choose(page, 'Processos de formação', 'Todos os processos')
  await choose(page, 'Mentorado', 'Todos os mentorados')
  await choose(page, 'Mentor', 'Todos os mentores')
  await choose(page, 'Período', 'Selecionar')
  sample.next({ path: /statistics\/criteria$/ }, { status: 500 })
  await page.getByRole('button', { name: 'Limpar filtro' }).click()
  await expect(page.getByText('Erro ao carregar alguns dados dos relatórios.')).toBeVisible()
  await expect(total(page)).toBeHidden()
  await page.getByRole('button', { name: 'Tentar novamente' }).click()
  await expect(total(page)).toHaveText(all!)
})

test('a finished feedback counts, and moves its criteria', async ({ page, sample, browser, baseURL }) => {
  const { growthStages, criteria, rates } = sample.world
  const [stage] = growthStages.where('processId', 8)
  for (const rate of ratesOf(sample.world, stage)) rates.update(rate, { value: 1 })
  const { name } = criteria.get(ratesOf(sample.world, stage)[0].criterionId)
  const level = page.getByRole('row', { name }).getByText('/5')

  await open(page, 'admin', '/#/reports-old')
  await choose(page, 'Processos de formação', 'Observação em rede')
  const before = { total: Number(await total(page).textContent()), level: await level.textContent() }

  const mentor = await (await browser.newContext({ baseURL })).newPage()
  await open(mentor, 'mentora', '/#/cycle/8')
  await mentor.getByRole('button', { name: 'Concluir etapa' }).click()
  await mentor.getByRole('button', { name: 'Sim, concluir esta etapa' }).click()
  await expect(mentor).toHaveURL(/processes/)
  await mentor.context().close()

  await page.reload()
  await choose(page, 'Processos de formação', 'Observação em rede')
  await expect(total(page)).toHaveText(String(before.total + 1))
  await expect(level).not.toHaveText(before.level!)
})
