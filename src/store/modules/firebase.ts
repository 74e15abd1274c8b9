import { cloudDocumentDb } from '@/platform/documentDb'
import { apiClient, atRoot } from '@/services/clients'
import { send } from '../send'

/** Opens the live documents to the signed-in user. Without them the app works on, so their failures stay quiet. */
export default {
  actions: {
    getFirebaseToken: () => send(apiClient.post<{ token: string }>('firebase/token', {}, atRoot)),
    signInFirebase: (_: object, token: string) => cloudDocumentDb.signIn(token).catch(console.error),
    signOutFirebase: () => cloudDocumentDb.signOut().catch(console.error),
  },
}
