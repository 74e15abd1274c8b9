import { members, Refusal, reply, textOf, type Resource, type Row } from '../kit'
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
