import type { HttpResult } from '@/services/http'
import type { AppStore } from '.'

/** Ends the session where the server refuses it or asks for that, and writes the server's errors to the console. */
export const monitorFailedResponse =
  (store: AppStore) =>
  ({ ok, status, data }: HttpResult): void => {
    if (ok) return
    let text = ''
    const actions = Object.values(data?.actions ?? {})
    if (status === 401 && store.getters.isLoggedIn) {
      text = 'Solicitação não autorizada.'
      void store.dispatch('endSession')
    } else if (actions.includes('LOGOUT_USER')) {
      void store.dispatch('endSession')
    }
    const error = [data?.errors].flat().at(-1)
    if (error) text = [error.title, error.detail].filter(Boolean).join('\n')
    if (text) console.warn(text)
  }
