import type { Page } from '@playwright/test'
import type { Sample } from '../sample/server'
import { act, dialog, expect, open, test } from './test'

const cycleOf = ({ world }: Sample, name: string) => world.cycles.where('name', name)[0]
const total = (page: Page) => page.locator('.cycle-overview .number').first()
const rows = (page: Page) => dialog(page).locator('tbody tr').filter({ hasText: 'Detalhar' })

async function choose(page: Page, select: string, item: string) {
  await page.getByRole('combobox', { name: select }).click()
  await page.getByRole('option', { name: item, exact: true }).click()
}

test('from a cycle to its stages and back, with the filters of all', async ({ page, sample }) => {
  const { id } = cycleOf(sample, 'Docência compartilhada')
  await open(page, 'admin', '/#/reports/general')
  await page.getByRole('tab', { name: 'Formações' }).click()
  await expect(total(page)).toHaveText('59')
  await act(page, /^Gerar relatório/).dblclick()
  await expect(dialog(page, 'Aguarde')).toContainText('Docência compartilhada no e-mail admin@escola.example')
  await act(page, 'Ok, entendi').click()
  expect(sample.mails).toHaveLength(1)

  const details = page.locator(`a[href$="/${id}/placement"]`)
  await details.click()
  await choose(page, 'Etapa', 'Feedback')
  await act(dialog(page, /^Feedback/), 'Fechar').click()
  await expect(details).toBeFocused()
  await details.click()
  await expect(rows(page)).toHaveCount(10)
  await choose(page, 'Etapa', 'Avaliação Final')
  const report = dialog(page, 'Avaliação Final - Docência compartilhada')
  const count = report.getByRole('button', { name: /^Total de Avaliações finais/ }).locator('.number')
  await expect(count).toHaveText('59')
  await act(report, 'Grupos e Equipes').click()
  const groups = dialog(page, 'Filtrar por grupos')
  await groups.getByRole('checkbox', { name: 'Unidade Água Fria' }).click()
  await act(groups, 'Filtrar').click()
  await expect(count).not.toHaveText('59')
  const few = await count.textContent()
  await act(report, 'Fechar').click()
  await expect(page).toHaveURL(/reports\/formations$/)
  await expect(total(page)).toHaveText(few!)
  await page.goBack()
  await expect(page).toHaveURL(/reports\/general$/)

  // All begins again.
  await page.getByRole('tab', { name: 'Formações' }).click()
  await expect(total(page)).toHaveText('59')
})

test('the address names the cycle, and one that is not there leads to the newest', async ({
  page,
  sample,
}) => {
  const { id } = cycleOf(sample, 'Escrita criativa')
  sample.next({ path: /growth_processes$/ }, { status: 500 })
  await open(page, 'editora', `/#/reports/formations/${id}/placement`)
  await expect(page.getByText('Não foi possível carregar o relatório da formação.')).toBeVisible()
  await act(page, 'Tentar novamente').click()
  await act(dialog(page, 'Nivelamento - Escrita criativa'), 'Fechar').click()
  await expect(page.getByRole('combobox', { name: 'Formações' })).toHaveValue('Escrita criativa')

  // Its only stage, where nobody is yet, has the whole row.
  await choose(page, 'Formações', 'Planejamento do semestre')
  await expect(total(page)).toHaveText('0')
  const stage = page.locator('.cycle-overview-stages > section')
  await expect(stage.getByRole('link', { name: 'Detalhar' })).toBeDisabled()
  expect((await stage.boundingBox())!.width).toBeGreaterThan(1000)

  // Neither a cycle nor a stage that there isn't has a report.
  const { id: other } = cycleOf(sample, 'Planejamento do semestre')
  for (const address of ['99999/placement', `${other}/evidence`]) {
    await page.goto(`/#/reports/formations/${address}`)
    await expect(page).toHaveURL(/reports\/formations$/)
    await expect(page.getByRole('dialog')).toHaveCount(0)
  }
  sample.next({ path: /growth_processes$/ }, { status: 500 })
  await page.goto(`/#/reports/formations/${id}/placement`)
  await expect(page.getByText('Não foi possível carregar o relatório da formação.')).toBeVisible()
  await choose(page, 'Formações', 'Docência compartilhada')
  await expect(page).toHaveURL(/reports\/formations$/)

  await page.goto('/#/reports/formations/')
  await page.reload()
  await expect(total(page)).toHaveText('59')
})

test('a report opens whatever was pressed before, and a broken line leaves its stage', async ({
  page,
  context,
  sample,
}) => {
  const { id } = cycleOf(sample, 'Docência compartilhada')
  let tell = () => {}
  const isTold = new Promise<void>((resolve) => (tell = resolve))
  sample.next({ path: new RegExp(`/${id}/growth_processes$`) }, { until: isTold })
  await open(page, 'admin', '/#/reports/formations')
  await choose(page, 'Formações', 'Docência compartilhada')
  await act(page, 'Grupos e Equipes').click()
  await act(dialog(page, 'Filtrar por grupos'), 'Filtrar').click()
  tell()
  await page.locator(`a[href$="/${id}/mentors"]`).click()
  await expect(dialog(page, /^Mentores/)).toBeVisible()

  await page.goto(`/#/reports/formations/${id}/placement`)
  await page.reload()
  await expect(rows(page)).toHaveCount(10)
  await context.setOffline(true)
  await choose(page, 'Etapa', 'Feedback')
  await act(dialog(page, 'Você está offline'), 'Ok').click()
  await expect(page.getByRole('combobox', { name: 'Etapa' })).toHaveValue('Nivelamento')
  await context.setOffline(false)
  await choose(page, 'Etapa', 'Feedback')
  await expect(dialog(page, /^Feedback/)).toBeVisible()
})

test('two questionnaires stand side by side, also for earlier times', async ({ page, sample }) => {
  const { id } = cycleOf(sample, 'Docência compartilhada')
  const result = (row: number) => rows(page).nth(row).locator('td').nth(6).locator('strong, span').last()
  async function findTelma() {
    await act(page, 'Pesquisar').click()
    await page.getByPlaceholder('Nome').fill('Telma Abrantes')
    await expect(rows(page)).toHaveCount(3)
  }
  await open(page, 'admin', `/#/reports/formations/${id}/placement`)
  await findTelma()
  const before = [await result(0).textContent(), await result(1).textContent()] as string[]
  expect(before[0]).not.toBe(before[1])

  await choose(page, 'Etapa', 'Avaliação Final')
  const chart = page.getByRole('table', { name: 'Nota média da avaliação', includeHidden: true })
  await expect(chart).toContainText('Avaliação final')
  await act(page, 'Próxima página').click()
  await expect(page.getByText(/^11 - 20 de/)).toBeVisible()
  const compare = page.getByRole('switch', { name: 'Comparar com nivelamento:' })
  sample.next({ path: /levelings\/levels_data$/ }, { status: 500 })
  await compare.click()
  await expect(page.getByText('Não foi possível carregar a comparação.')).toBeVisible()
  await expect(compare).not.toBeChecked()
  await compare.click()
  await expect(chart).toContainText('Nivelamento X Avaliação final')
  await expect(page.getByText(/^11 - 20 de/)).toBeVisible()
  await expect(rows(page).locator('.compared-people-gain').first()).toContainText('%')

  await findTelma()
  await rows(page).filter({ hasText: '2ª' }).click()
  await expect(rows(page)).toHaveCount(5)
  // The first time, the second, and below that the first one again.
  for (const [row, time] of [0, 1, 0].entries()) {
    await expect(rows(page).nth(row)).toContainText(`${time + 1}ª`)
    await expect(result(row)).toHaveText(before[time])
  }
})

test('the lessons of a cycle by month, by state and by person', async ({ page, sample }) => {
  const { id } = cycleOf(sample, 'Docência compartilhada')
  await open(page, 'admin', `/#/reports/formations/${id}/evidence`)
  const report = dialog(page, 'Evidências - Docência compartilhada')
  const chart = report.getByRole('table', { name: 'Envio de evidências', includeHidden: true })
  await expect(chart).toContainText('Comentadas pelo mentor')
  const finished = report.getByRole('button', { name: /^Finalizadas/ })
  const count = Number(await finished.locator('.number').textContent())
  await finished.click()
  await expect(report.getByText(new RegExp(`^1 - 10 de\\s+${count}$`))).toBeVisible()
  await expect(rows(page).first()).toContainText('FINALIZADO')

  await report.getByRole('button', { name: /^Total de Evidências/ }).click()
  await act(report, 'Pesquisar').click()
  await report.getByPlaceholder('Nome').fill('Telma Abrantes')
  await expect(rows(page)).toHaveCount(3)
  await rows(page).filter({ hasText: '2ª' }).click()
  await expect(rows(page)).toHaveCount(5)
  await expect(rows(page).nth(2)).toContainText('1ª')
  await expect(rows(page).nth(2).getByRole('link')).toHaveAttribute('href', /\/cycle\/\d+\/evidences$/)

  // The counts come with the rows.
  sample.next({ path: /\/evidences$/ }, { status: 500 })
  await choose(page, 'Etapa', 'Nivelamento')
  await expect(dialog(page, /^Nivelamento/)).toBeVisible()
  await choose(page, 'Etapa', 'Evidência')
  await expect(report.getByText('Não foi possível carregar os usuários.')).toBeVisible()
  await expect(finished).toHaveCount(0)
  await act(report, 'Tentar novamente').click()
  await expect(finished.locator('.number')).toHaveText(String(count))
})

test('the final projects of a cycle, their grades and who gave them', async ({ page, sample }) => {
  const { id } = cycleOf(sample, 'Docência compartilhada')
  sample.next({ path: /final_projects\/percents$/ }, { status: 500 })
  await open(page, 'admin', `/#/reports/formations/${id}/final_project`)
  const report = dialog(page, 'Projeto Final - Docência compartilhada')
  await expect(report.getByText('Não foi possível carregar os dados dos projetos finais.')).toBeVisible()
  await act(report, 'Tentar novamente').click()
  const grades = report.getByRole('table', { name: 'Nota média por mês', includeHidden: true })
  await expect(grades).toContainText('Total')

  await report.getByRole('button', { name: /^Em andamento/ }).click()
  await expect(rows(page).first()).toContainText('ANDAMENTO')
  await expect(rows(page).first().getByRole('link')).toHaveAttribute('href', /\/cycle\/\d+\/finalProjects$/)
  await report.getByRole('button', { name: /^Finalizados/ }).click()
  await report.getByRole('columnheader', { name: 'Nota' }).click()
  await expect(rows(page).last()).toContainText(/Vera Lúcia Monteiro.*FINALIZADO.*\d%/)
})
