/*
 * Checks the portfolio on the phone: sending lessons, pausing, resuming and cancelling them, and
 * playing them. `sendSlowly` holds uploads open, so that the tests can act on a card while its
 * file is under way; `sample.media` is the server that takes the files, apart from `sample` for
 * the rest. Resumed uploads meet no such delay and finish quickly.
 */
import type { Page } from '@playwright/test'
import type { Sample } from '../sample/server'
import { areas, expect, open, test } from './test'

async function openPortfolio(page: Page, login: string) {
  await open(page, login, '/#/mobile/portfolio')
}

const card = (page: Page, title: string) => page.getByRole('article').filter({ hasText: title })

/**
 * Zeros under a video's name and type. The same name gives the same bytes again, so a test can
 * choose a file a second time after a reload.
 */
const files = (...names: string[]) =>
  names.map((name) => ({ name, mimeType: 'video/mp4', buffer: Buffer.alloc(100_000) }))

/** They are under way, and get no answer. */
async function sendSlowly(page: Page, sample: Sample, ...names: string[]) {
  const put = { method: 'PUT', path: /^\/storage/ }
  // An answer is delayed for one request, so each file needs its own. A minute is far longer than
  // the steps that follow take.
  names.forEach(() => sample.media.next(put, { delay: 60_000 }))
  // The event has to be awaited before the click, or it could pass unnoticed.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Adicionar mídia' }).click()
  await (await chooser).setFiles(files(...names))
  // Returns once the server has received a PUT for every file. Earlier PUTs count too, so a second
  // call in the same test would overshoot.
  await expect
    .poll(() => sample.media.requests.filter(({ method }) => method === 'PUT').length)
    .toBe(names.length)
}

test('a lesson is paused and goes on, and the user is asked before another one is cancelled', async ({
  page,
  sample,
}) => {
  // Without time for transcoding, a lesson can be watched as soon as its upload is through.
  sample.media.transcodingTime = 0
  await openPortfolio(page, 'aline.cardoso')
  const portfolio = areas(page).filter({ hasText: 'Portfólio' })
  const dot = portfolio.getByLabel('Vídeos em envio')
  await expect(card(page, 'Horta da turma')).toBeVisible()
  await expect(dot).toBeHidden()
  await sendSlowly(page, sample, 'sementes.mp4', 'engano.mp4')
  const [seeds, mistake] = [card(page, 'sementes.mp4'), card(page, 'engano.mp4')]

  await seeds.getByRole('button', { name: 'Pausar' }).click()
  await expect(seeds).toContainText('Envio pausado')
  await expect(dot).toBeVisible()

  const cancel = mistake.getByRole('button', { name: 'Cancelar' })
  await cancel.click()
  const question = page.getByRole('dialog', { name: 'Deseja mesmo cancelar o envio do seu vídeo?' })
  await question.getByRole('button', { name: 'Voltar' }).click()
  await expect(question).toBeHidden()
  await expect(mistake).toBeVisible()
  await cancel.click()
  await question.getByRole('button', { name: 'Cancelar envio' }).click()
  await expect(mistake).toHaveCount(0)

  // The paused lesson is the last one left, and still counts as being sent.
  await expect(dot).toBeVisible()
  // The delayed answers are used up by the first two requests, so this one gets through.
  await seeds.getByRole('button', { name: 'Retomar' }).click()
  await expect(seeds.getByRole('button', { name: 'Assistir' })).toBeVisible()
  await expect(dot).toBeHidden()
  // 'engano.mp4' leaves no card behind; 'sementes.mp4' joins the four that were there.
  await expect(page.getByRole('article')).toHaveCount(5)
})

test('after a reload an interrupted lesson asks for its file, and goes on', async ({ page, sample }) => {
  sample.media.transcodingTime = 0
  await openPortfolio(page, 'mentora')
  await sendSlowly(page, sample, 'sementes.mp4')
  const seeds = card(page, 'sementes.mp4')
  await expect(seeds.getByRole('button', { name: 'Pausar' })).toBeVisible()
  // A page loses its hold on a chosen file when it reloads, so the user has to choose it again
  // before sending can go on.
  await page.reload()
  await expect(seeds).toContainText('Envio interrompido')
  const chooser = page.waitForEvent('filechooser')
  await seeds.getByRole('button', { name: 'Retomar' }).click()
  await (await chooser).setFiles(files('sementes.mp4'))
  await expect(seeds.getByRole('button', { name: 'Assistir' })).toBeVisible()
  // The upload goes on in its old card instead of starting a second one.
  await expect(page.getByRole('article')).toHaveCount(1)
})

test('a lesson plays over the whole screen, and Back returns to the portfolio', async ({ page }) => {
  await openPortfolio(page, 'aline.cardoso')
  await page.getByRole('button', { name: 'Assistir a Horta da turma' }).click()
  const player = page.getByRole('dialog', { name: 'Horta da turma' })
  await expect(player).toContainText('Do plantio à primeira colheita de alface.')
  await expect(player).toContainText(/Vídeo publicado dia \d\d\/\d\d\/\d{4} às \d\d:\d\d/)
  // A time beyond 0 shows that the video really plays and isn't just displayed.
  const time = () => player.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime)
  await expect.poll(time).toBeGreaterThan(0)
  // Back closes the player alone; the address must still be that of the portfolio.
  await page.goBack()
  await expect(player).toBeHidden()
  await expect(page).toHaveURL(/portfolio/)

  await page.getByText('Medidas com barbante').click()
  await page
    .getByRole('dialog', { name: 'Medidas com barbante' })
    .getByRole('button', { name: 'Fechar' })
    .click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('only a portfolio without videos is called empty, not one that failed to load', async ({
  page,
  sample,
}) => {
  // Has to be set before the page opens, as the first loading is the one to fail.
  sample.next({ path: /\/videos$/ }, { status: 500 })
  await openPortfolio(page, 'mentora')
  await expect(page.getByRole('alert')).toContainText('Algo deu errado')
  const empty = page.getByText('Você ainda não possui vídeos no portfólio')
  // `toBeHidden` would also hold while the page is loading, so the alert is awaited first.
  await expect(empty).toBeHidden()
  await page.getByRole('button', { name: 'Tentar novamente' }).click()
  await expect(empty).toBeVisible()
})
