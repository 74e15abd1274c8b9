import { idOf } from '../sample/resources/people'
import { act, dialog, expect, open, test } from './test'

const course = { courseId: 5 }

test('a moderator takes on a participant, unless another one was faster', async ({ page, sample }) => {
  await open(page, 'gestora', '/#/courses?tab=moderator')
  await act(page, 'Ver participantes de Avaliação formativa').click()
  const table = page.getByRole('region', { name: 'Participantes' })
  await expect(act(table, 'Visualizar Davi Leal')).toBeVisible()

  await act(table, 'Avaliar Aline Cardoso').click()
  sample.world.courseEvaluations.add({
    ...course,
    userId: idOf(sample.world, 'aline.cardoso'),
    graderId: idOf(sample.world, 'mentora'),
    finishedAt: null,
  })
  await act(page, 'Confirmar').click()
  await expect(page.getByText('Não foi possível confirmar a moderação deste participante.')).toBeVisible()
  await expect(act(table, 'Visualizar Aline Cardoso')).toBeVisible()

  await act(table, 'Avaliar Felipe Azevedo').click()
  sample.next({ method: 'POST', path: /course_evaluations/ }, { status: 503 })
  await act(page, 'Confirmar').click()
  await expect(page.getByText(/confirmar a moderação deste participante\. /)).toBeVisible()
  await act(page, 'Confirmar').click()
  await expect(page).toHaveURL(/courses\/5\/users\/\d+\/evaluation$/)

  await page.goBack()
  await table.getByPlaceholder('Nome do professor').fill('azevedo')
  await expect(act(table, 'Avaliar Felipe Azevedo')).toBeVisible()
  await expect(table.getByText('1 - 1 de 1')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('tab', { name: 'Moderador', selected: true })).toBeVisible()
  await expect(table).toBeHidden()
})

test('the second click on "Finalizar" opens nobody', async ({ page, sample }) => {
  await open(page, 'gestora', '/#/courses/5/users')
  const table = page.getByRole('region', { name: 'Participantes' })
  await act(table, 'Finalizar Adriana Lopes').dblclick({ delay: 150 })
  await expect(act(table, 'Visualizar Adriana Lopes')).toBeVisible()
  await expect(page).toHaveURL(/courses\/5\/users$/)
  expect(sample.requests.filter(({ method }) => method === 'PUT')).toHaveLength(1)

  await act(table, 'Filtrar').click()
  await page.getByRole('checkbox', { name: 'Participantes sem avaliador' }).click()
  await expect(table.getByText('1 - 3 de 3')).toBeVisible()
  await page.getByRole('checkbox', { name: 'Participantes que estou avaliando' }).click()
  await expect(table.getByText('Nenhum participante encontrado.')).toBeVisible()
  await act(page, 'Reiniciar filtros').click()
  await expect(table.getByText('1 - 20 de')).toBeVisible()
})

test('an administrator finishes somebody of a group, and takes on nobody', async ({ page }) => {
  await open(page, 'admin', '/#/courses/5/users')
  const table = page.getByRole('region', { name: 'Participantes' })
  await expect(act(table, 'Visualizar Aline Cardoso')).toBeVisible()
  await act(table, 'Filtrar por grupos').click()
  await dialog(page, 'Filtrar por grupos')
    .getByRole('checkbox', { name: /Ensino Fundamental/ })
    .click()
  await act(dialog(page), 'Filtrar').click()
  await expect(table.getByText(/^1 - 1\d de/)).toBeVisible()
  await act(table, 'Finalizar Adriana Lopes').click()
  await expect(act(table, 'Visualizar Adriana Lopes')).toBeVisible()
  await act(table, 'Limpar filtro por grupos').dblclick()
  await expect(table.getByText('1 - 20 de')).toBeVisible()
  await act(table, 'Visualizar Aline Cardoso').click()
  await expect(page).toHaveURL(/users\/\d+\/evaluation$/)

  await page.goto('/#/courses/999/users')
  await expect(page).toHaveURL(/courses$/)
})
