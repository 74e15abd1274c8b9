/*
 * Checks the course reports, from the list of courses to one course's report and on to one
 * person's answers, each with an address of its own. The tests compare the figures on the page
 * with records in `sample.world`; a record changed there shows once the page has loaded or gone
 * back to the report. Much of the rest is about the way back: closing, Escape, the browser's back
 * button and unknown addresses each have to end at the right level, with filters kept or dropped.
 */
import type { Page } from '@playwright/test'
import { act, dialog, expect, open, test } from './test'

const row = (page: Page, text: string) => page.locator('tbody tr').filter({ hasText: text })

test('an activity that was finished counts, and the course is mailed', async ({ page, sample }) => {
  const { world } = sample
  const [{ id: userId }] = world.users.where('email', 'professor@escola.example')
  const [{ id: courseId }] = world.courses.where('name', 'Convivência e conflitos')
  const [mod] = world.courseMods.where('courseId', courseId)
  const [card] = world.courseCards.where('courseModId', mod.id)
  const view = { userId, courseCardId: card.id, percent: null, recurrency: 1 }

  sample.next({ path: /reports\/courses$/ }, { status: 500 })
  await open(page, 'editora', '/#/reports/courses')
  await expect(page.getByText('Erro ao carregar dados dos cursos.')).toBeVisible()
  await act(page, 'Tentar novamente').click()
  // Nobody has begun: all 12 people fall in the first group, the other two are empty, and a dash
  // stands for the time. With nothing to detail, the control is a disabled button; further down,
  // after one activity, it is a link.
  await expect(row(page, 'Convivência e conflitos')).toContainText(
    /12\s\(100.0%\)\s*0\s\(0.0%\)\s*0\s\(0.0%\)\s*-/,
  )
  await expect(act(page, 'Detalhar Convivência e conflitos')).toBeDisabled()
  // From the first course on: then nothing is left out.
  await expect(page.getByLabel('Início')).not.toHaveValue('')

  const finishedAt = new Date()
  // 90,000 milliseconds before the end gives the '1m 30s' below. The 12 right behind it in that
  // pattern is the next cell, because a row's text is read without gaps between cells.
  world.recordViews.add({ ...view, initiatedAt: new Date(Number(finishedAt) - 90_000), finishedAt })
  await page.reload()
  await expect(row(page, 'Convivência e conflitos')).toContainText(/1m 30s12/)
  await act(page, 'Gerar relatório de Convivência e conflitos').click()
  await expect(dialog(page, 'Aguarde')).toContainText(
    /Convivência e conflitos no e-mail editora@escola.example/,
  )
  await act(page, 'Ok, entendi').click()

  await page.getByRole('link', { name: 'Detalhar Convivência e conflitos' }).click()
  const report = dialog(page, 'Convivência e conflitos')
  await act(report, 'Em andamento').click()
  await expect(report.locator('tbody tr').filter({ hasText: 'ANDAMENTO' })).toHaveCount(1)
})

test('a module narrows the report, and answers open over it as it was left', async ({ page, sample }) => {
  await open(page, 'editora', '/#/reports/courses')
  await page.getByRole('link', { name: 'Detalhar Alfabetização na prática' }).click()
  const report = dialog(page, 'Alfabetização na prática')
  const tiles = report.locator('.stats-course-panel .number')
  // A list in `toHaveText` fixes the number of tiles and their order too. The third need only hold
  // a digit. Choosing one module takes the first two from 3 and 21 down to 1 and 8.
  await expect(tiles).toHaveText(['3', '21', /\d/, '90.0%'])
  await report.getByLabel('Módulos').click()
  await page.getByRole('option', { name: 'O que as crianças já sabem' }).click()
  await expect(tiles).toHaveText(['1', '8', /\d/, '90.0%'])
  await act(report, 'Finalizados').click()
  await expect(report.locator('tbody tr').filter({ hasText: 'FINALIZADO' })).toHaveText([/8\s*\/ 8.*90.0%/])

  await report.getByRole('button', { name: /^Detalhar/ }).click()
  await expect(page).toHaveURL(/reports\/courses\/1\/users\/\d+$/)
  // The report stays open underneath with the course's name in it, so the heading of the answers
  // is the last that matches.
  await expect(page.getByRole('heading', { name: /Alfabetização na prática/ }).last()).toBeVisible()
  const [grade] = sample.world.courseCardEvaluateds.where('userId', 6)
  // Changed while the answers cover the report. On the way back the row and the tile must both
  // show 70.0%, with the module still chosen (1 and 8), so the figures are fetched again but the
  // filter isn't reset.
  sample.world.courseCardEvaluateds.update(grade, { percent: 70 })
  await act(page, 'Voltar à página anterior').click()
  await expect(report.locator('tbody tr').filter({ hasText: 'FINALIZADO' })).toHaveText([/70.0%/])
  await expect(tiles).toHaveText(['1', '8', /\d/, '70.0%'])
  await report.getByRole('button', { name: /^Detalhar/ }).press('Enter')
  await expect(page).toHaveURL(/users/)
  await page.keyboard.press('Escape')
  await expect(page).toHaveURL(/reports\/courses\/1$/)
  // Escape closes the answers alone, and the focus returns to the button that opened them.
  await expect(report.getByRole('button', { name: /^Detalhar/ })).toBeFocused()
  await act(report, 'Fechar').click()
  await expect(page).toHaveURL(/reports\/courses$/)

  // After a reload, too, the answers lead back to the report, and one that isn't there to the list.
  await page.goto('/#/reports/courses/1/users/6')
  // A `goto` that changes only the part after `#` keeps the running page. The reload makes it
  // start from the address alone, with no memory of the report it came from.
  await page.reload()
  await act(page, 'Voltar à página anterior').click()
  await expect(page).toHaveURL(/reports\/courses\/1$/)
  await page.goto('/#/reports/courses/99999')
  await expect(page).toHaveURL(/reports\/courses$/)
})

test('groups chosen for one course hold for all of them, and go with the report', async ({ page }) => {
  await open(page, 'gestora', '/#/reports/courses')
  const course = row(page, 'Avaliação formativa')
  await expect(course).toContainText('58')
  await page.getByRole('link', { name: 'Detalhar Avaliação formativa' }).click()
  await act(dialog(page, 'Avaliação formativa'), 'Grupos e Equipes').click()
  const groups = dialog(page, 'Filtrar por grupos')
  // The levels are opened from the outside in, so that the checkbox inside can be reached.
  for (const name of ['Ensino Fundamental', 'Anos iniciais']) await act(groups, `Abrir ${name}`).click()
  await groups.getByRole('checkbox', { name: 'Alfabetização' }).click()
  await act(groups, 'Filtrar').click()
  await expect(groups).toHaveCount(0)
  await page.goBack()
  // One step back is enough to leave the report, so choosing groups must not add a step to the
  // history. The filter itself outlives the dialog.
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(act(page, 'Limpar filtro de grupos')).toBeVisible()
  await expect(course).not.toContainText('58')

  await page.getByRole('tab', { name: 'Geral' }).click()
  await expect(page).toHaveURL(/reports\/general/)
  await page.goBack()
  // Leaving for another tab drops the groups, so going back shows the full 58 again.
  await expect(course).toContainText('58')
})

test('a cycle has a report on its own courses, as its people take them', async ({ page, sample }) => {
  const { world } = sample
  const [{ id }] = world.cycles.where('name', 'Docência compartilhada')
  await open(page, 'editora', `/#/reports/formations/${id}/placement`)
  await page.getByRole('combobox', { name: 'Etapa' }).click()
  await page.getByRole('option', { name: 'Cursos', exact: true }).click()
  const list = page.getByRole('dialog', { name: 'Cursos', exact: true })
  const courses = list.locator('tbody tr').filter({ hasText: '%' })
  await expect(courses).toHaveCount(2)
  await expect(list.getByRole('button', { name: /^Gerar relatório/ })).toHaveCount(0)

  const name = 'Contação de histórias'
  const [course] = world.courses.where('name', name)
  // `nth` counts from 0, so this is the third cell. The same 43 must be the total in the course's
  // own report below.
  await expect(courses.filter({ hasText: name }).locator('td').nth(2)).toHaveText('43')
  await list.getByRole('link', { name: `Detalhar ${name}` }).click()
  await expect(page).toHaveURL(new RegExp(`formations/${id}/courses/${course.id}$`))
  const report = dialog(page, name)
  await expect(report).toContainText('1 - 10 de 43')
  await act(report, 'Fechar').click()
  await expect(page).toHaveURL(new RegExp(`formations/${id}/courses$`))

  // One of another place leads back to the list.
  const [other] = world.courses.where('name', 'Alfabetização na prática')
  // This course exists but isn't one of the cycle's, so its address under the cycle falls back to
  // the list.
  await page.goto(`/#/reports/formations/${id}/courses/${other.id}`)
  await expect(page).toHaveURL(new RegExp(`formations/${id}/courses$`))
  await act(list, 'Fechar').click()
  await expect(page).toHaveURL(/reports\/formations$/)
})
