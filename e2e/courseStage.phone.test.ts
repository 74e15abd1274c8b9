/*
 * Follows the courses stage of a cycle on a phone, first as a mentor who only looks, then as a
 * participant who opens a course by its link.
 */
import { act, dialog, expect, open, test } from './test'

test('on her phone a mentor looks through the courses of a cycle, and goes on to its next stage', async ({
  page,
  sample,
}) => {
  const [{ cycleId }] = sample.world.cycleCourses.all
  await open(page, 'mentora', `/#/mobile/cycle/${cycleId}/preview/courses`)
  await page.getByRole('button', { name: /Planejar uma sequência didática/ }).click()
  await dialog(page).getByRole('button', { name: 'Escrever para alguém' }).click()
  await act(page, 'Próximo').click()
  await expect(page.getByText('2 / 4')).toBeVisible()
  await page.goBack()
  // Moving from card to card adds no step to the history: one step back leads to the contents, the
  // next closes the course.
  await expect(page.getByRole('button', { name: 'Escrever para alguém' })).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(page).toHaveURL(/preview\/courses$/)
  // A mentor's look must leave no record, so no request but GET may touch courses or views. This
  // is read before she moves on to the next stage.
  const writes = sample.requests.filter(({ method, path }) => method !== 'GET' && /cour|view/.test(path))
  expect(writes).toEqual([])
  await act(page, 'Clique para ir para a próxima etapa').click()
  await expect(page).toHaveURL(/preview\/selfReflections$/)
})

test('a link opens the course of a process; without courses the stage can be finished', async ({
  page,
  sample,
}) => {
  const [set] = sample.world.cycleCourses.all
  await open(page, 'professor', '/#/courses/9?cycleId=71')
  await expect(dialog(page).getByRole('heading', { name: 'Planejar uma sequência didática' })).toBeVisible()
  await page.reload()
  await act(page, 'Fechar').click()
  await expect(page.getByText('Você não concluiu todos os cursos')).toBeVisible()
  // With the list of courses empty nothing is left to do, so the notice about unfinished courses
  // gives way to the finishing button.
  sample.world.cycleCourses.update(set, { courseIds: [] })
  await page.reload()
  await expect(page.getByText('Não há cursos disponíveis no momento.')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Concluir esta etapa' })).toBeVisible()
})
