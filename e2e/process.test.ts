import type { Page } from '@playwright/test'
import { act, comeBack, dialog, expect, open, test, userMenu } from './test'

const stages = (page: Page) => page.getByRole('navigation', { name: 'Etapas' })

test('whoever joins the public cycle is welcomed to a process of their own, and finds it again', async ({
  page,
  sample,
}) => {
  await page.goto(sample.links.publicCycle)
  await page.getByLabel('Seu nome').fill('Ana Souza')
  await page.getByLabel('Seu email').fill('ana.souza@escola.example')
  await page.getByLabel('Seu cpf').pressSequentially('12345678909')
  await page.getByLabel('Senha de acesso').fill('segredo1')
  await page.getByLabel('Selecione um grupo').click()
  await page.getByRole('option', { name: 'Turma da tarde' }).click()
  await page.getByRole('button', { name: 'CRIAR MEU PERFIL E COMEÇAR' }).click()

  const welcome = page.getByRole('dialog', { name: 'Alfabetização em rede' })
  await expect(welcome).toContainText('Olá Ana Souza')
  await expect(welcome).toContainText('este ciclo tem a duração de 44 dias')
  await welcome.getByRole('button', { name: 'Entendi, iniciar o processo de formação' }).click()
  await expect(stages(page).getByRole('button', { name: /Feedback/ })).toBeDisabled()
  await page.reload()
  await expect(stages(page)).toContainText('Responda o questionário')
  await expect(welcome).toBeHidden()
})

test('the address opens a stage, once, and Back leaves the page', async ({ page }) => {
  await open(page, 'professor', '/#/user/profile')
  await expect(page.getByRole('heading', { name: 'Rafael Tavares' })).toBeVisible()
  await page.goto('/#/cycle/1?stage=feedbacks')
  const current = stages(page).locator('[aria-current=step]')
  await expect(current).toContainText('Feedback')
  await expect(page).toHaveURL(/cycle\/1$/)
  await stages(page).getByRole('button', { name: 'Nivelamento' }).click()
  await expect(current).toContainText('Nivelamento')
  await page.goBack()
  await expect(page).toHaveURL(/user\/profile$/)
})

test('a stage can be read in a window that is enlarged fourfold', async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 256 })
  await open(page, 'professor', '/#/cycle/1')
  const answer = page.getByText('Ela já percebe as sílabas')
  await answer.scrollIntoViewIfNeeded()
  await expect(answer).toBeInViewport({ ratio: 1 })
  expect((await answer.boundingBox())!.width).toBeGreaterThan(100)
})

test('a mentor of the cycle takes a teacher who has no mentor yet', async ({ page, sample }) => {
  await open(page, 'mentora', '/#/cycle/2')
  await page.getByRole('button', { name: 'Associar-me a essa formação' }).click()
  const question = page.getByRole('dialog', { name: 'Deseja associar-se a este ciclo?' })
  sample.next({ method: 'PUT', path: /relationships\/mentor/ }, { status: 500 })
  await question.getByRole('button', { name: 'Sim, associar-me' }).click()
  await expect(page.getByText('Erro ao associar mentor ao processo de formação.')).toBeVisible()
  await page.getByRole('button', { name: 'Associar-me a essa formação' }).click()
  await question.getByRole('button', { name: 'Sim, associar-me' }).click()
  await expect(page.getByRole('button', { name: 'Associar-me a essa formação' })).toBeHidden()
  expect(sample.world.growthProcesses.get(2).mentorId).not.toBeNull()
})

test('a mentor who was too slow is led to the list', async ({ page, sample: { world } }) => {
  await open(page, 'mentora', '/cycle/2')
  await page.getByRole('button', { name: 'Associar-me a essa formação' }).click()
  world.growthProcesses.update(world.growthProcesses.get(2), { mentorId: 1 })
  await page.getByRole('button', { name: 'Sim, associar-me' }).click()
  await expect(page.getByText('Este processo não está mais disponível.')).toBeVisible()
  await expect(page).toHaveURL(/processes\/mentor/)
})

test('a comment whose process is deleted under it can be copied, then and before signing out', async ({
  page,
  sample: { world },
}) => {
  await open(page, 'mentora', '/#/cycle/8')
  const text = page.getByRole('textbox', { name: 'Análise Geral' })
  await text.fill('Escrito com cuidado.')
  world.growthProcesses.remove(world.growthProcesses.get(8))
  await text.press('!')
  await expect(dialog(page, 'Não enviado').getByRole('blockquote')).toContainText('Escrito com cuidado.')
  await act(dialog(page), 'Manter neste aparelho').click()
  // The list opens its own dialog only now.
  await expect(page).toHaveURL(/processes\/mentor/)
  await page.reload()
  await page.goto('/#/courses')
  await userMenu(page).click()
  await page.getByRole('button', { name: 'Sair' }).click()
  await expect(dialog(page, 'Atenção').getByRole('blockquote')).toContainText('Escrito com cuidado.')
  await act(dialog(page), 'Sair').click()
  await expect(page.getByRole('textbox', { name: 'Senha' })).toBeVisible()
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('Escrito com cuidado.')
})

test('nobody is welcomed to a process that they have left, and only its people begin one', async ({
  page,
  browser,
  baseURL,
  sample,
}) => {
  const process = sample.world.growthProcesses.get(2)
  sample.world.growthProcesses.update(process, { status: 'available' })
  const other = await (await browser.newContext({ baseURL })).newPage()
  await open(other, 'mentora', '/#/cycle/2')
  await expect(other.getByText('Não é possível acessar ciclos que não estejam em andamento.')).toBeVisible()

  sample.world.growthProcesses.update(process, {
    status: 'locked',
    scheduledTo: new Date('2099-03-12T12:00Z'),
  })
  await expect(other).toHaveURL(/processes/)
  await other.goto('/#/cycle/2')
  await expect(other.getByText('Este estará disponível a partir de 12/03/2099.')).toBeVisible()
  sample.world.growthProcesses.update(process, { status: 'available' })

  await open(page, 'professor', '/#/cycle/7')
  await expect(stages(page)).toContainText('Ciclo finalizado')
  let answer = () => {}
  sample.next({ method: 'PUT', path: /init/ }, { until: new Promise<void>((resolve) => (answer = resolve)) })
  const begun = page.waitForRequest(/init/)
  await page.goto('/#/cycle/2')
  const request = await begun
  await page.goto('/#/cycle/7')
  await expect(stages(page)).toContainText('Ciclo finalizado')
  answer()
  await (await request.response())!.finished()
  await stages(page).getByRole('button', { name: 'Feedback' }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('an interrupted process that its teacher had not begun begins on the open page once it goes on', async ({
  page,
  sample: { world, next },
}) => {
  const { growthProcesses, growthStages } = world
  const process = growthProcesses.get(2)
  growthProcesses.update(process, { status: 'interrupted', initiatedAt: null })
  for (const stage of growthStages.where('processId', 2)) growthStages.update(stage, { step: 'locked' })
  await open(page, 'professor', '/#/cycle/2')
  await expect(page.getByText('Este processo foi interrompido.')).toBeVisible()
  growthProcesses.update(process, { status: 'available' })
  next({ method: 'PUT', path: /init/ }, { status: 503 })
  await comeBack(page)
  await expect(stages(page).getByRole('button', { name: 'Nivelamento' })).toBeEnabled()
  await expect(page.getByText('Este processo foi interrompido.')).toHaveCount(0)
})

test('a process that cannot be opened leads to the lists, and says why', async ({ page }) => {
  await open(page, 'professor', '/#/cycle/5')
  await expect(page.getByText('Erro ao carregador dados do ciclo.')).toBeVisible()
  await expect(page).toHaveURL(/processes/)
})
