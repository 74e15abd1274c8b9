/*
 * Tests what shows foreign content: rich text with embedded frames, PDF documents and enlarged
 * pictures, at the desk and on a phone. `readText` is shared by both sizes and plants an answer
 * full of links and frames before the page is opened. Documents are judged by the points on their
 * canvases through `ink`, since a canvas offers no text to look for. Slow, endless or partial
 * downloads are staged with routes and a small server of the test's own. `appTest` runs against
 * the app, `test` against the pages of single components.
 */
import { readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { devices, type Page } from '@playwright/test'
import { installPhone, type Phone } from '../testing/phone'
import type { Sample } from '../sample/server'
import { expect, open, test as appTest, kitTest as test } from './test'

/** How many of the points of a page carry something. */
const ink = (page: Page, name: string) =>
  page
    .getByRole('img', { name })
    .first()
    .evaluate((canvas: HTMLCanvasElement) => {
      // Reading the points of a canvas without width would throw, and such a canvas carries
      // nothing anyway.
      if (!canvas.width) return 0
      const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height)
      // Each point has four values, of which the first, red, is looked at; below 200 it counts as
      // ink. An unpainted point is transparent black and would count as well, so 0 stands for a
      // canvas without size or one painted light throughout.
      return data.filter((value, index) => index % 4 === 0 && value < 200).length
    })

/** In a teacher's answer stand a video, and whatever else may come to somebody's mind. Its manager reads it. */
async function readText(page: Page, { links, world }: Sample, address: string) {
  const frames = {
    'https://www.youtube.com/embed/horta': { body: 'Tocando a horta' },
    'https://atividades.example/jogo': { status: 302, headers: { location: links.singleSignOn } },
    'https://atividades.example/entrada': { body: 'Sua sessão expirou. <input type="password" />' },
  }
  // The three addresses are answered here and not by the network: a video, a page that redirects
  // to the app's own sign-on, and a form that asks for a password.
  for (const [url, answer] of Object.entries(frames)) {
    await page.route(url, (route) => route.fulfill({ contentType: 'text/html; charset=utf-8', ...answer }))
  }
  // The text is put into the first answer of the last stage of process 10, and this has to be done
  // before the page is opened and reads it.
  const stage = world.growthStages.where('processId', 10).at(-1)!
  world.projectAnswers.update(world.projectAnswers.where('stageId', stage.id)[0], {
    text: `<p>A horta. <a href="${new URL('/logout', links.singleSignOn)}">Sair</a>
      <a href="https://atividades.example" style="border: 1500px solid transparent">Ver mais</a></p>
      ${Object.keys(frames).map((url) => `<iframe class="ql-video" src="${url}"></iframe>`)}`,
  })
  await open(page, 'gestora', address)
  // Taken as soon as the app is open, to be compared at the end with what the frames and links
  // have left of the session.
  const cookies = await page.context().cookies()

  const frame = (index: number) => page.frameLocator('iframe').nth(index)
  await expect(frame(0).getByText('Tocando a horta')).toBeVisible()
  // Where the redirect would have shown the app inside the text, there is only a link that opens a
  // new window.
  await expect(frame(1).getByRole('link', { name: 'Abrir em uma nova janela' })).toBeVisible()
  await expect(frame(2).getByText('Sua sessão expirou')).toBeVisible()
  // Both frames from atividades.example are labelled with their origin, so a password form can't
  // be taken for the app's. The video gets no such label.
  await expect(page.getByText(/^Conteúdo de/)).toHaveText(Array(2).fill('Conteúdo de atividades.example'))
  // The link that would have ended the session has lost its address; its text stays.
  await expect(page.getByText('Sair', { exact: true })).not.toHaveAttribute('href')
  // The invisible link stays within the text: a click above it meets what stands there.
  await page.getByRole('heading', { name: 'O que a turma aprendeu' }).click({ timeout: 5000 })
  const token = cookies.find(({ name }) => name.startsWith('morvish_token'))
  // The token still has its old value, so neither the sign-on in the frame nor the logout address
  // has touched the session.
  expect(await page.context().cookies()).toContainEqual(expect.objectContaining({ value: token!.value }))
}

appTest('a text plays its video, and can neither pose as the app nor reach it', ({ page, sample }) =>
  readText(page, sample, '/#/cycle/10'),
)

test('a document is drawn page by page as it is read, and one that is none says so', async ({ page }) => {
  await page.goto('/#/PdfViewer')
  await expect.poll(() => ink(page, 'Página 1')).toBeGreaterThan(1000)
  // Page 3 has its place in the document but no drawing until it is scrolled to. In return page 1
  // is emptied below, so a long document doesn't keep all its drawings in memory.
  expect(await ink(page, 'Página 3')).toBe(0)
  await page.getByRole('img', { name: 'Página 3' }).scrollIntoViewIfNeeded()
  await expect.poll(() => ink(page, 'Página 3')).toBeGreaterThan(1000)
  await expect.poll(() => ink(page, 'Página 1')).toBe(0)
  await expect(page.getByRole('alert')).toContainText('Não foi possível abrir o documento.')
  // Without the phone's settings there are no zoom buttons; the phone test further down taps them.
  await expect(page.getByRole('button', { name: 'Aumentar' })).toHaveCount(0)
})

test('whoever leaves a document before it is there causes no fault, and the next one opens', async ({
  page,
}) => {
  const faults: string[] = []
  page.on('console', (message) => {
    // That is about how this test looks at the pages.
    if (!message.text().startsWith('Canvas2D')) faults.push(message.text())
  })
  page.on('pageerror', (error) => faults.push(error.message))
  // The handler does nothing, so this request stays open for as long as the page lives, and its
  // document is always left while loading.
  await page.route('**/horizonte-logo.svg', () => {})
  await page.route('**/lesson-plan.pdf', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 50))
    await route.continue()
  })
  await page.goto('/#/PdfViewer')
  await expect.poll(() => ink(page, 'Página 1')).toBeGreaterThan(1000)
  await page.evaluate(async () => {
    // Twenty rounds, staying 0, 10, 20 up to 190 ms. With the plan held back by 50 ms, the page is
    // left before the answer, around it and while the document is being opened or drawn.
    for (let moment = 0; moment < 200; moment += 10) {
      location.hash = '#/Button'
      await new Promise((resolve) => setTimeout(resolve, 20))
      location.hash = '#/PdfViewer'
      await new Promise((resolve) => setTimeout(resolve, moment))
    }
  })
  // The last round ends on the viewer, so the document has to appear there despite all the loads
  // that were broken off.
  await expect.poll(() => ink(page, 'Página 1')).toBeGreaterThan(1000)
  expect(faults).toEqual([])
})

test('where the storage hands out parts, the first page is there before the whole document', async ({
  page,
}) => {
  const plan = readFileSync('sample/pictures/activities/lesson-plan.pdf')
  // The last lines say where everything stands.
  const end = plan.subarray(plan.lastIndexOf('\nstartxref'))
  // A megabyte of '%', which a PDF reads as a comment, makes the file large. The positions given
  // at its end count from the start of the file, so they still hold when the end is repeated after
  // the filling.
  const file = Buffer.concat([plan, Buffer.alloc(2 ** 20, '%'), end])
  const storage = createServer(({ headers }, response) => {
    // 'bytes=0-65535' gives 0 and 65535. Without the header both stay undefined, and `subarray`
    // then returns the whole file.
    const [first, last] =
      /\d+-\d+/
        .exec(headers.range ?? '')?.[0]
        .split('-')
        .map(Number) ?? []
    // The last byte of a range is included, while `subarray` stops before its end, hence one more:
    // 0-65535 becomes 0 to 65536.
    const part = file.subarray(first, last && last + 1)
    // A request without a range is promised the full length but gets 1000 bytes, so a viewer that
    // waited for the whole document would never show a page.
    response.writeHead(headers.range ? 206 : 200, { 'Accept-Ranges': 'bytes', 'Content-Length': part.length })
    if (headers.range) response.end(part)
    // The rest never comes.
    else response.write(part.subarray(0, 1000))
  }).listen()
  const url = `http://127.0.0.1:${(storage.address() as AddressInfo).port}`
  await page.route('**/lesson-plan.pdf', (route) => route.continue({ url }))
  await page.goto('/#/PdfViewer')
  await expect.poll(() => ink(page, 'Página 1')).toBeGreaterThan(1000)
  // The unfinished answer keeps its connection open, and `close` alone would wait for it.
  storage.closeAllConnections()
  storage.close()
})

test('a picture opens over the page, zooms and closes, and a broken one says so', async ({ page }) => {
  await page.goto('/#/PhotoZoomViewer')
  await page.getByRole('button', { name: 'Imagem 2' }).click()
  const picture = page.getByRole('dialog', { name: 'Imagem' }).locator('img:visible')
  await expect(picture).toHaveAttribute('src', /garden-poster/)
  const width = async () => Math.round((await picture.boundingBox())!.width)
  // This comes to 623: a picture of 900 by 1300, shown whole at a height of 900. Enlarged it is to
  // exceed 1200, roughly twice that.
  await expect.poll(width).toBe(Math.round((900 * 900) / 1300))
  await page.getByRole('button', { name: 'Ampliar' }).click()
  await expect.poll(width).toBeGreaterThan(1200)
  await page.getByRole('button', { name: 'Diminuir' }).click()
  await expect.poll(width).toBe(Math.round((900 * 900) / 1300))
  await page.keyboard.press('Escape')
  await expect(picture).toHaveCount(0)

  await page.getByRole('button', { name: 'Abrir' }).click()
  await expect(page.getByText('Não foi possível abrir a imagem.')).toBeVisible()
})

test.describe('on a phone', () => {
  const { userAgent } = devices['Pixel 7']
  test.use({ userAgent, viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, hasTouch: true })

  appTest('a text can do no more than at the desk', ({ page, sample }) =>
    readText(page, sample, '/#/mobile/cycle/10/finalProjects'),
  )

  test('a document fits the screen sharply, zooms, and fits again once the phone is turned', async ({
    page,
  }) => {
    await page.goto('/#/PdfViewer')
    const sheet = page.getByRole('img', { name: 'Página 1' }).first()
    const widths = () => sheet.evaluate((canvas: HTMLCanvasElement) => [canvas.clientWidth, canvas.width])
    // The width on the screen and the width of the drawing. With two device points per pixel, 351
    // × 2 = 702 makes it sharp.
    const fitted = [351, 702]
    await expect.poll(widths).toEqual(fitted)
    await page.getByRole('button', { name: 'Diminuir' }).tap()
    // A fitted page is the smallest size there is, so 'Diminuir' changes nothing.
    expect(await widths()).toEqual(fitted)
    await page.getByRole('button', { name: 'Aumentar' }).tap()
    // A quarter of the document's 595 points more, from the same drawing.
    await expect.poll(widths).toEqual([426, 702])
    await page.setViewportSize({ width: 590, height: 390 })
    // The new width brings a new drawing, again at twice the size (547 × 2 = 1094), and the zoom
    // from before is gone.
    await expect.poll(widths).toEqual([547, 1094])
  })
  test('the screen may be turned while a picture is open', async ({ page }) => {
    await page.addInitScript(installPhone)
    await page.goto('/#/PhotoZoomViewer')
    await page.evaluate(() => (window.phoneShell as Phone).happen('ready'))
    // Lists the arguments of the calls to 'allowRotation' in the order in which the shell was
    // asked.
    const turning = () =>
      page.evaluate(() =>
        (window.phoneShell as Phone).asked.filter(([name]) => name === 'allowRotation').map(([, may]) => may),
      )
    await page.getByRole('button', { name: 'Imagem 1' }).tap()
    await expect.poll(turning).toEqual([true])
    // Whoever leaves the page leaves the picture, even one that is still opening.
    await page.evaluate(() => void (location.hash = '/Button'))
    await expect(page.getByRole('dialog', { name: 'Imagem' })).toHaveCount(0)
    // Leaving took the permission back, and exactly once, though the picture was never closed by
    // hand.
    expect(await turning()).toEqual([true, false])
  })
})
