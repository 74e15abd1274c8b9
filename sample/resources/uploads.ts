import { storageKey } from '../../src/helpers/storageKey'
import { members, Refusal, reply, textOf, type Resource, type Row, type World } from '../kit'
import { sign } from '../media'

interface Upload extends Row {
  userId: number
  fileName: string
  signedUrl: string
  /** Where the storage keeps a video. */
  outputFileName?: string
  vimeoUploadLink?: string
  /** Of videos. Phones don't always know it. */
  fileSize?: number | null
}

export const uploads: Resource<Upload> = {
  attributes: ['fileName', 'signedUrl', 'outputFileName', 'vimeoUploadLink'],
}

/** Where the storage has a file that the user has sent. */
export const addressOfOwn = (world: World, user: Row, fileName?: string) =>
  world.uploads
    .where('userId', user.id)
    .map(({ signedUrl }) => signedUrl.split('?')[0])
    .find((address) => storageKey(address) === fileName)

/** What the storage calls the file of a record: one that the user has sent, or the one that it had before. */
export function readFileName(world: World, user: Row, value: unknown, former?: string): string {
  const name = textOf(value)
  if (!name) throw new Refusal(422, { code: 'blank', attribute: 'file_name' })
  if (name !== former && !addressOfOwn(world, user, name)) {
    throw new Refusal(422, { code: 'invalid', attribute: 'file_name' })
  }
  return name
}

/** Videos tell their size, and whether the video host or the storage takes them; small files don't. */
members.post('uploads', ({ world, user, attributes, files, media }) => {
  const fileName = textOf(attributes.fileName)
  const upload = { userId: user.id, fileName, signedUrl: files.reserve(fileName) }
  const { fileSize, vimeo } = attributes
  if (fileSize === undefined) return reply('uploads', world.uploads.add(upload))

  const size = fileSize === null ? null : Number(fileSize)
  const { name, link, presignedPost } = media.reserve(fileName, size ?? 0, vimeo === true)
  const slot = { ...upload, fileSize: size, outputFileName: name, vimeoUploadLink: link }
  return reply('uploads', world.uploads.add(slot), { meta: presignedPost && { presignedPost } })
})

members.get('uploads/signer_url', ({ query }) => {
  const text = query.get('to_sign') ?? ''
  const time = query.get('datetime') ?? ''
  if (!time || text.split('\n')[1] !== time) throw new Refusal(422)
  return sign(text, time)
})
