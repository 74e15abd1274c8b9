import type { Page } from '@playwright/test'
import type { Sample } from '../sample/server'
import { act, expect, open, skipTimeUntil, test } from './test'

/** The course opens on this activity: all before it is done. */
async function openActivity(page: Page, { world }: Sample, title: string) {
  const [{ id: userId }] = world.users.where('email', 'professor@escola.example')
  const cards = world.courseMods
    .where('courseId', 1)
    .flatMap(({ id }) => world.courseCards.where('courseModId', id))
  const wanted = cards.findIndex((card) => card.title === title)
  for (const [index, { id: courseCardId }] of cards.entries()) {
    const view = world.recordViews.where('courseCardId', courseCardId).find((one) => one.userId === userId)
    if (view) world.recordViews.remove(view)
    if (index >= wanted) continue
    world.recordViews.add({ userId, courseCardId, finishedAt: new Date(), percent: 100, recurrency: 1 })
  }
  await open(page, 'professor', '/#/courses/1')
  await expect(page.getByRole('heading', { name: title, level: 1 })).toBeVisible()
}

test('a document is asked for again as long as its viewer sends nothing, and can be fetched in the end', async ({
  page,
  sample,
}) => {
  let isSilent = true
  await page.route(/\/gview\?/, (route) => route.fulfill(isSilent ? { status: 204 } : { body: 'Semana 1' }))
  await page.clock.install()
  await openActivity(page, sample, 'Plano de aula: a roda de leitura')
  const download = page.getByRole('link', { name: 'Baixar arquivo' })
  await expect(download).toBeHidden()
  await skipTimeUntil(page, download)
  await expect(page.getByRole('alert')).toContainText('Não foi possível abrir o documento.')
  isSilent = false
  await act(page, 'Tentar novamente').click()
  await skipTimeUntil(page, page.frameLocator('iframe').getByText('Semana 1'))
  await expect(page.getByRole('img', { name: 'Carregando' })).toHaveCount(0)
})

test('a video that has to be watched leads on at its end', async ({ page, sample }) => {
  await openActivity(page, sample, 'Um texto a muitas mãos')
  const notice = page.getByText('é obrigatório ver o vídeo por completo')
  const next = page.getByRole('button', { name: /^Próximo/ })
  await expect(notice).toBeVisible()
  await expect(next).toBeDisabled()
  await page.locator('video').evaluate(async (video: HTMLVideoElement) => {
    await video.play()
    video.currentTime = video.duration - 0.2
  })
  await expect(next).toBeEnabled()
  await expect(notice).toBeHidden()
  const praise = page.getByText('Parabéns, você concluiu essa atividade!')
  await expect(praise).toBeVisible()
  await next.click()
  await expect(praise).toBeHidden({ timeout: 2000 })
})

test('what cannot be played is opened beside the course, and holds nobody up', async ({ page, sample }) => {
  await page.context().route(/musica\.example/, (route) => route.fulfill({ body: 'Cantiga' }))
  const { courseCards } = sample.world
  const kinds = [
    ['audio', 'o áudio'],
    ['video', 'o vídeo'],
  ] as const
  for (const [cardType, name] of kinds) {
    const [card] = courseCards.where('title', 'Um texto a muitas mãos')
    courseCards.update(card, { cardType, videoId: null, externalLink: 'https://musica.example/cantiga' })
    await openActivity(page, sample, 'Um texto a muitas mãos')
    await page.reload()
    if (cardType === 'video') await page.locator('video').evaluate((video: HTMLVideoElement) => video.load())
    await expect(page.getByRole('alert')).toContainText(`Não foi possível reproduzir ${name}.`)
    await act(page, 'Tentar novamente').press('Enter')
    await expect(page.locator('article :focus')).toHaveCount(1)
    const next = page.getByRole('button', { name: /^Próximo/ })
    await expect(next).toBeDisabled()
    // Without a line it would lead nowhere, and count.
    const link = page.getByRole('link', { name: `Abrir ${name}` })
    await page.context().setOffline(true)
    await expect(link).toHaveCount(0)
    await page.context().setOffline(false)
    const tab = page.waitForEvent('popup')
    await link.click()
    await (await tab).close()
    await expect(next).toBeEnabled()
  }
})

test('a film or an audio that lacked a line is there again with it, and goes on where it stood', async ({
  page,
  sample,
}) => {
  const context = page.context()
  const { courseCards } = sample.world
  await page.route(/\.mp4/, (route) => route.abort())
  await openActivity(page, sample, 'Um texto a muitas mãos')
  const failure = page.getByRole('alert').filter({ hasText: 'Não foi possível reproduzir' })
  await expect(failure).toBeVisible()
  await context.setOffline(true)
  await page.unroute(/\.mp4/)
  await context.setOffline(false)
  await expect(failure).toHaveCount(0)
  const stateOf = (player: HTMLMediaElement) => player.readyState > 0 && player.paused
  await expect.poll(() => page.locator('video').evaluate(stateOf)).toBe(true)

  const [card] = courseCards.where('title', 'Um texto a muitas mãos')
  const externalLink = await page.locator('video').evaluate((player: HTMLVideoElement) => player.currentSrc)
  courseCards.update(card, { cardType: 'audio', videoId: null, externalLink })
  await page.reload()
  const audio = page.locator('audio')
  await audio.evaluate((player: HTMLAudioElement) => void (player.currentTime = 5))
  await context.setOffline(true)
  // Browsers play on for a while with what they have.
  await audio.dispatchEvent('error')
  await expect(failure).toBeVisible()
  await context.setOffline(false)
  await expect.poll(() => audio.evaluate((player: HTMLAudioElement) => player.currentTime)).toBe(5)
})

test('pictures of an activity open large, and its links in a tab of their own', async ({ page, sample }) => {
  await page.route(/alphabet/, (route) =>
    route.fulfill({
      contentType: 'image/svg+xml',
      body: '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>',
    }),
  )
  await openActivity(page, sample, 'Boas-vindas')
  await page.getByRole('img', { name: 'Crianças e letras' }).click()
  await expect(page.getByRole('dialog', { name: 'Imagem' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  const tab = page.waitForEvent('popup')
  await page.getByRole('link', { name: 'acervo da biblioteca' }).click()
  await tab
  await expect(page).toHaveURL(/courses\/1$/)
})
