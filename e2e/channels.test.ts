import type { Page } from '@playwright/test'
import type { Sample } from '../sample/server'
import { act, dialog, expect, kitTest, open, skipTimeUntil, test, userMenu } from './test'
import { host, script } from './transmissions'

const row = (page: Page, name: string) => page.getByRole('region', { name, exact: true })
const card = (page: Page, title: string) =>
  page.getByRole('article').filter({ has: page.getByRole('heading', { name: title, exact: true }) })
const player = (page: Page) => page.getByRole('dialog', { name: 'Rodas de conversa com os pequenos' })
const rests = (page: Page) =>
  player(page)
    .locator('video')
    .evaluate((video: HTMLVideoElement) => video.paused)

const linked = '/channels/sala-de-aula-viva?videoId=4'

async function add(page: Page, channel: string, ...names: string[]) {
  const chooser = page.waitForEvent('filechooser')
  await row(page, channel).getByRole('button', { name: 'Adicionar conteúdo' }).click()
  await page.getByText('Upload de arquivo').click()
  const files = names.map((name) => ({ name, mimeType: 'video/mp4', buffer: Buffer.alloc(1000, name) }))
  await (await chooser).setFiles(files)
}

/** The server is asked every ten seconds whether they can be watched. */
const arrive = (page: Page, { world }: Sample, slug: string, ...names: string[]) =>
  expect(async () => {
    await page.clock.fastForward(10_000)
    const places = names
      .flatMap((name) => world.videos.where('title', name))
      .flatMap(({ id }) => world.channelVideos.where('videoId', id))
    expect(places.map(({ channelId }) => world.channels.get(channelId).slug)).toEqual(names.map(() => slug))
  }).toPass({ intervals: [100] })

test('videos reach the channel of their row, wherever their sender goes meanwhile', async ({
  page,
  sample,
}) => {
  sample.media.transcodingTime = 1000
  await page.clock.install()
  await open(page, 'professor', '/#/channels')
  const workshop = row(page, 'Oficina de arte')
  await add(page, 'Oficina de arte', 'argila.mp4', 'tinta.mp4')
  await workshop.getByRole('button', { name: 'Adicionar conteúdo' }).click()
  await page.getByText('Selecionar do meu portfólio').click()
  await dialog(page).getByRole('checkbox', { name: 'Sarau do 5º ano' }).click()
  await act(dialog(page), 'Adicionar').click()
  await expect(workshop.getByText('Sarau do 5º ano')).toBeVisible()
  await page.getByRole('link', { name: 'Cursos' }).click()
  await arrive(page, sample, 'oficina-de-arte', 'argila.mp4', 'tinta.mp4', 'Sarau do 5º ano')
  await page.reload()
  await page.getByRole('link', { name: 'Canais' }).click()
  await workshop.scrollIntoViewIfNeeded()
  await expect(workshop.getByRole('article')).toHaveCount(3)
})

test('a video reaches its channel though its sender goes to another institution', async ({
  page,
  sample,
}) => {
  sample.media.transcodingTime = 1000
  await page.clock.install()
  await open(page, 'rede')
  await page.getByRole('button', { name: 'Escola Horizonte' }).click()
  await page.getByRole('link', { name: 'Canais' }).click()
  await add(page, 'Boas-vindas', 'chegada.mp4')
  await userMenu(page).click()
  await page.getByRole('button', { name: 'Colégio Aurora', exact: true }).click()
  await arrive(page, sample, 'boas-vindas', 'chegada.mp4')
})

test('a video is renamed in its channel, and removed from that alone', async ({ page }) => {
  await open(page, 'professor', '/#/channels/aulas-do-rafael')
  const choose = async (title: string, action: string) => {
    await page.getByRole('button', { name: `Opções de ${title}` }).click()
    await page.getByText(action, { exact: true }).click()
  }
  await choose('Mapa do bairro', 'Editar')
  await page.getByLabel('Título').fill('Mapa da rua')
  await act(page, 'Salvar').click()
  await expect(card(page, 'Mapa da rua')).toBeVisible()
  await choose('Mapa da rua', 'Excluir')
  await act(dialog(page, 'Remover vídeo do canal'), 'Excluir').click()
  await expect(card(page, 'Mapa da rua')).toHaveCount(0)
  await expect(card(page, 'Frações com pizza')).toBeVisible()

  await page.getByRole('button', { name: 'Adicionar vídeos' }).click()
  await page.getByText('Selecionar do meu portfólio').click()
  await expect(dialog(page).getByRole('checkbox', { name: 'Mapa da rua' })).toBeVisible()
  await expect(dialog(page).getByRole('checkbox', { name: 'Frações com pizza' })).toHaveCount(0)
  await page.goto('/#/user/gallery')
  await expect(card(page, 'Mapa da rua')).toBeVisible()
})

test('a notified video opens once and waits; marked and shared, it is found again', async ({
  page,
  context,
}) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await open(page, 'professor', '/#/processes')
  await page.getByRole('button', { name: /Notificações/ }).click()
  await page.getByRole('link', { name: /Rodas de conversa com os pequenos/ }).click()
  await expect(player(page)).toBeVisible()
  await expect(page).toHaveURL(/sala-de-aula-viva$/)
  await expect.poll(() => rests(page)).toBe(true)
  await player(page).getByRole('button', { name: 'Adicionar aos favoritos' }).first().click()
  await expect(player(page).getByRole('button', { name: 'Remover dos favoritos' })).toHaveCount(2)
  await player(page).getByRole('button', { name: 'Compartilhar' }).first().click()
  await expect(page.getByText('Link do vídeo copiado com sucesso.')).toBeVisible()
  await page.goBack()
  await expect(player(page)).toBeHidden()
  await expect(card(page, 'Chamada cantada')).toBeVisible()
  await page.goBack()
  await expect(page).toHaveURL(/processes/)

  const other = await context.newPage()
  await other.goto(await page.evaluate(() => navigator.clipboard.readText()))
  await expect.poll(() => rests(other)).toBe(true)
  // Whoever goes on wants to see the next one.
  await other.getByRole('button', { name: 'Próximo vídeo: Chamada cantada' }).click()
  const next = other.getByRole('dialog', { name: 'Chamada cantada' }).locator('video')
  await expect.poll(() => next.evaluate((video: HTMLVideoElement) => video.currentTime)).toBeGreaterThan(0)
  await other.goBack()
  await expect(other.getByRole('dialog')).toHaveCount(0)
  await expect(card(other, 'Chamada cantada')).toBeVisible()
  // Another link into the channel on screen.
  await other.goto(`/#${linked}`)
  await expect(player(other)).toBeVisible()
  await other.goto('/#/user/favorites')
  await expect(card(other, 'Rodas de conversa com os pequenos')).toBeVisible()
})

/** A colleague renames a channel, and makes another one that takes over its name, its address and one of its videos. */
function replacePlanning({ world }: Sample) {
  const [former] = world.channels.where('slug', 'planejamento')
  const taken = { ...former, id: undefined, description: 'Do ano que vem.' }
  const places = world.channelVideos.where('channelId', former.id)
  world.channels.update(former, { slug: 'planejamento-2026', name: 'Planejamento 2026' })
  const namesake = world.channels.add(taken)
  world.channelVideos.add({ ...places[0], id: undefined, channelId: namesake.id })
  const state = (id: number) => ({
    ...world.channels.get(id),
    videos: world.channelVideos.where('channelId', id).length,
    comments: world.channelVideos
      .where('channelId', id)
      .flatMap((place) => world.channelComments.where('placeId', place.id).map(({ text }) => text)),
  })
  return { former: () => state(former.id), namesake: () => state(namesake.id) }
}

test('a page that stood open touches no channel that has taken over the name of its own', async ({
  page,
  sample,
}) => {
  const { media, world } = sample
  media.transcodingTime = 60_000
  await page.clock.install()
  await open(page, 'editora', '/#/channels')
  await add(page, 'Planejamento', 'semana.mp4')
  await expect.poll(() => world.videos.where('title', 'semana.mp4')).toHaveLength(1)
  const chooseIn = async (name: string, action: string) => {
    await act(page, `Opções de ${name}`).click()
    await page.getByText(action, { exact: true }).click()
  }
  await chooseIn('Planejamento', 'Excluir')
  const { former, namesake } = replacePlanning(sample)
  const before = [former(), namesake()]
  await act(dialog(page), 'Excluir').click()
  const sentence = page.getByText('Este canal não está mais disponível')
  await expect(sentence).toBeVisible()
  // The list keeps its place, and shows both by now.
  await expect(row(page, 'Planejamento 2026')).toBeVisible()
  await expect(row(page, 'Planejamento')).toContainText('Do ano que vem.')

  world.videos.update(world.videos.where('title', 'semana.mp4')[0], { availableAt: new Date() })
  await skipTimeUntil(page, page.getByText('mas não foi adicionado ao canal'))
  expect([former(), namesake()]).toEqual(before)
})

test('what was typed in a channel that has moved is found there, and an open editor writes nowhere else', async ({
  page,
  sample,
}) => {
  await open(page, 'editora', '/#/channels/planejamento')
  const { channels, channelVideos, videos } = sample.world
  const [{ videoId }] = channelVideos.where('channelId', channels.where('slug', 'planejamento')[0].id)
  const { title } = videos.get(videoId)
  const field = page.getByRole('textbox', { name: 'Comentário' })
  await act(page, `Assistir a ${title}`).click()
  await field.fill('Vou usar amanhã.')
  const { former, namesake } = replacePlanning(sample)
  const before = [former(), namesake()]
  await field.press('Enter')
  await expect(page.getByText('Este canal não está mais disponível')).toBeVisible()
  await expect(page).toHaveURL(/#\/channels$/)
  await expect(page.getByRole('dialog')).toHaveCount(0)
  expect([former(), namesake()]).toEqual(before)

  await page.getByRole('link', { name: 'Ver canal Planejamento 2026' }).click()
  await act(page, `Assistir a ${title}`).click()
  await expect(field).toHaveValue('Vou usar amanhã.')
  await field.press('Enter')
  await expect.poll(() => former().comments).toContain('Vou usar amanhã.')
  await act(page, 'Fechar').click()

  await act(page, 'Opções de Planejamento 2026').click()
  await act(page, 'Editar Canal').click()
  await dialog(page).getByLabel('Descrição').fill('Do ano passado.')
  channels.update(former(), { slug: 'arquivo' })
  channels.update(namesake(), { slug: 'planejamento-2026' })
  await act(dialog(page), 'Salvar').click()
  await expect(page.getByText('Este canal não está mais disponível')).toBeVisible()
  // Nobody is led away from what they have typed.
  await expect(dialog(page).getByLabel('Descrição')).toHaveValue('Do ano passado.')
  expect(namesake().description).toBe('Do ano que vem.')
})

test('a link waits for a better line, and leads to the list where the channel is gone', async ({
  page,
  sample,
}) => {
  const channel = /api.*\/channels\/sala-de-aula-viva$/
  await page.route(channel, (route) => route.abort())
  await open(page, 'professor', linked)
  await expect(page.getByText('Não foi possível carregar o canal.')).toBeVisible()
  await page.unroute(channel)
  await act(page, 'Tentar novamente').click()
  await expect(player(page)).toBeVisible()
  await page.goto('/#/channels/canal-antigo?videoId=4')
  await expect(page.getByRole('heading', { name: 'Canais' })).toBeVisible()
  await expect(page).toHaveURL(/#\/channels$/)

  // Whoever has gone on to another page stays there.
  let refuse = () => {}
  const until = new Promise<void>((done) => (refuse = done))
  sample.next({ path: /channels\/musica-e-movimento$/ }, { status: 404, until })
  const refusal = page.waitForResponse(/channels\/musica-e-movimento$/)
  await page.goto('/#/channels/musica-e-movimento')
  await page.getByRole('link', { name: 'Cursos' }).first().click()
  await expect(page).toHaveURL(/#\/courses/)
  refuse()
  await refusal
  await page.waitForTimeout(300)
  await expect(page).toHaveURL(/#\/courses/)
})

test('a transmission that is out of reach takes the place of the video before it, and the next one plays', async ({
  page,
}) => {
  await page.route(host, (route) => route.abort())
  await open(page, 'professor', '/#/channels/sala-de-aula-viva')
  await page.getByRole('button', { name: 'Assistir a Chamada cantada' }).click()
  await expect(dialog(page).getByRole('button', { name: 'Pausar' })).toBeVisible()
  await page.getByRole('button', { name: 'Próximo vídeo: Ao vivo: alfabetização em roda' }).click()
  await expect(dialog(page).getByRole('alert')).toContainText('Não foi possível reproduzir o vídeo.')
  const video = dialog(page).locator('video')
  expect(await video.evaluate(({ readyState }: HTMLVideoElement) => readyState)).toBe(0)

  await page.route(host, (route) => route.fulfill(script))
  await act(page, 'Tentar novamente').click()
  await expect(dialog(page).getByText('Vídeo aqz-KE-bpKQ')).toBeVisible()
  await page.getByRole('button', { name: 'Próximo vídeo: Cantinho da leitura' }).click()
  await expect.poll(() => video.evaluate((next: HTMLVideoElement) => next.currentTime)).toBeGreaterThan(0)
})

test('visitors try a transmission, and read when its host is out of reach', async ({ page }) => {
  await page.route(host, (route) => route.abort())
  await page.goto('/#/youtube-live')
  await page.getByLabel('URL do Youtube').fill('https://www.youtube.com/watch?v=00000000000')
  await expect(page.getByLabel('Vídeo')).toHaveCount(0)
  await page.getByLabel('Poster (URL de uma imagem)').fill('/favicon.ico')
  await expect(page.getByRole('alert')).toContainText('Não foi possível reproduzir o vídeo.')
  await page.route(host, (route) => route.fulfill(script))
  await act(page, 'Tentar novamente').click()
  await expect(page.getByText('Vídeo 00000000000')).toBeVisible()
})

kitTest('the panel about a video names who has shared it, and when', async ({ page }) => {
  await page.goto('/#/VideoInfo')
  const panel = page.getByRole('complementary')
  await expect(panel).toContainText('Rodas de conversa com os pequenos')
  await expect(panel).toContainText(/Bruna Camargo\s*Hoje, \d\d:\d\d/)
  await panel.getByRole('button', { name: 'Fechar' }).click()
  await expect(panel).toHaveCount(0)
})
