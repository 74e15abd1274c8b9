import type { Page } from '@playwright/test'
import { dialog, dialogs, expect, open, test } from './test'

const rows = (page: Page) => dialogs(page).locator('tbody tr')

test('a teacher finds each process, and begins one more, though the button is pressed twice', async ({
  page,
  sample,
}) => {
  // He mentors nobody, and is led to what he has.
  await open(page, 'professor', '/#/processes/mentor')
  await page.getByRole('button', { name: 'Acessar Alfabetização em rede' }).click()
  const cycle = page.getByRole('dialog', { name: 'Nome do ciclo: Alfabetização em rede' })
  const cards = cycle.getByRole('article')
  await expect(cards).toHaveCount(8)
  await expect(cards.filter({ hasText: 'Finalizado dia' }).getByRole('link')).toHaveText('Ver resultado')
  await expect(cards.last()).toContainText('Iniciará dia')
  await expect(cards.last().getByRole('link')).toHaveCount(0)

  await cycle.getByRole('button', { name: 'Iniciar novo' }).click()
  await page.getByRole('button', { name: 'Sim, iniciar' }).dblclick()
  await expect(page.getByText('está tudo pronto para você começar')).toBeVisible()
  await page.getByRole('button', { name: 'Entendi, iniciar o processo de formação' }).click()
  await page.getByRole('button', { name: 'Voltar à página anterior' }).click()
  await expect(cards).toHaveCount(9)
  await page.reload()
  await expect(cards).toHaveCount(9)
  const [{ id }] = sample.world.cycles.where('name', 'Alfabetização em rede')
  expect(sample.requests.filter(({ path }) => path.endsWith(`/cycles/${id}/processes`))).toHaveLength(1)
})

test('the first process begins from the card, also in two teams; a reload stays on the tab of the mentor', async ({
  page,
  sample,
}) => {
  const { world } = sample
  const [team] = world.groups.where('name', 'Turma da tarde')
  const [user] = world.users.where('name', 'Camila Rezende')
  world.teamMembers.add({ groupId: team.id, userId: user.id })
  await open(page, 'camila.rezende')
  const tabs = page.getByRole('tab')
  await expect(tabs).toHaveText(['Mentorado', 'Mentor'])
  await tabs.last().click()
  const feedbacks = page.getByRole('button', { name: /feedbacks? aguardando sua avaliação/ })
  await expect(feedbacks).toBeVisible()
  await page.reload()
  await expect(feedbacks).toBeVisible()
  await tabs.first().click()
  // The answer is lost, and the second try begins no second one.
  sample.next({ method: 'POST', path: /processes$/ }, { lose: true })
  await page.getByRole('button', { name: 'Acessar Alfabetização em rede' }).click()
  await expect(page.getByText('Ocorreu um erro ao iniciar novo processo.')).toBeVisible()
  await page.getByRole('button', { name: 'Acessar Alfabetização em rede' }).click()
  await expect(page.getByText('está tudo pronto para você começar')).toBeVisible()
  const [cycle] = world.cycles.where('name', 'Alfabetização em rede')
  const begun = world.growthProcesses.where('cycleId', cycle.id).filter(({ userId }) => userId === user.id)
  expect(begun).toHaveLength(1)
})

test('whoever goes on while a first process begins is not called back', async ({ page, sample }) => {
  await open(page, 'camila.rezende', '/#/processes')
  const isAsked = page.waitForRequest(/cycles\/\d+\/processes$/)
  const isBegun = page.waitForResponse(/cycles\/\d+\/processes$/)
  sample.next({ method: 'POST', path: /processes$/ }, { delay: 3000 })
  await page.getByRole('button', { name: 'Acessar Alfabetização em rede' }).click()
  await isAsked
  // The page that they want is still on its way when the process is there.
  await page.route('**/assets/*.js', async (route) => {
    await isBegun
    await new Promise((resolve) => setTimeout(resolve, 500))
    await route.continue()
  })
  await page.getByRole('link', { name: 'Cursos', exact: true }).click()
  await expect(page).toHaveURL(/courses/)
  await (await isBegun).finished()
  await page.getByRole('link', { name: 'Formação', exact: true }).click()
  await page.getByRole('button', { name: 'Acessar Alfabetização em rede' }).click()
  await expect(dialog(page).getByRole('article')).toHaveCount(1)
})

test('what waits for a manager is a click away, after a reload too; Back closes it, then leaves', async ({
  page,
}) => {
  await open(page, 'gestora', '/#/user/profile')
  await page.getByRole('link', { name: 'Formação', exact: true }).click()
  await page.getByRole('tab').filter({ hasText: 'Gestor' }).click()
  await page.getByRole('button', { name: '1 projeto final aguardando sua avaliação' }).click()
  await expect(rows(page)).toHaveCount(1)
  await expect(rows(page)).toContainText('Aline Cardoso')
  await page.setViewportSize({ width: 720, height: 450 })
  await expect(page.getByRole('button', { name: 'Visualizar Aline Cardoso' })).toBeInViewport({ ratio: 1 })
  await page.reload()
  await expect(rows(page)).toHaveCount(1)
  await page.goBack()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(page).toHaveURL(/processes\/manager$/)
  await page.goBack()
  await expect(page).toHaveURL(/processes\/mentored$/)
})

test('a mentor begins her own process among those of her teachers, and another mentor takes it', async ({
  page,
  browser,
  baseURL,
}) => {
  await open(page, 'camila.rezende', '/#/processes/mentor')
  await page.getByRole('button', { name: 'Ver mentorados de Observação em rede' }).click()
  await page.getByPlaceholder('Nome do professor').fill('camila')
  await page.getByRole('button', { name: 'Iniciar Camila Rezende' }).click()
  await page.getByRole('button', { name: 'Entendi, iniciar o processo de formação' }).click()
  await page.getByRole('button', { name: 'Voltar à página anterior' }).click()
  await page.getByPlaceholder('Nome do professor').fill('camila')
  await expect(page.getByRole('button', { name: 'Continuar Camila Rezende' })).toBeVisible()

  const other = await browser.newPage({ baseURL })
  await open(other, 'mentora', new URL(page.url()).hash.slice(1))
  await other.getByPlaceholder('Nome do professor').fill('camila')
  await other.getByRole('button', { name: 'Associar-se Camila Rezende' }).click()
  await other.getByRole('button', { name: 'Sim, associar-me' }).click()
  await expect(other.getByRole('button', { name: 'Continuar Camila Rezende' })).toBeVisible()
  await other.close()
})

test('a mentor begins no other process where the account of the teacher was deleted', async ({
  page,
  sample,
}) => {
  const { cycles, users } = sample.world
  cycles.update(cycles.where('name', 'Escrita criativa')[0], { freeToJoin: true })
  users.remove(users.where('name', 'Aline Cardoso')[0])
  await open(page, 'mentora', '/#/processes/mentor')
  await page.getByRole('button', { name: 'Ver mentorados de Escrita criativa' }).click()
  await expect(page.getByRole('row')).toHaveCount(6)
  await expect(page.getByRole('row').filter({ hasText: 'Aline Cardoso' })).toHaveCount(0)
  await expect(page.getByRole('button', { name: /Iniciar um novo processo/ })).toHaveCount(3)
})

test('a link to a cycle opens it on the tab where it stands, whatever tab it names', async ({
  page,
  sample,
}) => {
  const [{ id }] = sample.world.cycles.where('name', 'Escrita criativa')
  await open(page, 'gestora', `/#/processes/mentored?cycleId=${id}`)
  await expect(rows(page)).toHaveCount(5)
  await expect(page).toHaveURL(new RegExp(`processes/manager\\?cycleId=${id}$`))
})

test('a cycle that is opened over another one shows its own processes', async ({ page, sample }) => {
  const pathOf = (name: string) =>
    `/processes/mentor?cycleId=${sample.world.cycles.where('name', name)[0].id}`
  await open(page, 'mentora', pathOf('Observação em rede'))
  await expect(rows(page)).toHaveCount(10)
  await page.goto(`/#${pathOf('Escrita criativa')}`)
  await expect(rows(page)).toHaveCount(5)
})

test('what a closed cycle still loads does not show in the next one', async ({ page, sample }) => {
  await open(page, 'professor', '/#/processes')
  let answer = () => {}
  const until = new Promise<void>((resolve) => (answer = resolve))
  sample.next({ method: 'GET', path: /\/processes$/ }, { until })
  await page.getByRole('button', { name: 'Acessar Alfabetização em rede' }).click()
  await page.getByRole('button', { name: 'Fechar' }).click()
  await page.getByRole('button', { name: 'Acessar Laboratório de ciências' }).click()
  const cards = dialog(page).getByRole('article')
  await expect(cards).toHaveCount(2)
  const late = page.waitForResponse(/\/processes\?/)
  answer()
  await (await late).finished()
  await page.evaluate(() => new Promise(requestAnimationFrame))
  await expect(cards).toHaveCount(2)
})

test('an administrator narrows a long list down; rows and total belong together', async ({
  page,
  sample,
}) => {
  await open(page, 'admin', '/#/processes/all')
  await page.getByRole('button', { name: 'Visualizar Observação em rede' }).click()
  const cycle = page.getByRole('dialog', { name: 'Nome do ciclo: Observação em rede' })
  const total = cycle.locator('.q-table__bottom')
  await expect(rows(page)).toHaveCount(10)

  await cycle.getByRole('button', { name: 'Filtrar por grupos' }).click()
  const groups = dialog(page, 'Filtrar por grupos')
  await groups.getByRole('checkbox', { name: 'Rede municipal' }).click()
  await groups.getByRole('button', { name: 'Filtrar', exact: true }).click()
  const search = cycle.getByPlaceholder('Nome do professor')
  // She belongs to another team.
  await search.fill('adriana')
  await expect(cycle).toContainText('Nenhum processo encontrado.')
  await search.fill('valdete a')
  await expect(total).toContainText('1 - 2 de 2')

  sample.next({ path: /processes$/ }, { delay: 1000 })
  await search.fill('')
  await expect(rows(page)).toHaveCount(10)

  await cycle.getByRole('button', { name: 'Filtrar', exact: true }).click()
  for (const name of ['Não iniciado', 'Em andamento', 'Finalizado'])
    await page.getByRole('checkbox', { name }).click()
  await expect(cycle).toContainText('Nenhum processo encontrado.')
  await page.getByRole('button', { name: 'Reiniciar filtros' }).click()
  await expect(rows(page)).toHaveCount(10)
})

test('whoever was too late for a teacher reads so, and the teacher is gone from the list', async ({
  page,
  sample,
}) => {
  const { world } = sample
  await open(page, 'camila.rezende', '/#/processes/mentor')
  await page.getByRole('button', { name: 'Ver mentorados de Observação em rede' }).click()
  const take = page.getByRole('button', { name: /^Associar-se / }).first()
  const name = (await take.getAttribute('aria-label'))!.replace('Associar-se ', '')
  const [{ id: userId }] = world.users.where('name', name)
  const [{ id: mentorId }] = world.users.where('email', 'mentora@escola.example')
  await take.click()
  world.growthProcesses
    .where('userId', userId)
    .forEach((row) => world.growthProcesses.update(row, { mentorId }))
  await page.getByRole('button', { name: 'Sim, associar-me' }).click()
  await expect(page.getByText('Erro ao associar mentor ao processo de formação.')).toBeVisible()
  await expect(page.getByRole('button', { name: `Associar-se ${name}` })).toHaveCount(0)
})

test('an editor who also mentors finds all tabs, whichever was open at a reload', async ({
  page,
  sample,
}) => {
  const [{ id }] = sample.world.users.where('email', 'mentora@escola.example')
  sample.world.roles.add({ userId: id, institutionId: 1, name: 'editor', active: true })
  await open(page, 'mentora', '/#/processes/scales')
  await page.getByRole('tab', { name: 'Mentor', exact: true }).click()
  await expect(page.getByRole('button', { name: /Alfabetização em rede/ }).first()).toBeVisible()
  await page.getByRole('tab', { name: 'Escala de Desenvolvimento' }).click()
  await expect(page).toHaveURL(/scales$/)
})
