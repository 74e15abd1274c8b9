import type { Page } from '@playwright/test'
import { act, dialog, expect, open, test } from './test'
import { host, script } from './transmissions'

const row = (page: Page, text: string) => page.locator('tbody tr').filter({ hasText: text })
const videos = (page: Page) => page.locator('tbody tr').filter({ hasText: 'Detalhar' })

test('a channel opens to its videos by keyboard, page by page, and another one takes its place', async ({
  page,
  sample,
}) => {
  await open(page, 'admin', '/#/reports/channels')
  await expect(page.locator('section .number').first()).toHaveText('12')
  await act(page, 'Próxima página').click()
  const toggle = act(page, 'Vídeos de Sala de aula viva')
  sample.next({ path: /\/videos$/ }, { status: 500 })
  await toggle.press('Enter')
  await expect(page.getByText('Não foi possível carregar os vídeos.')).toBeVisible()
  await act(page, 'Tentar novamente').click()
  await expect(videos(page)).toHaveCount(10)
  await act(page, 'Carregar mais').press('Enter')
  await expect(videos(page)).toHaveCount(12)
  await expect(act(page, 'Carregar mais')).toHaveCount(0)
  await expect(toggle).toHaveAttribute('aria-expanded', 'true')

  // What comes late for one that was closed shows nowhere.
  await act(page, 'Página anterior').click()
  sample.next({ path: /\/videos$/ }, { delay: 800 })
  await row(page, 'Aulas do Rafael').click()
  await row(page, 'Oficina de arte').click()
  await expect(page.getByText('Nenhum vídeo encontrado')).toBeVisible()
  await row(page, 'Música e movimento').click()
  await expect(videos(page)).toHaveText([/Percussão corporal/])
  await page.waitForTimeout(1000)
  await expect(videos(page)).toHaveCount(1)
})

test('whoever watched a part is found under "incompletas", and the list stays as it was', async ({
  page,
  sample,
}) => {
  const { world } = sample
  const [{ id: videoId }] = world.videos.where('title', 'Rodas de conversa com os pequenos')
  const [{ id: placeId }] = world.channelVideos.where('videoId', videoId)
  const [{ id: userId }] = world.users.where('email', 'professor@escola.example')
  const view = { userId, placeId, watchtime: 30, excerpts: [true, true, false], createdAt: new Date() }
  world.videoViews.add(view)

  await open(page, 'admin', '/#/reports/channels')
  await act(page, 'Próxima página').click()
  await row(page, 'Sala de aula viva').click()
  await page.getByRole('link', { name: 'Detalhar Rodas de conversa com os pequenos' }).click()
  const report = dialog(page, 'Rodas de conversa com os pequenos')
  const curve = report.getByRole('table', { name: 'Visualizações por trecho', includeHidden: true })
  await expect(curve).toContainText('0m 34s')
  const tile = act(report, /^incompletas/)
  await tile.click()
  const count = await tile.locator('.number').textContent()
  await expect(report.getByText(new RegExp(`de ${count}$`))).toBeVisible()
  await act(report, 'Pesquisar').click()
  await report.getByPlaceholder('Nome ou email').fill('rafael')
  await expect(report.locator('tbody tr').filter({ hasText: '@' })).toHaveText([/0m 34s \(67%\)incompleto/])
  await act(report, 'Fechar').click()
  await expect(page).toHaveURL(/reports\/channels$/)
  await expect(videos(page)).toHaveCount(10)

  // Nobody knows how much of a transmission was watched.
  await page.route(host, (route) => route.fulfill(script))
  await page.getByRole('link', { name: 'Detalhar Ao vivo: a horta na escola' }).click()
  await expect(dialog(page, 'Ao vivo: a horta na escola').getByText('Vídeo aqz-KE-bpKQ')).toBeVisible()
  await expect(curve).toHaveCount(0)
  await page.goto('/#/reports/channels/1/videos/99999')
  await expect(page).toHaveURL(/reports\/channels$/)
  await expect(page.getByRole('dialog')).toHaveCount(0)
})
