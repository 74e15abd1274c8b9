import type { Locator, Page } from '@playwright/test'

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

/** Into a text editor. They can be sent, and aren't worth a look. */
export const pastePictures = (field: Locator, names: string[]) =>
  field.evaluate((element, names) => {
    const clipboardData = new DataTransfer()
    for (const name of names) clipboardData.items.add(new File(['picture'], name, { type: 'image/png' }))
    element.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  }, names)
