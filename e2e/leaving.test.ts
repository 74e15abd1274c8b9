/*
 * Shows what becomes of work in progress when the right to it ends or the way out is blocked.
 * Roles are changed directly in the sample world, so the open page learns of it by its next
 * request, and the tests then check the message, the areas and the unsaved text.
 */
import { act, areas, expect, open, test, userMenu } from './test'

test('whoever loses a role at work is told by the next save, and the frame follows', async ({
  page,
  sample,
}) => {
  const { roles, users } = sample.world
  const [{ id }] = users.where('email', 'editora@escola.example')
  await open(page, 'editora', '/#/processes/evaluations')
  await act(page, 'Editar Leitura em voz alta').click()
  await expect(page.getByLabel('Descrição')).toHaveValue(/roda de leitura/)
  await expect(page.getByText('Relatórios')).toHaveCount(1)
  // The page still believes in the old role. Filling in the description sets off a save, and its
  // refusal brings the message and the smaller set of areas.
  roles.update(roles.where('userId', id)[0], { name: 'viewer' })
  await page.getByLabel('Descrição').fill('Para o verão')
  await expect(page.getByText('Você não tem permissões para acessar essa página.')).toBeVisible()
  await expect(areas(page)).toHaveText(['Formação', 'Cursos', 'Canais'])
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('whoever is blocked at work reads why the sign-in page is there', async ({ page, sample }) => {
  const { roles, users } = sample.world
  const [{ id }] = users.where('email', 'professor@escola.example')
  await open(page, 'professor', '/#/user/profile')
  await page.getByLabel('Nome').fill('Rafael T.')
  roles.update(roles.where('userId', id)[0], { active: false })
  // The save fails because the session has ended, so the alert must give both the reason and the
  // loss.
  await act(page, 'Salvar').click()
  await expect(page.getByLabel('Senha', { exact: true })).toBeVisible()
  await expect(page.getByRole('alert')).toHaveText(
    'Sua sessão terminou. Entre novamente. As últimas alterações não foram salvas.',
  )
})

test('whoever stays after all, for there is no connection, is asked again before an unsaved text goes', async ({
  page,
  context,
}) => {
  await open(page, 'professor', '/#/user/profile')
  await page.getByLabel('Nome').fill('Rafael T.')
  await context.setOffline(true)
  await userMenu(page).click()
  await act(page, 'Sair').click()
  await act(page, 'Descartar').click()
  await expect(page.getByText('Você está offline: sem conexão, não será possível')).toBeVisible()
  await act(page, 'Cancelar').click()
  // Discarding was agreed to for a sign-out that never happened. That consent must not carry over
  // to the next way out.
  await page.evaluate(() => (location.hash = '#/processes'))
  await expect(act(page, 'Descartar')).toBeVisible()
})
