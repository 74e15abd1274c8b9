import { act, dialog, expect, open, test } from './test'

test('a step back leads from activity to activity, to the course, and to the list', async ({
  page,
  sample,
}) => {
  await open(page, 'professor', '/#/mobile/courses')
  await page.getByRole('button', { name: /Contação de histórias/ }).click()
  const course = dialog(page)
  const title = (name: string) => course.getByRole('heading', { name })
  const row = (name: string) => course.getByRole('button', { name })
  await expect(title('Contação de histórias')).toBeVisible()

  // What isn't open yet says so.
  await row('A pausa certa').click()
  await expect(page.getByText('Este conteúdo ainda não está disponível')).toBeVisible()
  await row('Uma história que ficou').click()
  await expect(title('Uma história que ficou')).toBeVisible()
  await expect(course.getByText('1 / 5')).toBeVisible()
  await act(course, 'Próximo').click()
  await expect(course.getByText('2 / 5')).toBeVisible()
  await page.reload()
  await expect(course.getByText('2 / 5')).toBeVisible()

  await page.goBack()
  await expect(title('Uma história que ficou')).toBeVisible()
  await page.goBack()
  await expect(row('O que fazer primeiro')).toBeVisible()
  await page.goBack()
  await expect(course).toBeHidden()
  await expect(page.getByRole('heading', { name: 'Cursos' })).toBeVisible()
  void sample
})

test('a moderator looks through a course, and nothing of it is begun', async ({ page, sample }) => {
  await open(page, 'gestora', '/#/mobile/courses')
  await page.getByRole('tab', { name: 'Moderador' }).click()
  await page
    .getByRole('main')
    .locator('.morvish-card', { hasText: 'Avaliação formativa' })
    .getByRole('button', { name: 'Pré-visualizar' })
    .click()
  const course = dialog(page)
  await course.getByRole('button', { name: 'Rubrica da sua turma' }).click()
  await expect(course.getByText('4 / 4')).toBeVisible()
  await page.goBack()
  await course.getByRole('button', { name: 'Antes da nota' }).click()
  await expect(course.getByText('1 / 4')).toBeVisible()
  for (const place of ['2 / 4', '3 / 4', '4 / 4']) {
    await act(course, 'Próximo').click()
    await expect(course.getByText(place)).toBeVisible()
  }
  await act(course, 'Sair').click()
  await expect(course.getByRole('button', { name: 'Antes da nota' })).toBeVisible()
  await page.goBack()
  await expect(course).toBeHidden()
  await expect(page).toHaveURL(/mobile\/courses$/)
  const writes = sample.requests.filter(({ method, path }) => method !== 'GET' && /cour|view/.test(path))
  expect(writes).toEqual([])
})
