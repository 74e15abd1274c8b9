import { members, reply, textOf, type Resource, type Row } from '../kit'

interface Upload extends Row {
  userId: number
  fileName: string
  signedUrl: string
}

export const uploads: Resource<Upload> = { attributes: ['fileName', 'signedUrl'] }

members.post('uploads', ({ world, user, attributes, files }) => {
  const fileName = textOf(attributes.fileName)
  return reply(
    'uploads',
    world.uploads.add({ userId: user.id, fileName, signedUrl: files.reserve(fileName) }),
  )
})
