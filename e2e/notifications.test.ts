import { expect, open, test } from './test'

test('a new notification pops up and leads to its page', async ({ page, sample }) => {
  await open(page, 'professor')
  const bell = page.getByRole('button', { name: /Notificações/ })
  await expect(bell).toContainText('12')
  const sound = page.waitForRequest(/notification.*\.mp3/)
  sample.notify('professor')
  const news = page.getByRole('region', { name: 'Nova notificação' })
  await expect(news).toBeVisible()
  await sound
  await expect(bell).toContainText('13')
  await news.getByRole('link').click()
  await expect(page).toHaveURL(/#\/channels\//)
  await expect(news).toBeHidden()
})

test('a notification about the process on screen shows what has just changed in it', async ({
  page,
  sample,
}) => {
  await open(page, 'professor', '/#/cycle/3/feedbacks')
  await expect(page.getByText('Esta etapa ainda não foi finalizada.')).toBeVisible()
  await page.getByRole('button', { name: 'Nivelamento' }).click()
  await expect(page.getByRole('heading', { name: 'Nivelamento' })).toBeVisible()
  const feedback = sample.world.growthStages.where('processId', 3).find(({ type }) => type === 'feedbacks')!
  sample.world.growthStages.update(feedback, { step: 'finished', finishedAt: new Date() })
  const payload = { processId: 3, processName: 'Alfabetização em rede', profileName: 'Cecília Nogueira' }
  sample.notify('professor', { type: 'feedback_finished_notification', payload })
  // The address stays as it is.
  await page.getByRole('region', { name: 'Nova notificação' }).getByRole('link').click()
  await expect(page.getByText('Planejamento da aula')).toBeVisible()
})

test('a notification about the process on screen asks nothing about what is typed there, and keeps it', async ({
  page,
  sample,
}) => {
  await open(page, 'professor', '/#/cycle/9')
  const answer = page.getByRole('textbox', { name: 'Resposta' })
  await answer.fill('Ainda não está pronto.')
  const payload = { processId: 9, processName: 'Escrita criativa', profileName: 'Cecília Nogueira' }
  sample.notify('professor', { type: 'feedback_finished_notification', payload })
  await page.getByRole('region', { name: 'Nova notificação' }).getByRole('link').click()
  await expect(answer).toBeHidden()
  await page.getByRole('button', { name: 'Projeto Final' }).click()
  await expect(answer).toHaveText('Ainda não está pronto.')
})

test('a notification that leads to the page on screen closes the drawer', async ({ page }) => {
  await open(page, 'mentora', '/#/processes/mentor')
  await page.getByRole('button', { name: /^Notificações/ }).click()
  const news = page.getByRole('link', { name: /usuários aguardando sua Mentoria/ })
  await news.click()
  await expect(news).toBeHidden()
  await expect(page).toHaveURL(/processes\/mentor$/)
})
