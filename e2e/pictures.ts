import type { Page } from '@playwright/test'

/** A picture to upload: red on the left, blue on the right. */
export async function draw(page: Page, width: number, height: number, mimeType = 'image/png') {
  const url = await page.evaluate(
    ([width, height, type]) => {
      const canvas = document.createElement('canvas')
      Object.assign(canvas, { width, height })
      const context = canvas.getContext('2d')!
      for (const [side, colour] of ['red', 'blue'].entries()) {
        context.fillStyle = colour
        context.fillRect((side * width) / 2, 0, width / 2, height)
      }
      return canvas.toDataURL(type)
    },
    [width, height, mimeType] as const,
  )
  const buffer = Buffer.from(url.split(',')[1]!, 'base64')
  return { name: `foto.${mimeType.split('/')[1]}`, mimeType, buffer }
}
