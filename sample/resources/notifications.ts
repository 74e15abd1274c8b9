import { signedIn } from '../access'

signedIn.post('firebase/token', ({ documents, user }) => ({ token: documents.issueToken(String(user.id)) }))
