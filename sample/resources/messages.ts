import { personName } from '../../src/domain/people'
import { members, textOf, type Resource, type Row } from '../kit'

interface Message extends Row {
  institutionId: number
  senderId: number
  receiverId: number
  body: string
}

export const messages: Resource<Message> = { attributes: ['body'] }

members.post('messages', ({ world, institution, user, attributes, find, sendMail, pageAddress }) => {
  const { id: receiverId, email } = find('users', attributes.receiverId)
  const body = textOf(attributes.body)
  world.messages.add({ institutionId: institution.id, senderId: user.id, receiverId, body })
  const subject = `Mensagem de ${personName(user)}`
  const link = pageAddress(institution.subdomainAlias, '/')
  if (email) sendMail({ to: email, subject, text: body, link })
})
