import { members, textOf, type Resource, type Row } from '../kit'

interface Message extends Row {
  institutionId: number
  senderId: number
  receiverId: number
  body: string
}

export const messages: Resource<Message> = { attributes: ['body'] }

members.post('messages', ({ world, institution, user, attributes, find }) => {
  world.messages.add({
    institutionId: institution.id,
    senderId: user.id,
    receiverId: find('users', attributes.receiverId).id,
    body: textOf(attributes.body),
  })
})
