import { anyone, Refusal } from '../kit'
import { frameOf } from './describedCourses'

/** The one page that can't be embedded: the service only leads to it. */
export const PLAIN_LINK = 'https://escola.example/mural'

/** The service that tells how to embed a page. It knows its clients by their key, and mustn't learn who is signed in. */
anyone.get('oembed', ({ query, headers, files }) => {
  const address = query.get('url') ?? ''
  if (!query.get('key') || headers.authorization) throw new Refusal(403)
  if (!/^https?:/i.test(address) || !URL.canParse(address)) throw new Refusal(400)
  if (address === PLAIN_LINK) return { type: 'link', html: `<a href="${address}">Mural da escola</a>` }
  return { type: 'rich', html: frameOf(files.addressOf('/pictures/courses/rhymes.html')) }
})
