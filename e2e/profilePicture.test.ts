import type { Page } from '@playwright/test'
import { draw } from './pictures'
import { expect, open, test, userMenu } from './test'

/** The size of a shown picture, and its colours at the left and right edge. */
const look = (picture: HTMLImageElement) => {
  const { naturalWidth: width, naturalHeight: height, src } = picture
  const image = Object.assign(new Image(), { crossOrigin: 'anonymous', src })
  return image.decode().then(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width, height })
    const context = canvas.getContext('2d')!
    context.drawImage(image, 0, 0)
    const colourAt = (x: number) => {
      const [red, , blue] = context.getImageData(x, height / 2, 1, 1).data
      return red! > blue! ? 'red' : 'blue'
    }
    return [width, height, colourAt(4), colourAt(width - 4)]
  })
}

const input = (page: Page) => page.locator('#imageInput')

async function openDialog(page: Page) {
  await open(page, 'professor')
  await userMenu(page).click()
  await page.getByRole('button', { name: 'Trocar a foto do perfil' }).click()
  await expect(input(page)).toBeAttached()
}

test('a new profile picture is framed, and the header shows it at once', async ({ page, sample }) => {
  await openDialog(page)
  await input(page).setInputFiles(await draw(page, 1600, 800))
  const frame = page.getByRole('group', { name: /Área de uso/ })
  await frame.dragTo(frame, { sourcePosition: { x: 50, y: 200 }, targetPosition: { x: 350, y: 200 } })

  const ok = page.getByRole('button', { name: 'Ok' })
  sample.next({ path: /uploads$/ }, { status: 500 })
  await ok.click()
  await expect(page.getByText('Algo deu errado no upload da imagem.')).toBeVisible()
  await ok.click()
  await expect(page.getByRole('dialog')).toBeHidden()
  const picture = userMenu(page).getByRole('img')
  await expect(picture).toHaveAttribute('src', /\/files\/[^?]+$/)
  expect(await picture.evaluate(look)).toEqual([400, 400, 'red', 'red'])

  await page.reload()
  await expect(picture).toHaveAttribute('src', /\/files\//)
})

test('a picture with no room to move is enlarged around its middle', async ({ page }) => {
  await openDialog(page)
  await input(page).setInputFiles(await draw(page, 800, 800))
  const frame = page.getByRole('group', { name: /Área de uso/ })
  await frame.dragTo(frame, { sourcePosition: { x: 50, y: 200 }, targetPosition: { x: 350, y: 200 } })
  await page.getByRole('slider').press('End')
  await page.getByRole('button', { name: 'Ok' }).click()
  const picture = userMenu(page).getByRole('img')
  await expect(picture).toHaveAttribute('src', /\/files\//)
  expect(await picture.evaluate(look)).toEqual([400, 400, 'red', 'blue'])
})

test('a picture that cannot be used is refused in words', async ({ page }) => {
  await openDialog(page)
  const refusals = [
    [await draw(page, 399, 600), 'A imagem deve ter pelo menos 400 pixels de largura e 400 de altura.'],
    [await draw(page, 400, 400, 'image/webp'), 'Selecione uma imagem do formato ".jpg" ou ".png".'],
    [
      { name: 'foto.png', mimeType: 'image/png', buffer: Buffer.from('no picture') },
      'Não foi possível ler a imagem. Selecione outra.',
    ],
  ] as const
  for (const [file, words] of refusals) {
    await input(page).setInputFiles(file)
    await expect(page.getByText(words)).toBeVisible()
    await expect(page.getByRole('button', { name: 'Ok' })).toBeDisabled()
  }
  await input(page).setInputFiles(await draw(page, 400, 400, 'image/jpeg'))
  await expect(page.getByRole('button', { name: 'Ok' })).toBeEnabled()
})

test('on a small laptop the whole cropper is in sight', async ({ page }) => {
  await page.setViewportSize({ width: 1366, height: 620 })
  await openDialog(page)
  await input(page).setInputFiles(await draw(page, 800, 800))
  await expect(page.getByRole('slider')).toBeInViewport({ ratio: 1 })
})
