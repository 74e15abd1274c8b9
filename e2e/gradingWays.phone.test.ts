/*
 * Follows mentors and moderators on the phone from links and cards to grading, comments and the
 * end of a stage. The tests sign in through open at a given address and go on by clicks. The
 * outcomes rest on the sample's processes: 71 waits for the person mentored, 72 for the mentor,
 * and 73 is graded and can be ended.
 */
import { act, dialog, expect, open, test } from './test'

test('a link from the desk opens the course of a process on the phone, and leads on to the others', async ({
  page,
}) => {
  await open(page, 'mentora', '/#/cycle/72/course/9/evaluation')
  await expect(dialog(page)).toBeVisible()
  await act(page, 'Fechar').click()
  await expect(page.getByRole('button', { name: /Planejar uma sequência didática/ })).toContainText(
    /Aguardando mentor.*Progresso do mentorado/,
  )
  await expect(page.getByRole('button', { name: 'Concluir esta etapa' })).toHaveCount(0)
  await page.goto('/#/cycle/71/courseStages')
  await expect(page.getByText('Aguarde o mentorado finalizar a etapa')).toBeVisible()
})

test('a mentor ends the stage of courses that she has graded, and nobody else does', async ({
  page,
  browser,
  baseURL,
}) => {
  const address = '/#/cycle/73/courseStages'
  // A context has cookies and storage of its own, so both people stay signed in side by side.
  const manager = await (await browser.newContext({ baseURL })).newPage()
  await open(manager, 'gestora', address)
  await open(page, 'mentora', address)
  // Both pages must show the two graded courses first: a count of 0 would also pass on a page that
  // has not loaded yet.
  for (const each of [manager, page]) await expect(each.getByText('Avaliação concluída')).toHaveCount(2)
  await expect(manager.getByRole('button', { name: 'Concluir esta etapa' })).toHaveCount(0)
  await page.getByRole('button', { name: 'Concluir esta etapa' }).click()
  await act(page, 'Concluir').click()
  await expect(page.getByText('Etapa concluída com sucesso.')).toBeVisible()
})

test('moderators get to answers and comments from the cards of their courses', async ({ page }) => {
  await open(page, 'gestora', '/#/mobile/courses')
  await page.getByRole('tab', { name: 'Moderador' }).click()
  const course = page.getByRole('article').filter({ hasText: 'Mediação de leitura' })
  for (const [row, address] of [
    [/aguardando sua avaliação/, /courses\/6\/activities\?evaluationType=activity$/],
    [/comentários aguardando sua aprovação/, /courses\/6\/comments$/],
  ] as const) {
    await course.getByRole('button', { name: row }).click()
    await expect(page).toHaveURL(address)
    // Closing has to lead back to the cards, or the next round finds no course to click in.
    await act(page, 'Fechar').click()
  }
  await expect(course).toBeVisible()
})

test('a mentor gets to the answers from the courses of a cycle, and back', async ({ page, sample }) => {
  await open(page, 'mentora', `/#/cycle/${sample.world.cycleCourses.all[0].cycleId}/courses`)
  const course = page.getByRole('article').filter({ hasText: 'Planejar uma sequência didática' })
  for (const row of [/aguardando sua avaliação/, /aguardando sua aprovação/]) {
    await course.getByRole('button', { name: row }).click()
    await act(page, 'Fechar').click()
    await expect(course).toBeVisible()
  }
})
