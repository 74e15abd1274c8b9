import { expect, open, test } from './test'

test('on a phone a mentor takes a teacher who has none, and opens what is open', async ({ page, sample }) => {
  await open(page, 'mentora', '/#/cycle/2')
  await expect(page).toHaveURL(/mobile\/cycle\/2$/)
  const row = (name: string) => page.getByRole('main').locator('.stage-card', { hasText: name })
  await expect(row('Feedback')).not.toHaveAttribute('href')

  await row('Nivelamento').click()
  await expect(page.getByText('volte ao processo e associe-se a ele.')).toBeVisible()
  await page.goBack()
  const take = page.getByRole('button', { name: /Tornar-se mentor de: Rafael Tavares/ })
  await take.click()
  await page.getByRole('button', { name: 'Sim, tenho certeza' }).click()
  await expect(page.getByText('Parabéns, agora você é o mentor deste mentorado.')).toBeVisible()
  await expect(take).toBeHidden()
  expect(sample.world.growthProcesses.get(2).mentorId).not.toBeNull()

  await row('Nivelamento').click()
  await expect(page).toHaveURL(/cycle\/2\/levelings$/)
  await page.goBack()
  await expect(row('Nivelamento')).toBeVisible()
})

test('a manager who looks at a process that waits for its teacher begins nothing', async ({
  page,
  sample,
}) => {
  const { cycles, growthProcesses } = sample.world
  const [cycle] = cycles.where('name', 'Escrita criativa')
  const [{ id }] = growthProcesses.where('cycleId', cycle.id)
  growthProcesses.update({ id }, { status: 'available' })
  await open(page, 'gestora', `/#/mobile/cycles?cycleId=${cycle.id}`)
  const row = page.getByRole('dialog').getByRole('article').filter({ hasText: 'Não iniciou' }).first()
  await expect(row).toBeVisible()
  await expect(row.getByRole('link')).toHaveCount(0)
  await page.goto(`/#/mobile/cycle/${id}`)
  await expect(page.getByText('Não é possível processos que não estejam em andamento.')).toBeVisible()
  await expect(page).toHaveURL(/mobile\/cycles/)
  expect(growthProcesses.get(id).status).toBe('available')
})

test('a stage that ends elsewhere is over here, too, and takes no other one along', async ({
  page,
  context,
  sample,
}) => {
  await open(page, 'professor', '/#/mobile/cycle/3/evidences')
  const finish = page.getByRole('button', { name: 'Concluir esta etapa' })
  const question = page.getByRole('dialog', { name: 'Deseja concluir?' })
  await finish.click()
  await expect(question).toBeVisible()
  // It goes with its stage: another process isn't meant.
  await page.goto('/#/mobile/cycle/6')
  await expect(question).toBeHidden()
  await page.goto('/#/mobile/cycle/3/evidences')
  await finish.click()
  const [, observation, reflection] = sample.world.growthStages.where('processId', 3)
  sample.world.growthStages.update(observation, { step: 'finished', finishedAt: new Date() })
  sample.world.growthStages.update(reflection, { step: 'rating' })
  await context.setOffline(true)
  await expect(page.getByText('Você está offline')).toBeVisible()
  // The process is read again.
  const answer = page.waitForResponse(/processes\/3/)
  await context.setOffline(false)
  await (await answer).finished()
  await page.getByRole('button', { name: 'Concluir', exact: true }).click()
  await expect(page).toHaveURL(/cycle\/3\/selfReflections$/)
  expect(sample.requests.filter(({ path }) => path.includes('finish_stage'))).toEqual([])
})

test('without a connection the stages stay in sight, and all but the feedback wait', async ({
  page,
  context,
  sample,
}) => {
  await open(page, 'professor', '/#/mobile/cycle/1')
  const rows = page.getByRole('main').locator('.stage-card')
  await expect(rows).toHaveCount(5)
  await context.setOffline(true)
  await expect(page.getByText('Você está offline')).toBeVisible()
  await expect(page.getByRole('main').getByRole('link')).toHaveText([/Feedback/])

  await page.goto('/#/mobile/cycle/7')
  await expect(rows).toHaveCount(0)
  // The line says that it is back before it is.
  sample.next({ path: /processes\/7$/ }, { lose: true })
  await context.setOffline(false)
  await expect(rows).toHaveCount(2)
})

test('the address of a stage that is hidden, locked or missing leads to what can be opened', async ({
  page,
}) => {
  await open(page, 'professor', '/#/mobile/cycle/9/feedbacks')
  await expect(page).toHaveURL(/cycle\/9\/selfReflections$/)
  for (const path of ['3/feedbacks', '4/selfReflections']) {
    await page.goto(`/#/mobile/cycle/${path}`)
    await expect(page).toHaveURL(/cycle\/\d$/)
    await expect(page.locator('.stage-card').first()).toBeVisible()
  }
})
