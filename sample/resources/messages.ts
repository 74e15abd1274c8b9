import { members, Refusal, textOf, type Resource, type Row } from '../kit'

interface Message extends Row {
  institutionId: number
  senderId: number
  receiverId: number
  body: string
}

export const messages: Resource<Message> = { attributes: ['body'] }

members.post('messages', ({ world, institution, user, attributes }) => {
  const [role] = world.roles
    .where('userId', Number(attributes.receiverId))
    .filter(({ institutionId }) => institutionId === institution.id)
  if (!role) throw new Refusal(404)
  world.messages.add({
    institutionId: institution.id,
    senderId: user.id,
    receiverId: role.userId,
    body: textOf(attributes.body),
  })
})
