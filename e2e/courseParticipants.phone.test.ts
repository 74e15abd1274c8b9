import { act, dialog, expect, open, test } from './test'

test('whoever was graded is found where they belong by then', async ({ page, sample }) => {
  const { world } = sample
  await open(page, 'gestora', '/#/mobile/courses/5/participants')
  const list = dialog(page, 'Avaliação formativa')
  const cards = list.getByRole('article')
  const search = async (text: string) => {
    await act(list, 'Pesquisar').click()
    await list.getByPlaceholder('Pesquisar...').fill(text)
  }
  await expect(cards).toHaveCount(10)
  await cards.last().scrollIntoViewIfNeeded()
  await expect(cards).toHaveCount(20)

  await search('bruna.camargo')
  await expect(cards).toHaveCount(1)
  await expect(cards.getByText('Aguardando moderador')).toBeVisible()
  await cards.getByRole('button', { name: /Bruna/ }).click()
  await expect(page).toHaveURL(/participants\/\d+\/activities/)
  // What she answered last gets its grade.
  const [{ id: userId }] = world.users.where('email', 'bruna.camargo@escola.example')
  const [{ id: courseCardId }] = world.courseCards.where('title', 'Rubrica da sua turma')
  const { graderId, graderRole, percent, text } = world.courseCardEvaluateds.where('userId', userId)[0]
  world.courseCardEvaluateds.add({ userId, courseCardId, graderId, graderRole, percent, text })
  await page.goBack()

  sample.next({ method: 'PUT', path: /course_evaluations/ }, { status: 503 })
  await act(cards, 'Finalizar avaliação de Bruna Camargo').click()
  await expect(page.getByText(/Não foi possível finalizar a avaliação\./)).toBeVisible()
  await act(cards, 'Finalizar avaliação de Bruna Camargo').click()
  await expect(list.getByText('Não há usuários aguardando avaliação.')).toBeVisible()
  await list.getByRole('tab', { name: 'Finalizados' }).click()
  await expect(cards.getByText('Bruna Camargo')).toBeVisible()
  await act(list, 'Fechar a pesquisa').click()
  await expect(cards).toHaveCount(2)
  await act(list, 'Fechar').click()
  await expect(page).toHaveURL(/mobile\/courses$/)
})
