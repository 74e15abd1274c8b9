import { act, dialog, dialogs, expect, open, test } from './test'
import { idOf } from '../sample/resources/people'
import { joinTeam } from '../sample/resources/groups'

test('somebody with hundreds of courses finds one by its name, though the list failed at first', async ({
  page,
  sample,
}) => {
  const { courses } = sample.world
  // It is open to everybody.
  const course = courses.get(12)
  for (let number = 1; number <= 500; number++)
    courses.add({ ...course, id: 1000 + number, name: `Oficina ${number}` })
  sample.next({ path: /\/courses$/ }, { status: 500 })
  await open(page, 'professor', '/#/courses')
  await act(page, 'Tentar novamente').click()
  const cards = page.getByRole('main').getByRole('link')
  await expect(cards.filter({ hasText: 'Oficina 500' })).toBeVisible()
  expect(await cards.count()).toBeLessThan(60)
  await cards.last().scrollIntoViewIfNeeded()
  await expect(cards.filter({ hasText: 'Oficina 470' })).toBeVisible()
  expect(sample.requests.filter(({ path }) => /courses/.test(path))).toHaveLength(2)

  await act(page, 'Pesquisar').click()
  await page.getByPlaceholder('Nome do curso').fill(course.name.toUpperCase())
  await expect(cards).toHaveCount(1)
  await cards.click()
  await expect(page).toHaveURL(/courses\/12$/)
  await act(page, 'Voltar à página anterior').click()
  await expect(page).toHaveURL(/courses$/)
})

test('a moderator looks through a course, and comes back to those that she moderates', async ({
  page,
  sample,
}) => {
  await open(page, 'gestora', '/#/courses')
  await page.getByRole('tab', { name: 'Moderador' }).click()
  const cards = page.getByRole('article')
  await expect(cards).toHaveCount(2)
  await act(page, 'Pré-visualizar Avaliação formativa').click()
  await page.getByRole('button', { name: 'Antes da nota' }).click()
  for (const place of ['2 / 6', '3 / 6', '4 / 6', '5 / 6', '6 / 6']) {
    await act(page, 'Próximo').click()
    await expect(page.getByText(place)).toBeVisible()
  }
  await act(page, 'Sair').click()
  await expect(cards).toHaveCount(2)
  const writes = sample.requests.filter(({ method, path }) => method !== 'GET' && /cour|view/.test(path))
  expect(writes).toEqual([])
})

test('an editor who moderates comes back to those courses, too', async ({ page, sample }) => {
  const { invitedGroups, teamMembers } = sample.world
  const { groupId } = invitedGroups.where('courseId', 5).find(({ role }) => role === 'grader')!
  teamMembers.add({ groupId, userId: idOf(sample.world, 'editora') })
  await open(page, 'editora', '/#/courses')
  await page.getByRole('tab', { name: 'Moderador' }).click()
  await act(page, /^Ver participantes.*Avaliação formativa/).click()
  await act(page, 'Fechar').click()
  await expect(page.getByRole('tab', { name: 'Moderador', selected: true })).toBeVisible()
})

test('an editor who invites herself as a moderator has a tab for that once her editor is closed', async ({
  page,
  sample,
}) => {
  const [{ id }] = sample.world.groups.where('name', 'Coordenação')
  joinTeam(sample.world, id, idOf(sample.world, 'editora'))
  await open(page, 'editora', '/#/courses')
  await act(page, 'Editar Gêneros textuais').click()
  await act(page, /^Convidar .*moderadores/).click()
  await dialog(page).getByRole('checkbox', { name: 'Coordenação' }).click()
  await act(dialog(page), 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(1)
  await act(page, 'Fechar').click()
  await expect(page.getByRole('tab', { name: 'Moderador' })).toBeVisible()
})

test('whoever makes courses sees them all, and reads why one of them does not open', async ({
  page,
  at,
  sample,
}) => {
  const { courseMods, courses } = sample.world
  const [{ id }] = courses.where('name', 'Música na escola')
  for (const mod of courseMods.where('courseId', id)) courseMods.remove(mod)
  await open(page, 'editora', '/#/courses')
  await expect(page.getByRole('tab')).toHaveCount(0)
  await page.getByRole('button', { name: /Música na escola.*Não publicado/ }).click()
  await expect(page.getByText('A configuração deste curso não está completa.')).toBeVisible()
  await act(page, 'Filtrar').click()
  await page.getByRole('checkbox', { name: 'Finalizados' }).click()
  await expect(page.getByText('Não há cursos com esse critério de busca ou filtro')).toBeVisible()

  await open(page, 'secretaria', at('ipe', '/#/courses'))
  await expect(page.getByText('Sua conta ainda não possui cursos.')).toBeVisible()
})
