import { endsSession, type HttpResult } from '@/services/http'
import type { AppStore } from '.'
import { followDevice } from './modules/user/session'

/**
 * Ends the session where the server refuses it or asks for that, looks for lost rights where it refuses anything else, and
 * writes the server's errors to the console.
 */
export const monitorFailedResponse =
  (store: Pick<AppStore, 'getters' | 'commit' | 'dispatch'>) =>
  (result: HttpResult, token?: string): void => {
    const { ok, status, data } = result
    if (ok) return
    // A refused sign-in says nothing about the session, nor does a token that isn't the session's.
    const isOwn = () => token === `Bearer ${store.getters.getToken}`
    const isOver = endsSession(result) && !followDevice(store) && isOwn()
    if (isOver) void store.dispatch('expireSession')
    else if (status === 403 && !endsSession(result) && isOwn()) void store.dispatch('followRights')
    const error = [data?.errors].flat().at(-1)
    if (error) console.warn([error.title, error.detail].filter(Boolean).join('\n'))
    else if (isOver && status === 401) console.warn('Solicitação não autorizada.')
  }
