/*
 * Tests how videos are sent in parts when something gets in the way: a failing line, a reload, a
 * second tab, a change of institution or user, and many files at once. Files on the disk go
 * through the real file chooser, while answers queued in `sample.media` hold chosen parts back.
 * The outcome is read on two sides, in the panel and in the sample's record of requests and
 * videos. A delay has to be queued before the file is chosen, or the part would go through at
 * once.
 */
import type { Locator, Page } from '@playwright/test'
import { writeFileSync } from 'node:fs'
import type { Sample } from '../sample/server'
import { draw } from './pictures'
import { expect, open, signIn, skipTimeUntil, test, userMenu } from './test'

const MB = 1024 * 1024
const GALLERY = '/#/user/gallery'

/** A file on the disk, as large as it has to be for several parts. */
function film(name: string, size = 1000): string {
  const path = test.info().outputPath(name)
  // The name is repeated until the size is reached, so files with different names differ in
  // content too, and the same call gives the same bytes. The path belongs to the running test,
  // which keeps parallel tests apart.
  writeFileSync(path, Buffer.alloc(size, name))
  return path
}

async function choose(page: Page, button: Locator, files: string | string[]) {
  // Listening starts before the click, because the chooser may open before the click has returned.
  const chooser = page.waitForEvent('filechooser')
  await button.click()
  await (await chooser).setFiles(files)
}

const addVideo = (page: Page) => page.getByRole('button', { name: /^(Adicionar|Enviar) vídeo$/ })
const panel = (page: Page) => page.getByRole('dialog', { name: 'Envio de vídeos' })
const rows = (page: Page) => panel(page).getByRole('listitem')
const card = (page: Page, title: string) => page.getByRole('main').getByText(title)
const openPanel = (page: Page) => page.getByRole('button', { name: 'Envio de vídeos' }).click()

/** What the storage got of each part: it may have been asked for one more often than it got it. */
const parts = ({ media }: Sample) =>
  media.requests.flatMap(({ path, isDone }) => {
    // Requests without a part number give `undefined` here and are dropped by the empty list
    // below; a path with 'partNumber=3' gives the number 3.
    const [, number] = /partNumber=(\d+)/.exec(path) ?? []
    return number ? [{ number: Number(number), isDone }] : []
  })
/**
 * The parts that were received completely, with repetitions kept: a part that arrived twice would
 * show up as [1, 2, 2]. The sort compares as text, which is enough for the one-digit numbers of
 * these tests.
 */
const arrived = (sample: Sample) =>
  parts(sample)
    .flatMap(({ number, isDone }) => (isDone ? number : []))
    .sort()
/**
 * Only videos that came through an upload carry an `uploadId`, which separates them from those the
 * sample starts with.
 */
const sentVideos = ({ world }: Sample) => world.videos.all.filter(({ uploadId }) => uploadId)

async function leave(page: Page) {
  await userMenu(page).click()
  await page.getByText('Sair').click()
  await page.getByRole('button', { name: 'Entrar com outra conta' }).click()
}

test('a lesson arrives once, though the line fails at every step for longer than a refusal is borne', async ({
  page,
  sample,
}) => {
  sample.media.transcodingTime = 0
  const tries: Record<string, number> = {}
  // Three steps are disturbed: the PUT of the third part, the POST that creates the video, and a
  // GET of videos. Each method has its own count; its first five requests are aborted and the
  // sixth goes through.
  await page.route(/partNumber=3|\/videos(\/\d+)?$/, (route) => {
    const step = route.request().method()
    tries[step] = (tries[step] ?? 0) + 1
    return tries[step] > 5 ? route.continue() : route.abort()
  })
  // With the page's clock in hand, the waits between the tries can be skipped instead of sat
  // through.
  await page.clock.install()
  await open(page, 'professor', GALLERY)
  await choose(page, addVideo(page), film('aula.mp4', 11 * MB))
  await skipTimeUntil(page, page.getByRole('alert').getByText('Seu upload foi concluído com sucesso.'))
  await expect(card(page, 'aula.mp4')).toBeVisible()
  // Exactly six each: five failures and one success, with no needless request after that. Parts 1
  // and 2 don't match the pattern and aren't counted.
  expect(tries).toEqual({ PUT: 6, POST: 6, GET: 6 })
  expect(arrived(sample)).toEqual([1, 2, 3])
  expect(sentVideos(sample)).toHaveLength(1)
})

test('a tab that is loaded anew leaves an interrupted upload, with which any tab goes on, but only one', async ({
  page,
  context,
  sample,
}) => {
  const { media } = sample
  media.transcodingTime = 0
  const file = film('aula.mp4', 11 * MB)
  await open(page, 'professor', GALLERY)
  // The third part hangs, so the upload stops at a known point, with two parts received and one
  // asked for.
  media.next({ path: /partNumber=3/ }, { delay: 60_000 })
  await choose(page, addVideo(page), file)
  await expect.poll(() => arrived(sample)).toEqual([1, 2])

  const other = await context.newPage()
  await other.goto(GALLERY)
  await expect(card(other, 'Frações com pizza')).toBeVisible()
  await openPanel(other)
  // While the first tab is still sending, the upload belongs to it, and another tab doesn't offer
  // it.
  await expect(panel(other)).toContainText('Nenhum vídeo em upload')
  await expect(rows(other)).toHaveCount(0)
  await page.reload()
  await expect(rows(page)).toContainText(['Envio interrompido'])
  // The reload has sent nothing by itself: these are still the two finished parts and the one that
  // hung.
  expect(parts(sample)).toHaveLength(3)

  await other.reload()
  await expect(rows(other)).toContainText(['Envio interrompido'])
  const resume = (tab: Page) => tab.getByRole('button', { name: 'Retomar o envio de aula.mp4' })
  await choose(other, resume(other), file)
  await expect(card(other, 'aula.mp4')).toBeVisible()
  // The other tab has finished the lesson by now, but this row still offers to resume. Trying it
  // makes the row vanish.
  await choose(page, resume(page), file)
  await expect(rows(page)).toHaveCount(0)
  // Each part arrived once, so the second tab sent just the missing third one, and the late try in
  // the first tab sent none.
  expect(arrived(sample)).toEqual([1, 2, 3])
  expect(sentVideos(sample)).toHaveLength(1)
})

test('an upload stays in its institution, and with its user', async ({ page, sample }) => {
  const { media } = sample
  media.transcodingTime = 0
  const switchTo = async (name: string) => {
    await userMenu(page).click()
    await page.getByRole('button', { name, exact: true }).click()
  }
  await open(page, 'rede', GALLERY)
  // Three seconds leave time to change the institution while the part is still under way.
  media.next({ path: /partNumber/ }, { delay: 3000 })
  await choose(page, addVideo(page), film('aula.mp4'))
  await expect.poll(() => parts(sample)).toHaveLength(1)
  await switchTo('Colégio Aurora')
  await expect(page.getByText('Seu upload para Escola Horizonte foi concluído com sucesso.')).toBeVisible()
  // The row's text is the title directly followed by the institution's name, which is shown now
  // that the user is in another one.
  await expect(rows(page)).toHaveText(['aula.mp4Escola Horizonte'])
  // Without its leading slash the address is a mere fragment, so the page changes its route
  // without being loaded anew.
  await page.evaluate((address) => location.assign(address.slice(1)), GALLERY)
  await expect(page.getByText('Todos os seus vídeos em um único lugar')).toBeVisible()
  await switchTo('Escola Horizonte')
  await page.goto(GALLERY)
  await expect(card(page, 'aula.mp4')).toBeVisible()

  media.next({ path: /partNumber/ }, { delay: 60_000 })
  await choose(page, addVideo(page), film('outra.mp4'))
  // The first video's part is counted too, so two means that the part of 'outra.mp4' has been
  // asked for.
  await expect.poll(() => parts(sample)).toHaveLength(2)
  await leave(page)
  await signIn(page, 'professor')
  await page.goto(GALLERY)
  await expect(card(page, 'Frações com pizza')).toBeVisible()
  await openPanel(page)
  await expect(panel(page)).toContainText('Nenhum vídeo em upload')
  await expect(rows(page)).toHaveCount(0)
  await panel(page).getByRole('button', { name: 'Fechar o painel' }).click()
  await leave(page)
  await signIn(page, 'rede')
  await page.getByRole('button', { name: 'Escola Horizonte' }).click()
  // The upload was cut off when its user left. It comes back for the same user in the same
  // institution, after 'professor' saw nothing of it in this browser.
  await expect(rows(page)).toContainText(['outra.mp4Envio interrompido'])
  expect(sentVideos(sample)).toHaveLength(1)
})

test('the browser asks before it closes a page that still sends, and never for somebody who has left', async ({
  page,
  context,
  sample,
}) => {
  const warnings: string[] = []
  page.on('dialog', async (warning) => {
    warnings.push(warning.type())
    // To dismiss a 'beforeunload' dialog means to stay, so the page and its upload live on after
    // the first warning.
    await warning.dismiss()
  })
  // The reload is put off by a timer so that `evaluate` returns first; otherwise it would wait on
  // a page that is held up by the dialog.
  const reload = () => page.evaluate(() => void setTimeout(() => location.reload()))
  await open(page, 'professor', GALLERY)
  sample.media.next({ path: /partNumber/ }, { delay: 60_000 })
  await choose(page, addVideo(page), film('aula.mp4'))
  await expect.poll(() => parts(sample)).toHaveLength(1)
  await reload()
  await expect.poll(() => warnings).toEqual(['beforeunload'])
  // Moving within the app unloads nothing and brings no warning; the count at the end covers this
  // step as well.
  await page.getByRole('link', { name: 'Cursos' }).first().click()
  await expect(page).toHaveURL(/courses/)

  const other = await context.newPage()
  await other.goto(GALLERY)
  // Leaving in one tab signs out the other, which was still sending. It goes to the login without
  // a second warning.
  await leave(other)
  await expect(page).toHaveURL(/#\/login/)
  await expect(page.getByRole('button', { name: /^(Entrar|Continuar)$/ })).toBeVisible()
  expect(warnings).toHaveLength(1)
})

test('of fifty files two are sent at a time, and none comes back once all are cancelled', async ({
  page,
  sample,
}) => {
  // Whatever is sent first takes its time.
  const hold = () => sample.media.next({ path: /partNumber/ }, { delay: 60_000 })
  // One held answer for each of the two places: as long as both hang, a third part could only mean
  // that more than two files are sent at a time.
  hold()
  hold()
  await open(page, 'professor', GALLERY)
  const names = Array.from({ length: 49 }, (_, index) => `aula ${index}.mp4`)
  await choose(
    page,
    addVideo(page),
    [...names, 'notas.txt'].map((name) => film(name)),
  )
  // The fiftieth file is refused for its ending alone, and the 49 videos chosen along with it are
  // still taken.
  await expect(page.getByRole('alert')).toHaveText('O formato .txt não é suportado.')
  await expect(rows(page)).toContainText(names)
  await expect.poll(() => parts(sample)).toHaveLength(2)

  // A new profile picture gets through while both videos hang, so it doesn't have to queue behind
  // them, and it sets no further video going.
  await page.getByRole('button', { name: 'Trocar a foto do perfil' }).click()
  await page.locator('#imageInput').setInputFiles(await draw(page, 400, 400))
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(userMenu(page).getByRole('img')).toHaveAttribute('src', /\/files\//)
  expect(parts(sample)).toHaveLength(2)

  await panel(page).getByRole('button', { name: 'Opções do envio' }).click()
  await page.getByText('Cancelar uploads').click()
  await expect(rows(page)).toHaveCount(0)
  await page.reload()
  await expect(card(page, 'Frações com pizza')).toBeVisible()
  await openPanel(page)
  await expect(panel(page)).toContainText('Nenhum vídeo em upload')
  // Cancelling freed both places, yet none of the 47 waiting files moved up, neither then nor
  // after the reload.
  expect(parts(sample)).toHaveLength(2)
  expect(sentVideos(sample)).toHaveLength(0)
})
