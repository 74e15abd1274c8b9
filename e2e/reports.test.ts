import type { Page } from '@playwright/test'
import { act, dialog, expect, open, test } from './test'

const panel = (page: Page, name: string) =>
  page.locator('section').filter({ has: page.getByRole('heading', { name, exact: true }) })
const figures = (page: Page, title: string) => panel(page, title).locator('.number')
const rows = (page: Page) => dialog(page).locator('tbody tr')

/** People came from the first day on. */
async function beginLater(page: Page) {
  await page.getByRole('combobox', { name: 'Início' }).click()
  await page.getByRole('button', { name: 'Mês que vem' }).click()
  await page.getByRole('button', { name: /^15 / }).last().click()
  await act(page, 'Salvar').click()
}

test('a report that fails leaves the others alone, and a period counts for all of them', async ({
  page,
  sample,
}) => {
  sample.next({ path: /general\/courses$/ }, { status: 500 })
  await open(page, 'admin', '/#/reports')
  await expect(figures(page, 'Usuários')).toHaveText(['109', '4', '4', '101'])
  await expect(panel(page, 'Formações').locator('table')).toContainText('Andamento')
  const courses = panel(page, 'Cursos')
  await expect(courses).toContainText('Erro ao carregar dados dos cursos. 😐')
  expect(sample.requests.filter(({ path }) => /general/.test(path))).toHaveLength(3)
  await act(courses, 'Tentar novamente').click()
  await expect(courses).toContainText('Nota média')

  const asked = ['users', 'processes', 'courses'].map((name) =>
    page.waitForRequest((request) => {
      const { searchParams, pathname } = new URL(request.url())
      return pathname.endsWith(`general/${name}`) && searchParams.has('filter[created_at][ge]')
    }),
  )
  await beginLater(page)
  await Promise.all(asked)
  await expect(figures(page, 'Usuários').first()).not.toHaveText('109')
})

test('tiles and rows tell of the same people, and Back leads to the general report', async ({ page }) => {
  await open(page, 'admin', '/#/courses')
  await expect(page.getByRole('heading', { name: 'Cursos' })).toBeVisible()
  await page.goto('/#/reports/general')
  await page.getByRole('link', { name: 'Detalhar usuários' }).click()
  await act(page, 'Grupos e Equipes').click()
  const groups = dialog(page, 'Filtrar por grupos')
  for (const name of ['Ensino Fundamental', 'Anos iniciais']) await act(groups, `Abrir ${name}`).click()
  await groups.getByRole('checkbox', { name: 'Alfabetização' }).click()
  await act(groups, 'Abrir Alfabetização').click()
  await groups.getByRole('checkbox', { name: 'Turma da tarde' }).click()
  await act(groups, 'Filtrar').click()
  await expect(groups).toHaveCount(0)
  const tile = page.getByRole('button', { name: /^Ativos/ })
  await tile.click()
  await expect(tile).toHaveAttribute('aria-pressed', 'true')
  const active = await tile.locator('.number').textContent()
  await expect(dialog(page).getByText(new RegExp(`de ${active}$`))).toBeVisible()

  await act(page, 'Limpar filtro de grupos').click()
  await act(page, 'Próxima página').click()
  await expect(dialog(page).getByText(/^11 - 20 de/)).toBeVisible()
  const { length } = await rows(page).all()
  await act(rows(page).last(), /^Enviar email a/).click()
  await page.getByLabel('Digite sua mensagem').fill('Bom trabalho!')
  await act(page, 'Enviar').click()
  await expect(page.getByText('Mensagem enviada')).toBeVisible()
  await expect(rows(page)).toHaveCount(length)
  await expect(dialog(page).getByText(/^11 - 20 de/)).toBeVisible()

  await page.goBack()
  await expect(page).toHaveURL(/reports\/general$/)
  await page.goBack()
  await expect(page).toHaveURL(/courses$/)
})

test('in a narrow window one finds somebody, and leaves the list in one step', async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 640 })
  await open(page, 'admin', '/#/courses')
  await expect(page.getByRole('heading', { name: 'Cursos' })).toBeVisible()
  await page.goto('/#/reports/general')
  await page.getByRole('link', { name: 'Detalhar usuários' }).click()
  await act(page, 'Pesquisar').click()
  const field = page.getByPlaceholder('Nome ou email')
  await field.fill('Adriana')
  await expect(rows(page)).toHaveCount(1)
  expect((await field.boundingBox())!.width).toBeGreaterThan(120)
  await field.press('Escape')
  await expect(rows(page)).toHaveCount(10)

  await act(page, 'Fechar').dblclick()
  await expect(panel(page, 'Cursos')).toContainText('Nota média')
  await expect(page).toHaveURL(/reports\/general$/)
})

test('where nobody has begun anything, nothing was counted', async ({ page, at }) => {
  await open(page, 'diretora', at('aurora', '/#/reports'))
  await expect(figures(page, 'Usuários').first()).not.toHaveText('0')
  await expect(panel(page, 'Cursos').locator('dd')).toHaveText(['0', '0', '-'])
})

test('a report that stood open overnight tells of the new day, unless another end was chosen', async ({
  page,
}) => {
  await page.clock.install()
  const end = page.getByRole('combobox', { name: 'Fim' })
  const dayIn = (days: number) =>
    new Date(Date.now() + days * 24 * 60 * 60 * 1000).toLocaleDateString('pt-BR', {
      timeZone: 'America/Sao_Paulo',
    })
  for (const [index, report] of ['general', 'formations'].entries()) {
    await open(page, 'admin', `/#/reports/${report}`)
    await expect(end).toHaveValue(dayIn(index))
    await page.clock.fastForward('24:00:00')
    await page.mouse.move(10 + index, 10)
    await expect(end).toHaveValue(dayIn(index + 1))
  }
  await end.click()
  await page.getByRole('button', { name: 'Mês que vem' }).click()
  await page.getByRole('button', { name: /^15 / }).last().click()
  await act(page, 'Salvar').click()
  const chosen = await end.inputValue()
  await page.clock.fastForward('24:00:00')
  await page.mouse.move(20, 20)
  await expect(end).toHaveValue(chosen)
})
