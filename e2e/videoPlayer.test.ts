/*
 * Tests the video player in a real browser: keyboard, change of resolution, full screen,
 * statistics, comments, failures, live transmissions and the behaviour on a phone. Most tests
 * start the first lesson of the player's page and then compare what `stateOf` reads from the video
 * element with what the controls show. Since playback takes real time, positions are polled or
 * checked against a range. Routes and queued answers bring about the failures, and they are in
 * place before the step that is meant to meet them.
 */
import type { Locator, Page } from '@playwright/test'
import { devices } from '@playwright/test'
import { installPhone, type Phone } from '../testing/phone'
import { expect, kitTest as test } from './test'
import { host, script } from './transmissions'

/** The lesson with three resolutions, comments and statistics. */
const firstCase = (page: Page) => page.getByRole('region', { name: 'Aula em três resoluções' })

/**
 * Reads the element itself and not the controls. The last two parts of the address tell lesson and
 * resolution apart, as in 'microphone/lesson-480p.mp4', and the time is cut to whole seconds, so
 * 30.9 counts as 30.
 */
const stateOf = (place: Locator) =>
  place.locator('video').evaluate(({ currentSrc, currentTime, paused }: HTMLVideoElement) => ({
    file: currentSrc.split('/').slice(-2).join('/'),
    second: Math.floor(currentTime),
    paused,
  }))

/**
 * Presses Tab until the control has the focus, with 50 ms to look after each press and no pause
 * between tries. It only goes forward, so a control that can't be reached by Tab ends in the
 * test's timeout.
 */
async function tabTo(page: Page, control: Locator) {
  await expect(async () => {
    await page.keyboard.press('Tab')
    await expect(control).toBeFocused({ timeout: 50 })
  }).toPass({ intervals: [0] })
}

test('a lesson plays by keyboard alone, in another resolution from the same second on, and in full screen', async ({
  page,
}) => {
  await page.goto('/#/VideoPlayer')
  const lesson = firstCase(page)
  await tabTo(page, lesson.getByRole('button', { name: 'Reproduzir o vídeo' }))
  await page.keyboard.press('Enter')
  await expect(lesson.getByRole('button', { name: 'Pausar' })).toBeFocused()
  await expect.poll(async () => (await stateOf(lesson)).second).toBeGreaterThan(0)
  expect(await stateOf(lesson)).toMatchObject({ file: 'microphone/lesson-480p.mp4' })

  // A dialog around the player would close.
  await page.evaluate(() => addEventListener('keydown', ({ key }) => (document.title = key)))
  await page.keyboard.press('Escape')
  // The listener writes each key that reaches the window into the title. Escape turns up there, so
  // the player doesn't keep it to itself.
  await expect(page).toHaveTitle('Escape')

  const resolution = lesson.getByLabel('Resolução', { exact: true })
  await tabTo(page, resolution)
  // From its beginning it wouldn't get there in time.
  await lesson.locator('video').evaluate((video: HTMLVideoElement) => void (video.currentTime = 30))
  await page.keyboard.press('ArrowDown')
  await expect(resolution).toHaveValue(/360p/)
  await expect
    .poll(() => stateOf(lesson))
    .toMatchObject({ file: 'microphone/lesson-360p.mp4', paused: false })
  await expect.poll(async () => (await stateOf(lesson)).second).toBeGreaterThan(30)
  // The upper limit rules out a jump ahead: from second 30 on, only the few seconds that the
  // switch and the checks take may be added.
  expect((await stateOf(lesson)).second).toBeLessThan(36)
  await expect(resolution).toBeFocused()

  await tabTo(page, lesson.getByRole('button', { name: 'Tela cheia' }))
  await page.keyboard.press('Enter')
  const leave = lesson.getByRole('button', { name: 'Sair da tela cheia' })
  await expect(leave).toBeFocused()
  // The player's own element fills the screen, not the bare video, so its controls stay in reach.
  // With nothing in full screen the expression gives `undefined`, which fails as well.
  expect(await page.evaluate(() => document.fullscreenElement?.classList.contains('vjs-morvish'))).toBe(true)
  await page.keyboard.press('Enter')
  await expect(lesson.getByRole('button', { name: 'Tela cheia' })).toBeVisible()
  await expect.poll(() => page.evaluate(() => document.fullscreenElement)).toBeNull()
})

test('the seconds of three excerpts arrive once, also when the first save fails', async ({
  page,
  sample,
}) => {
  sample.next({ method: 'POST', path: /video_views$/ }, { status: 500 })
  // The sample already holds views from the start. Their number is kept, so that `views` returns
  // just those this test has caused.
  const { length: known } = sample.world.videoViews.all
  const views = () => sample.world.videoViews.all.slice(known)
  await page.goto('/#/VideoPlayer')
  const lesson = firstCase(page)
  await lesson.getByRole('button', { name: 'Reproduzir o vídeo' }).click()
  // At triple speed the lesson is through in a third of the time.
  await lesson.locator('video').evaluate((video: HTMLVideoElement) => void (video.playbackRate = 3))
  // Another resolution in between is the same video.
  await expect.poll(async () => (await stateOf(lesson)).second).toBeGreaterThan(12)
  await lesson.getByLabel('Resolução', { exact: true }).selectOption('720p')
  // Loading another file puts the speed back to normal, so it has to be set again.
  await lesson.locator('video').evaluate((video: HTMLVideoElement) => void (video.playbackRate = 3))
  await expect.poll(() => views().length, { timeout: 40_000 }).toBe(2)
  // The first view to arrive covers two excerpts, the second all three. The save answered with 500
  // left no view of its own behind.
  expect(views().map(({ excerpts }) => excerpts)).toEqual([
    [true, true, false],
    [true, true, true],
  ])
  // The ninth second of the third excerpt is the 43rd; a busy browser may have missed some.
  const total = views()[0].watchtime + views()[1].watchtime
  // The lower limit is nine seconds for each of three excerpts, 3 × 9 = 27. The upper one holds if
  // every second is counted once; seconds sent again after the failed save would push the sum
  // beyond it.
  expect(total).toBeGreaterThanOrEqual(27)
  expect(total).toBeLessThanOrEqual(43)
})

test('comments are reached from the time bar, and written about the present second', async ({ page }) => {
  await page.goto('/#/VideoPlayer')
  const lesson = firstCase(page)
  const add = lesson.getByRole('button', { name: 'Adicionar comentário' })
  await lesson.getByRole('button', { name: 'Reproduzir o vídeo' }).click()
  const marks = lesson.getByRole('button', { name: /^Comentário em/ })
  await expect(marks).toHaveCount(3)
  // Until a mark has its place, the computed `left` is 'auto' and holds no digit. Once placed it
  // is in pixels, so the percentage is read from the element's own style below.
  await expect(marks.nth(2)).toHaveCSS('left', /\d/)
  expect(await marks.nth(2).evaluate((mark: HTMLElement) => mark.style.left)).toBe('50%')

  await marks.nth(1).click()
  await expect(lesson.getByRole('status')).toHaveText('Comentário 2')
  const { second, paused } = await stateOf(lesson)
  expect(paused).toBe(true)
  // Below ten the second has one digit, which the expected text further down relies on: second 7
  // would read 'Comentário em 00:07'.
  expect(second).toBeLessThan(10)
  await add.click()
  await expect(lesson.getByRole('status')).toHaveText(`Comentário em 00:0${second}`)
  await expect(marks).toHaveCount(4)

  // The next video of the same player begins where its host says.
  await lesson.getByRole('button', { name: 'Próxima aula' }).click()
  await expect
    .poll(() => stateOf(lesson))
    .toEqual({ file: 'camera/lesson-480p.mp4', second: 30, paused: true })
})

test('a video that can not be played says so, and can be tried again', async ({ page }) => {
  await page.goto('/#/VideoPlayer')
  const broken = page.getByRole('region', { name: 'Vídeo que não pode ser reproduzido' })
  await expect(broken.getByRole('alert')).toContainText('Não foi possível reproduzir o vídeo.')
  await expect(broken.getByLabel('Carregando')).toHaveCount(0)
  // Addresses that end in '.txt' are now answered without that ending, so the address that failed
  // leads to a file that can be played, and the same button can succeed.
  await page.route(/\.txt$/, (route) => route.continue({ url: route.request().url().replace('.txt', '') }))
  await broken.getByRole('button', { name: 'Tentar novamente' }).click()
  await expect(broken.getByRole('alert')).toHaveCount(0)
  await expect.poll(() => stateOf(broken)).toMatchObject({ paused: false })
})

test('where one resolution can not be loaded, another one goes on from the same second', async ({ page }) => {
  await page.goto('/#/VideoPlayer')
  const lesson = firstCase(page)
  await lesson.getByRole('button', { name: 'Reproduzir o vídeo' }).click()
  // The failure should come in the middle of the lesson, so there is a position to go back to
  // before 720p is blocked.
  await expect.poll(async () => (await stateOf(lesson)).second).toBeGreaterThan(2)
  await lesson.getByRole('button', { name: 'Tela cheia' }).click()
  await page.route(/720p/, (route) => route.abort())
  const resolution = lesson.getByLabel('Resolução', { exact: true })
  await resolution.selectOption('720p')
  // The message has to be visible in full screen too, where anything outside the player's element
  // would be hidden.
  await expect(lesson.getByRole('alert')).toBeVisible()
  await lesson.getByRole('button', { name: 'Sair da tela cheia' }).click()
  await resolution.selectOption('360p')
  await expect(lesson.getByRole('alert')).toHaveCount(0)
  await expect.poll(async () => (await stateOf(lesson)).second).toBeGreaterThan(2)
})

test('a transmission counts down, and is played by its host once that is at hand', async ({ page }) => {
  // The script that plays transmissions can't be loaded at first. The countdown is shown
  // nevertheless, next to the message about the failure.
  await page.route(host, (route) => route.abort())
  await page.goto('/#/VideoPlayer')
  const live = page.getByRole('region', { name: 'Transmissão' })
  await expect(live.getByText(/Transmissão iniciará em\s+1m \d+s/)).toBeVisible()
  await expect(live.getByRole('alert')).toContainText('Não foi possível reproduzir o vídeo.')

  // Of two routes for the same address the one added last is used, so this replaces the abort
  // above.
  await page.route(host, (route) => route.fulfill(script))
  await live.getByRole('button', { name: 'Tentar novamente' }).click()
  // This text is written by the `Player` class in the script from transmissions.ts, which proves
  // that the retry has loaded and used it.
  await expect(live.getByText('Vídeo 00000000000')).toBeVisible()
  // The button changes to 'Pausar' because `playVideo` in that script reports state 1, its value
  // for PLAYING.
  await expect(live.getByRole('button', { name: 'Pausar' })).toBeVisible()
})

test.describe('on a phone', () => {
  const { userAgent } = devices['Pixel 7']
  test.use({ userAgent, viewport: { width: 390, height: 844 }, hasTouch: true })

  test('taps play and pause, and the screen may be turned while the video fills it', async ({ page }) => {
    await page.addInitScript(installPhone)
    await page.goto('/#/VideoPlayer')
    // The shell's events don't come by themselves here; the test has to fire 'ready' once the page
    // is loaded.
    await page.evaluate(() => (window.phoneShell as Phone).happen('ready'))
    const lesson = firstCase(page)
    await lesson.getByRole('button', { name: 'Reproduzir o vídeo' }).tap()
    await expect.poll(async () => (await stateOf(lesson)).second).toBeGreaterThan(0)
    await expect(lesson.getByText('Boas-vindas aos professores')).toHaveCount(0)
    await expect(lesson.getByRole('button', { name: 'Janela flutuante' })).toHaveCount(0)

    const surface = lesson.locator('video')
    // The bar is reached as the parent of one of its buttons. It stays in the document while
    // hidden, so its opacity is checked and not its presence.
    const bar = lesson.getByRole('button', { name: 'Tela cheia' }).locator('..')
    await expect(bar).toHaveCSS('opacity', '0')
    await surface.tap()
    await expect(bar).toHaveCSS('opacity', '1')
    // While the bar is hidden, a tap only brings it up, and the video plays on. With the bar
    // shown, the next tap pauses and the one after that plays again.
    expect(await stateOf(lesson)).toMatchObject({ paused: false })
    await surface.tap()
    await expect.poll(() => stateOf(lesson)).toMatchObject({ paused: true })
    await surface.tap()
    await expect.poll(() => stateOf(lesson)).toMatchObject({ paused: false })

    await surface.tap()
    await lesson.getByRole('button', { name: 'Tela cheia' }).tap()
    // The shell records what it was asked for as name and argument. From these the calls to
    // 'allowRotation' are kept, in order: [true] after entering full screen, [true, false] after
    // leaving it.
    const turning = () =>
      page.evaluate(() =>
        (window.phoneShell as Phone).asked.filter(([name]) => name === 'allowRotation').map(([, may]) => may),
      )
    await expect.poll(turning).toEqual([true])
    await lesson.getByRole('button', { name: 'Sair da tela cheia' }).tap()
    await expect.poll(turning).toEqual([true, false])
  })
})
