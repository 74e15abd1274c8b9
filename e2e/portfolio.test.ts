/*
 * Checks the gallery and the favourites on the desktop: sending real clips, editing and deleting
 * videos, and what is shown when the server refuses. `card` finds a video by its heading and
 * `choose` opens its menu, after which the steps go on in `dialog`. Refusals come either from
 * `sample.next` or from data in `sample.world` that gives the server a reason.
 */
import type { Page } from '@playwright/test'
import { join } from 'node:path'
import { expect, open, skipTimeUntil, test } from './test'

/**
 * Real clips, since the test plays them and looks at the playback time.
 */
const clip = (name: string) => join(import.meta.dirname, '../sample/media/clips', name)
/**
 * Compares the whole heading, so neither a longer title nor a description that mentions it finds
 * the wrong card.
 */
const card = (page: Page, title: string) =>
  page.getByRole('article').filter({ has: page.getByRole('heading', { name: title, exact: true }) })
/** Other than the upload panel. */
const dialog = (page: Page) => page.locator('.q-dialog')

async function choose(page: Page, title: string, action: 'Editar' | 'Excluir') {
  await page.getByRole('button', { name: `Opções de ${title}` }).click()
  await page.getByText(action, { exact: true }).click()
}

test('two videos are sent, named in the panel and in the card, and watched', async ({ page }) => {
  // Must come before the page opens, so that its timers run on the clock that is moved forward
  // below.
  await page.clock.install()
  await open(page, 'gestora', '/#/user/gallery')
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Enviar vídeo' }).click()
  await (await chooser).setFiles([clip('lesson-360p.mp4'), clip('short.mp4')])

  // The name changes with the progress, so this click waits until the upload is complete.
  await page.getByRole('button', { name: /^lesson-360p.mp4 Upload concluído/ }).click()
  await page.getByLabel('Título').fill('Sombras no pátio')
  await page.getByLabel('Descrição').fill('A turma mede a própria sombra.')
  await page.getByRole('button', { name: 'Salvar' }).click()
  // The card appears some time after the upload. That time is skipped instead of waited for.
  await skipTimeUntil(page, card(page, 'Sombras no pátio'))
  await expect(card(page, 'Sombras no pátio')).toContainText('A turma mede a própria sombra.')

  // A video without a title goes by its file name.
  await choose(page, 'short.mp4', 'Editar')
  await dialog(page).getByLabel('Título').fill('Aviãozinhos')
  await dialog(page).getByRole('button', { name: 'Salvar' }).click()
  await expect(card(page, 'Aviãozinhos')).toBeVisible()
  // The entry in the upload panel takes on the new title too. `exact` leaves out the card's
  // buttons, whose names merely contain it.
  await expect(page.getByRole('button', { name: 'Aviãozinhos', exact: true })).toBeVisible()

  await page.getByRole('button', { name: 'Assistir a Sombras no pátio' }).click()
  const second = () =>
    dialog(page)
      .locator('video')
      .evaluate((video: HTMLVideoElement) => video.currentTime)
  await expect.poll(second).toBeGreaterThan(0)
  // A click lands in the middle of the slider and so jumps to about half of the clip. For half to
  // lie beyond 20 seconds, the clip must be longer than 40.
  await dialog(page).getByLabel('Posição no vídeo').click()
  await expect.poll(second).toBeGreaterThan(20)
  await page.keyboard.press('Escape')
  await expect(dialog(page)).toHaveCount(0)

  await page.reload()
  for (const title of ['Aviãozinhos', 'Sombras no pátio']) await expect(card(page, title)).toBeVisible()
  await expect(page.getByRole('article')).toHaveCount(2)
})

test('favourites that failed to load can be asked for again, and live ones say when they are', async ({
  page,
  sample,
}) => {
  await open(page, 'rede')
  await page.getByText('Escola Horizonte').click()
  // The institution has to be chosen before the address changes to the favourites.
  await expect(page).toHaveURL(/processes/)
  sample.next({ path: /favorites/ }, { status: 500 })
  await page.goto('/#/user/favorites')
  await expect(page.getByRole('alert')).toContainText('Algo deu errado ao carregar a lista de vídeos.')
  await page.getByRole('button', { name: 'Tentar novamente' }).click()

  const ahead = card(page, 'Ao vivo: alfabetização em roda').getByText('Ao vivo em 5')
  // The label is read once and then has to differ, which shows that the countdown runs without a
  // reload.
  const label = await ahead.textContent()
  await expect(ahead).not.toHaveText(label!)
  await expect(card(page, 'Ao vivo: a horta na escola')).toContainText('Transmitido há 7 dias')
  // Favourites can be watched, but offer no menu for editing or deleting.
  await expect(page.getByRole('button', { name: /^Opções de/ })).toHaveCount(0)
})

test('what the server refuses is told, and neither what was typed nor the focus is lost', async ({
  page,
  sample,
}) => {
  await open(page, 'professor', '/#/user/gallery')
  sample.next({ method: 'PUT', path: /videos/ }, { status: 500 })
  await choose(page, 'Feira de ciências', 'Editar')
  await dialog(page).getByLabel('Descrição').fill('Vulcões e pontes de macarrão.')
  await dialog(page).getByRole('button', { name: 'Salvar' }).click()
  await expect(page.getByText('Não foi possível salvar as informações do vídeo.')).toBeVisible()
  // Nothing is typed in between: the description must have survived the refusal.
  await dialog(page).getByRole('button', { name: 'Salvar' }).click()
  await expect(card(page, 'Feira de ciências')).toContainText('Vulcões e pontes de macarrão.')

  await choose(page, 'Ditado de rimas', 'Excluir')
  await dialog(page).getByRole('button', { name: 'Excluir' }).click()
  // The button that opened the dialog has vanished with its card, so the focus moves to another
  // video's.
  await expect(page.getByRole('button', { name: 'Opções de Sarau do 5º ano' })).toBeFocused()

  const { courseCards, videos } = sample.world
  const [lesson] = courseCards.where('cardType', 'video')
  // Puts the video into a course, so that the server itself has a reason to refuse its deletion.
  courseCards.update(lesson, { videoId: videos.where('title', 'Leitura em roda')[0].id })
  // Title, expected message and, where the server wouldn't refuse on its own, an error code to
  // answer with. 'locked' leads to the general message.
  const refusals = [
    ['Sarau do 5º ano', 'O vídeo não pode ser excluído porque está sendo usado em algum ciclo.'],
    ['Leitura em roda', 'O vídeo não pode ser excluído porque está sendo usado em um curso.'],
    ['Jogo da tabuada', 'Houve algum problema ao excluir o vídeo.', 'locked'],
  ]
  for (const [title, text, code] of refusals) {
    if (code) sample.next({ method: 'DELETE', path: /videos/ }, { status: 422, body: { errors: [{ code }] } })
    await choose(page, title, 'Excluir')
    await dialog(page).getByRole('button', { name: 'Excluir' }).click()
    await expect(page.getByText(text)).toBeVisible()
    // The dialog closes after a refusal as well, and must be gone before the next round opens its
    // own.
    await expect(dialog(page)).toHaveCount(0)
  }
  // The three refused videos are all still there; one of eight was deleted.
  await expect(page.getByRole('article')).toHaveCount(7)
})
