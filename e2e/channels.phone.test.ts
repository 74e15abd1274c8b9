import { devices, type Browser } from '@playwright/test'
import { act, dialog, expect, kitTest, open, test } from './test'

/** A second person, at the desk. */
async function openAtDesk(browser: Browser, baseURL: string, login: string, address: string) {
  const { userAgent } = devices['Desktop Chrome']
  const viewport = { width: 1440, height: 900 }
  const context = await browser.newContext({ baseURL, userAgent, viewport, isMobile: false, hasTouch: false })
  const page = await context.newPage()
  await open(page, login, address)
  return page
}

test('two people talk about a video, and a break of the line takes nothing from them', async ({
  page,
  browser,
  baseURL,
  sample,
}) => {
  const desk = await openAtDesk(browser, baseURL!, 'professor', '/#/channels/sala-de-aula-viva?videoId=4')
  await open(page, 'aline.cardoso', '/#/mobile/channels/sala-de-aula-viva')
  await act(page, 'Assistir a Rodas de conversa com os pequenos').tap()
  const comments = (place: typeof page) =>
    place.getByRole('region', { name: 'Comentários' }).getByRole('article')
  const texts = (place: typeof page) => comments(place).locator('p').allTextContents()
  const field = (place: typeof page) => place.getByRole('textbox', { name: 'Comentário' })
  const [{ id: placeId }] = sample.world.channelVideos.where('videoId', 4)
  const stored = () => sample.world.channelComments.where('placeId', placeId).map(({ text }) => text)
  await expect(comments(desk)).toHaveCount(15)
  await expect(comments(page).last()).toBeInViewport()
  await expect.poll(() => sample.cable.subscriptions).toBe(2)

  // Above the keyboard the newest one is still there.
  await page.setViewportSize({ width: 390, height: 510 })
  await expect(comments(page).last()).toBeInViewport({ ratio: 0.9 })
  await field(page).fill('Qual é o tamanho da roda?')
  await act(page, 'Enviar').tap()
  await expect(comments(desk).last()).toContainText('Qual é o tamanho da roda?')
  await expect(comments(desk).last()).toBeInViewport()

  sample.cable.cut('professor')
  await field(page).fill('E quanto dura?')
  await act(page, 'Enviar').tap()
  await expect(field(page)).toHaveValue('')
  await field(desk).fill('Doze crianças, <b>quinze</b> minutos.')
  await field(desk).press('Enter')
  await expect(comments(desk).last()).toContainText('Doze crianças, quinze minutos.')
  sample.cable.mend()
  await desk.evaluate(() => dispatchEvent(new Event('online')))
  for (const place of [page, desk]) await expect.poll(() => texts(place)).toEqual(stored().slice(-18))

  // He reads from the beginning, and nobody takes him away from there.
  const more = desk.getByRole('button', { name: 'Ver comentários anteriores' })
  while (await more.count()) {
    const count = await comments(desk).count()
    const first = comments(desk).first()
    await more.click()
    await expect.poll(() => comments(desk).count()).toBeGreaterThan(count)
    await expect(first).toBeVisible()
  }
  expect(await texts(desk)).toEqual(stored())
  await comments(desk).first().scrollIntoViewIfNeeded()
  await field(page).fill('Obrigada!')
  await act(page, 'Enviar').tap()
  await expect(desk.getByRole('heading', { name: '44 comentários' })).toBeVisible()
  await expect(comments(desk).first()).toBeInViewport()

  await comments(desk).filter({ hasText: 'Doze crianças' }).getByRole('button', { name: 'Excluir' }).click()
  await expect(desk.getByRole('heading', { name: '43 comentários' })).toBeVisible()
  await field(desk).fill('Na minha tu')
  await act(desk, /Próximo/).click()
  await expect(field(desk)).toHaveValue('')
  await act(desk, /anterior/).click()
  await expect(field(desk)).toHaveValue('Na minha tu')
})

test('a channel is followed on the phone, and says who looks after it', async ({
  page,
  browser,
  baseURL,
  sample,
}) => {
  await open(page, 'aline.cardoso', '/#/mobile/channels')
  const channels = page.getByRole('main').getByRole('link', { name: /seguidor/ })
  await expect(channels).toHaveCount(8)
  await channels.last().scrollIntoViewIfNeeded()
  await expect.poll(() => channels.count()).toBeGreaterThan(8)
  await channels.last().tap()
  await act(page, 'Seguir').tap()
  const name = (await page.getByRole('heading', { level: 1 }).textContent())!
  await expect(page.getByText(`Você começou a seguir o canal ${name}`)).toBeVisible()
  const [{ slug }] = sample.world.channels.where('name', name)
  const desk = await openAtDesk(browser, baseURL!, 'professor', `/#/channels/${slug}`)
  await desk.getByRole('tab', { name: 'Seguidores' }).click()
  await expect(desk.getByText('Aline Cardoso')).toBeVisible()

  await act(page, 'Voltar aos canais').tap()
  await page.getByRole('link', { name: 'Aulas do Rafael' }).tap()
  await act(page, /^Assistir a/)
    .first()
    .tap()
  await expect(dialog(page).locator('video')).toHaveJSProperty('paused', false)
  await act(page, 'Fechar').tap()

  await act(page, 'Mais opções').tap()
  await page.getByText('Sobre o canal').tap()
  const about = dialog(page, 'Sobre o canal')
  await expect(about.getByRole('listitem')).toContainText(['Aline Cardoso', 'Rafael Tavares'])
  sample.next({ method: 'POST', path: /subscribe$/ }, { status: 500 })
  await act(about, 'Seguir').tap()
  await expect(page.getByText('Alguma coisa não deu certo neste momento')).toBeVisible()
  await expect(about).toContainText('4 Seguidores')
  await act(about, 'Fechar').tap()
  await expect(page.getByRole('main').first()).toContainText('4 Seguidores')
})

kitTest('videos of several channels lead to theirs, and can be chosen', async ({ page }) => {
  await page.goto('/?user=professor#/ChannelFeed')
  const feed = page.getByRole('region', { name: 'Vídeos de vários canais' })
  await expect(feed.getByRole('link', { name: 'Planejamento' }).first()).toHaveAttribute(
    'href',
    '#/mobile/channels/planejamento',
  )
  const choices = page.getByRole('region', { name: 'Escolher vídeos' })
  await expect(choices.getByRole('checkbox', { checked: true })).toHaveCount(1)
  await choices.getByRole('checkbox').first().tap()
  await expect(choices).toContainText('Escolhido: Boas-vindas aos professores')
})
