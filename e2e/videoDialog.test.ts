/*
 * Tests the video player that opens on top of the portfolio picker. A video is ticked and then
 * played, the window is resized under it, and the player is closed once by Escape and once by
 * going back. The tick set at the start is checked at the end, which shows that the picker below
 * has kept its state.
 */
import { expect, kitTest as test } from './test'

test('a video plays over the page that opened it, whole beside its title', async ({ page }) => {
  await page.goto('/#/VideoPickers')
  const picker = page.getByRole('dialog', { name: 'Portfólio' })
  const player = page.getByRole('dialog', { name: 'Como gravar a sua aula' })
  const video = player.locator('video')
  await page.getByRole('region', { name: 'em uma etapa' }).getByRole('button').click()
  const choice = picker.getByRole('checkbox', { name: 'Como gravar a sua aula' })
  await choice.click()

  const play = picker.getByRole('button', { name: 'Assistir a Como gravar a sua aula' })
  await play.click()
  // A visible element isn't enough: only a time that moves on proves that the video plays.
  await expect
    .poll(() => video.evaluate((element: HTMLVideoElement) => element.currentTime))
    .toBeGreaterThan(0)
  // The second window is low, where a video sized by its width alone would push itself or the
  // heading out of view. A ratio of 1 demands the whole element.
  for (const [width, height] of [
    [1440, 900],
    [1280, 600],
  ]) {
    await page.setViewportSize({ width, height })
    await expect(video).toBeInViewport({ ratio: 1 })
    await expect(player.getByRole('heading', { name: 'Como gravar a sua aula' })).toBeInViewport({ ratio: 1 })
  }

  await page.keyboard.press('Escape')
  await expect(player).toBeHidden()
  await play.click()
  await expect(video).toBeVisible()
  await page.goBack()
  await expect(player).toBeHidden()
  await expect(choice).toBeChecked()
})
