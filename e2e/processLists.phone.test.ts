import type { Page } from '@playwright/test'
import { dialog, expect, open, takeAlong, test } from './test'

const cycle = (page: Page, name: string) =>
  page.getByRole('main').getByRole('button', { name: new RegExp(`^${name}`) })
const rows = (page: Page) => dialog(page).getByRole('article')

test('a teacher begins one more process, though the button is pressed twice', async ({ page, sample }) => {
  await open(page, 'professor')
  await cycle(page, 'Alfabetização em rede').click()
  await expect(rows(page)).toHaveCount(4)
  await expect(rows(page).filter({ hasText: 'Não iniciou' })).toHaveCount(1)
  await expect(rows(page).filter({ hasText: 'Cecília Nogueira' })).toHaveCount(3)

  await page.getByRole('button', { name: 'Iniciar novo processo de formação' }).click()
  await page.getByRole('button', { name: 'Sim, iniciar' }).dblclick()
  await expect(page.getByRole('link', { name: 'Nivelamento' })).toBeVisible()
  await page.getByRole('button', { name: 'Voltar às formações' }).click()
  await expect(rows(page)).toHaveCount(5)
  await page.reload()
  await expect(rows(page)).toHaveCount(5)
  const [{ id }] = sample.world.cycles.where('name', 'Alfabetização em rede')
  expect(sample.requests.filter(({ path }) => path.endsWith(`/cycles/${id}/processes`))).toHaveLength(1)
})

test('the first process in a cycle begins from the list', async ({ page }) => {
  await open(page, 'camila.rezende')
  await expect(cycle(page, 'Observação em rede')).toContainText('Neste processo você é mentor')
  await cycle(page, 'Alfabetização em rede').click()
  await expect(page).toHaveURL(/mobile\/cycle\/\d+$/)
  await expect(page.getByRole('link', { name: 'Nivelamento' })).toBeVisible()
})

test('a teacher goes from what runs to what is finished, and back', async ({ page }) => {
  await open(page, 'professor')
  await cycle(page, 'Laboratório de ciências').click()
  await expect(rows(page)).toHaveText([/Em andamento/])
  await page.getByRole('button', { name: 'Mais opções' }).click()
  // A step back closes the menu alone.
  await page.goBack()
  await expect(page.getByText('Ver histórico de processos')).toHaveCount(0)
  await page.getByRole('button', { name: 'Mais opções' }).click()
  await page.getByText('Ver histórico de processos').click()
  await expect(rows(page)).toHaveText([/Finalizado/])
  await page.goBack()
  await expect(rows(page)).toHaveCount(0)
  await page.getByRole('link', { name: 'Ver processos não finalizados' }).click()
  await expect(cycle(page, 'Inclusão na prática')).toHaveCount(0)
  await page.getByRole('link', { name: 'Ver processos finalizados' }).click()
  await cycle(page, 'Inclusão na prática').click()
  await expect(page.getByRole('heading', { name: 'Inclusão na prática' })).toBeVisible()
})

test('what was interrupted or has expired lies in the history, and can only be read', async ({
  page,
  sample: { world },
}) => {
  world.growthProcesses.update(world.growthProcesses.get(6), { status: 'interrupted' })
  await open(page, 'professor')
  await expect(cycle(page, 'Laboratório de ciências')).toBeVisible()
  await expect(cycle(page, 'Acolhida dos novos professores')).toHaveCount(0)
  await page.getByRole('link', { name: 'Ver processos finalizados' }).click()
  await cycle(page, 'Alfabetização em rede').click()
  await expect(rows(page).filter({ hasText: 'Expirado' })).toHaveCount(1)
  await page.getByRole('button', { name: 'Fechar' }).click()
  await cycle(page, 'Acolhida dos novos professores').click()
  await expect(page.getByText('Este processo foi interrompido.')).toBeVisible()
  await page.getByRole('link', { name: /^Autorreflexão/ }).click()
  await expect(page.getByText('Este processo foi interrompido.')).toBeVisible()
  await expect(page.getByRole('radio', { name: 'Sempre', exact: true }).first()).toBeDisabled()
})

test('whoever comes back to a list without a connection finds their place', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 420 })
  await open(page, 'mentora')
  await cycle(page, 'Observação em rede').click()
  await takeAlong(page, 'Adriana Lopes', 'Valdete Abrantes')
  await page.context().setOffline(true)
  await expect(rows(page)).toHaveCount(2)
  await rows(page).last().scrollIntoViewIfNeeded()
  await rows(page).last().getByRole('link').click()
  await page.getByRole('button', { name: 'Voltar às formações' }).click()
  await expect(rows(page).last()).toBeInViewport({ ratio: 0.9 })
})

test('a mentor reads a long list to its end, though a page fails, and searches it', async ({
  page,
  sample,
}) => {
  await open(page, 'mentora')
  await cycle(page, 'Observação em rede').click()
  await expect(rows(page).first()).toContainText('Aguardando mentor')
  sample.next({ path: /processes$/ }, { status: 500 })
  await rows(page).last().scrollIntoViewIfNeeded()
  await page.getByRole('button', { name: 'Tentar novamente' }).click()
  await expect(async () => {
    await rows(page).last().scrollIntoViewIfNeeded()
    await expect(rows(page)).toHaveCount(42, { timeout: 100 })
  }).toPass()
  await rows(page).nth(30).getByRole('link').click()
  await page.getByRole('button', { name: 'Voltar às formações' }).click()
  await expect(rows(page).nth(30)).toBeInViewport()

  await page.getByRole('button', { name: 'Pesquisar' }).click()
  const field = page.getByPlaceholder('Pesquisar...')
  await field.fill('teodoro b')
  await expect(rows(page)).toHaveText([/Teodoro Brito/])
  await field.fill('ninguém')
  await expect(page.getByText('Não há mentorias disponíveis no momento.')).toBeVisible()
  // A step back ends the search alone.
  await page.goBack()
  await expect(rows(page)).toHaveCount(10)
})

test('a mentor begins another process for the same teacher, in a team of that teacher', async ({
  page,
  sample,
}) => {
  const { growthProcesses, teamMembers } = sample.world
  const { userId, cycleId, mentorId, teamGroupId } = growthProcesses.get(1)
  growthProcesses.update({ id: 1 }, { teamGroupId: null })
  const member = teamMembers.where('userId', userId).find(({ groupId }) => groupId === teamGroupId)!
  teamMembers.remove(member)

  await open(page, 'mentora', '/#/mobile/cycle/1')
  const begin = async () => {
    await page.getByRole('button', { name: 'Mais opções' }).click()
    await page.getByText('Criar novo processo de formação').click()
    await page.getByRole('button', { name: 'Sim, iniciar' }).dblclick()
  }
  await begin()
  await expect(page.getByText('Este professor não está em nenhuma equipe')).toBeVisible()
  teamMembers.add(member)
  await begin()
  await expect(page.getByText('Novo processo criado com sucesso')).toBeVisible()
  await expect(page).not.toHaveURL(/cycle\/1$/)
  const [id] = /\d+$/.exec(page.url())!
  expect(growthProcesses.get(Number(id))).toMatchObject({ userId, cycleId, mentorId, teamGroupId })
})

test('a mentor opens her own process among those of her teachers, and can not take it', async ({ page }) => {
  await open(page, 'camila.rezende')
  await cycle(page, 'Observação em rede').click()
  // Those who wait for a mentor come first, and she isn't hers.
  await page.getByRole('button', { name: 'Pesquisar' }).click()
  await page.getByPlaceholder('Pesquisar...').fill('Camila')
  await rows(page).filter({ hasText: 'Camila Rezende' }).getByText('camila.rezende@').click()
  await expect(page.getByRole('heading', { name: 'Observação em rede' })).toBeVisible()
  await expect(page.getByRole('link', { name: /^Feedback/ })).toBeVisible()
  await expect(page.getByText('Associar a processo de formação')).toHaveCount(0)
})

test('a manager gets to her processes by the tabs, and from one of them to the next', async ({ page }) => {
  await open(page, 'gestora', '/#/mobile/profile')
  await page.getByRole('link', { name: 'Formações' }).click()
  await cycle(page, 'Escrita criativa').click()
  await rows(page).filter({ hasText: 'Adriana Lopes' }).getByRole('link').click()
  await page.getByRole('button', { name: 'Voltar às formações' }).click()
  await expect(rows(page)).toHaveCount(5)
})

test('whoever looks at what is over comes back to it', async ({ page }) => {
  await open(page, 'mentora', '/#/mobile/processes/history')
  await page.getByRole('button', { name: /^Inclusão na prática/ }).click()
  const processes = page.getByRole('dialog').getByRole('article')
  await processes.first().getByRole('link').click()
  await page.getByRole('button', { name: 'Voltar às formações' }).click()
  await expect(processes.first()).toContainText('Finalizado')
})

test('a mentor sees and removes what only the phone still has, whatever becomes of the line', async ({
  page,
  sample,
}) => {
  await open(page, 'mentora')
  await cycle(page, 'Observação em rede').click()
  await takeAlong(page, 'Adriana Lopes', 'Valdete Abrantes')

  // What was being selected waits for the next connection, and the others can be opened.
  await page.getByRole('button', { name: 'Selecionar' }).click()
  await page.context().setOffline(true)
  await expect(rows(page)).toHaveCount(2)
  await expect(rows(page).getByRole('link')).toHaveCount(2)
  await page.getByRole('button', { name: 'Fechar' }).click()
  await page.context().setOffline(false)

  await cycle(page, 'Escrita criativa').click()
  await page.context().setOffline(true)
  await expect(page.getByText('Não foi possível carregar os dados dos processos.')).toBeVisible()
  await page.context().setOffline(false)
  await expect(rows(page)).not.toHaveCount(0)
  await page.getByRole('button', { name: 'Fechar' }).click()

  const { cycles, growthProcesses } = sample.world
  growthProcesses.remove(growthProcesses.get(8))
  cycles.update(cycles.where('name', 'Observação em rede')[0], { initiated: false })
  await page.reload()
  await expect(cycle(page, 'Observação em rede')).toContainText('Disponível offline')
  await cycle(page, 'Observação em rede').click()
  await rows(page).filter({ hasText: 'Adriana Lopes' }).getByRole('link').click()
  await expect(page.getByText('Este processo não está mais disponível')).toBeVisible()
  await page.getByRole('button', { name: 'Excluir', exact: true }).click()
  await cycle(page, 'Observação em rede').click()
  await page.getByRole('button', { name: 'Opções de Valdete Abrantes' }).click()
  await page.getByText('Excluir processo offline').click()
  await page.getByRole('button', { name: 'Excluir', exact: true }).click()
  await expect(page.getByText('Feedback disponível offline')).toHaveCount(0)
})
