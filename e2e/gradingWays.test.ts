/*
 * Checks the ways into grading and back out again, and that lists and buttons follow what has
 * changed meanwhile. The tests alter sample.world directly, behind the page's back, and use
 * sample.next to make an answer fail or come late. The page learns of such changes only by asking
 * again, which is why a step back to the list or the stage follows them.
 */
import type { World } from '../sample/kit'
import { act, expect, open, test } from './test'

/** A colleague, or another device, gives a grade to all that somebody has answered. */
function gradeAll(
  { courseMods, courseCards, courseCardEvaluateds }: World,
  courseId: number,
  userId: number,
) {
  // Goes from the course to its mods and from each mod to its cards, and adds one grade of 80
  // percent for each card. It does not look for an answer or an earlier grade, so call it once for
  // a course and a person.
  for (const mod of courseMods.where('courseId', courseId)) {
    for (const { id: courseCardId } of courseCards.where('courseModId', mod.id)) {
      const grade = { graderId: 1, graderRole: 'mentor', percent: 80, text: 'Muito bem.' } as const
      courseCardEvaluateds.add({ userId, courseCardId, ...grade })
    }
  }
}

test('a mentor gets from the card of a cycle to the courses in which answers wait', async ({
  page,
  sample,
}) => {
  // Only one answer is made to fail, so trying again gets the list.
  sample.next({ path: /mentor\/courses$/ }, { status: 500 })
  await open(page, 'mentora', '/#/processes/mentor')
  const cycle = page.getByRole('article').filter({ hasText: 'Escrita criativa' })
  await cycle.getByRole('button', { name: /aguardando sua avaliação/ }).click()
  await expect(page.getByText('Erro ao carregar listagem de cursos.')).toBeVisible()
  await act(page, 'Tentar novamente').click()

  const course = page.getByRole('article').filter({ hasText: 'Planejar uma sequência didática' })
  const grading = /courses\/9\/evaluation\?evaluationType=activity&cycleId=\d+$/
  for (const way of [/aguardando sua avaliação/, /Ver participantes/]) {
    await course.getByRole('button', { name: way }).click()
    await expect(page).toHaveURL(grading)
    await page.goBack()
  }
  await course.getByRole('button', { name: /Pré-visualizar/ }).click()
  await expect(page.getByRole('button', { name: 'Escrever para alguém' })).toBeVisible()
  await act(page, 'Voltar à página anterior').click()
  await expect(page.getByRole('heading', { name: 'Nome do ciclo: Escrita criativa' })).toBeVisible()
  await act(page, 'Voltar à página anterior').click()
  await expect(cycle).toBeVisible()

  await page.goto(`/#/cycle/${sample.world.cycleCourses.all[0].cycleId}/courses`)
  await expect(page.getByRole('heading', { name: 'Listagem de Cursos' })).toBeVisible()
  await expect(course).toBeVisible()
})

test('whoever comes back from grading finds the list as it is now', async ({ page, sample }) => {
  const { courseComments } = sample.world
  await open(page, 'gestora', '/#/courses?tab=moderator')
  const course = page.getByRole('article').filter({ hasText: 'Mediação de leitura' })
  const comments = course.getByRole('button', { name: /comentários aguardando sua aprovação/ })
  await comments.click()
  await expect(page).toHaveURL(/courses\/6\/comments$/)
  // Meanwhile it is there as it was.
  sample.next({ path: /\/courses$/ }, { delay: 6000 })
  // The new list takes 6 seconds and the card may take 5, so it has to come from what the page
  // already held.
  await page.goBack()
  await expect(course).toBeVisible({ timeout: 5000 })
  await act(course, /Ver participantes/).click()
  await expect(page).toHaveURL(/courses\/6\/users/)
  for (const comment of courseComments.all) courseComments.update(comment, { approved: true })
  await page.goBack()
  await expect(comments).toHaveCount(0)
  // The card is still there, so the row went because its comments are approved and not because the
  // list is empty.
  await expect(course).toBeVisible()
})

test('a mentor ends the stage of courses once all is graded, and reads what it waits for until then', async ({
  page,
  sample,
}) => {
  const end = act(page, 'Concluir etapa')
  await open(page, 'mentora', '/#/cycle/71')
  await expect(page.getByText('Aguarde o mentorado finalizar a etapa')).toBeVisible()
  await expect(end).toBeDisabled()

  await page.goto('/#/cycle/72')
  await expect(page.getByRole('heading', { name: /Aline Cardoso/ })).toBeVisible()
  await expect(end).toBeDisabled()
  await page.getByRole('button', { name: /Gêneros textuais.*Avaliar/ }).click()
  await expect(page).toHaveURL(/cycle\/72\/course\/10\/evaluation$/)
  const { userId } = sample.world.growthProcesses.get(72)
  // Both courses are graded while the evaluation of course 10 is open. The click on end below
  // waits until the button is enabled, so it passes only if the stage has noticed the grades.
  for (const courseId of [9, 10]) gradeAll(sample.world, courseId, userId)
  await act(page, 'Voltar à página anterior').click()
  await end.click()
  await act(page, 'Sim, concluir esta etapa').click()
  await expect(page.getByText('Etapa concluída com sucesso.')).toBeVisible()
})
