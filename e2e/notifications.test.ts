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
