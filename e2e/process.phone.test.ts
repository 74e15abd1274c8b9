import { expect, signIn, test } from './test'

test('on a phone a mentor takes a teacher who has none, and opens what is open', async ({ page, sample }) => {
  await page.goto('/#/cycle/2')
  await signIn(page, 'mentora')
  await expect(page).toHaveURL(/mobile\/cycle\/2$/)
  const row = (name: string) => page.getByRole('main').locator('.stage-row', { hasText: name })
  await expect(row('Feedback')).not.toHaveAttribute('href')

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

test('without a connection the stages stay in sight, and all but the feedback wait', async ({
  page,
  context,
}) => {
  await page.goto('/#/mobile/cycle/1')
  await signIn(page, 'professor')
  const rows = page.getByRole('main').locator('.stage-row')
  await expect(rows).toHaveCount(5)
  await context.setOffline(true)
  await expect(page.getByText('Você está offline')).toBeVisible()
  await expect(page.getByRole('main').getByRole('link')).toHaveText([/Feedback/])
})

test('the address of a stage that is hidden, locked or missing leads to what can be opened', async ({
  page,
}) => {
  await page.goto('/#/mobile/cycle/9/feedbacks')
  await signIn(page, 'professor')
  await expect(page).toHaveURL(/cycle\/9\/selfReflections$/)
  for (const path of ['3/feedbacks', '4/selfReflections']) {
    await page.goto(`/#/mobile/cycle/${path}`)
    await expect(page).toHaveURL(/cycle\/\d$/)
    await expect(page.locator('.stage-row').first()).toBeVisible()
  }
})
