export const pictureTypes = ['image/png', 'image/jpeg', 'image/gif', 'image/webp']
export const pictureKinds = 'PNG, JPEG, GIF ou WebP'

/** The picture itself as an address. It is saved with its text, and made as small as that needs it. */
export async function readPicture(file: File): Promise<string> {
  return readFile(await reduce(file, 1280, 300_000))
}

/** As it is sent: a photographed page can still be read when somebody looks closer. */
export async function reducePicture(file: File): Promise<File> {
  // It may move.
  if (file.type === 'image/gif') return file
  // What this browser can't draw, others may.
  const reduced = await reduce(file, 2000, 1_000_000).catch(() => file)
  if (reduced.size >= file.size) return file
  return new File([reduced], file.name.replace(/(\.\w+)?$/, '.jpg'), { type: reduced.type })
}

async function reduce(file: File, maxSide: number, maxBytes: number): Promise<Blob> {
  const picture = await createImageBitmap(file)
  const scale = Math.min(1, maxSide / Math.max(picture.width, picture.height))
  if (scale === 1 && file.size <= maxBytes) return file
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(picture.width * scale)
  canvas.height = Math.round(picture.height * scale)
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  picture.close()
  return new Promise((resolve, reject) =>
    canvas.toBlob(
      (blob) => (blob ? resolve(blob) : reject(new Error('No room to draw'))),
      'image/jpeg',
      0.85,
    ),
  )
}

/** A pasted picture that is written out in its own address. */
export function toFile(address: string): File | undefined {
  const [, type, data] = /^data:(image\/(?:png|jpe?g|gif|webp|bmp|avif));base64,(.+)$/i.exec(address) ?? []
  if (!data) return undefined
  try {
    const bytes = Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0))
    return new File([bytes], `imagem.${type.split('/')[1]}`, { type })
  } catch {
    return undefined
  }
}

/** What stands below a picture stays where it is while the browser fetches that. */
export function keepRoom(picture: HTMLImageElement, height: number) {
  const room = picture.animate({ minHeight: [`${height}px`, `${height}px`] }, 60_000)
  picture.onload = picture.onerror = () => room.cancel()
}

const readFile = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })
