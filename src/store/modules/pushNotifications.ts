import { sameId } from '@/helpers/ids'
import { path } from '@/helpers/path'
import { persist } from '@/platform/connection'
import { isIos } from '@/platform/device'
import { shell } from '@/platform/shell'
import { apiClient, atRoot, authClient } from '@/services/clients'
import { isOutage, type ApiResource, type HttpResult } from '@/services/http'
import { normalizeDocument, type NormalizedRecord } from '@/services/jsonApi'
import { send } from '../send'
import type { RootContext } from '../typing'

export type PushDevice = NormalizedRecord<{ token: string; platform: string; product: string }>

interface State {
  device: PushDevice | { id: null; attributes: { token: null } }
}

type Context = RootContext<State>

const none = (): State['device'] => ({ id: null, attributes: { token: null } })

const platform = isIos ? 'ios' : 'android'

let followsTokens = false

/** One registration after the other: a new token that comes before the first answer changes that one. */
let registering: Promise<unknown> = Promise.resolve()

/** Of the newest token: without a line it waits for the next one. */
let attempt = new AbortController()

/** What is still to be told to the server of users who have left, by registration. */
const endings = new Map<string, Promise<HttpResult>>()

/** The next person on this phone mustn't get the former one's messages, though there is no line by now. */
function endRegistration(id: string, accessToken: string | null | undefined): Promise<HttpResult> {
  const headers = { Authorization: `Bearer ${accessToken}` }
  const ending = persist(new AbortController().signal, async () => {
    const options = { headers, inBackground: true }
    const result = await authClient.delete(path`devices/${id}`, undefined, options)
    if (isOutage(result)) throw result
    return result
  }).finally(() => endings.delete(id))
  endings.set(id, ending)
  return ending
}

/** The phone's registration for push messages. */
export default {
  belongsTo: 'user' as const,

  state: (): State => ({ device: none() }),

  getters: {
    getDevice: (state: State): State['device'] => state.device,
  },

  mutations: {
    setDevice: (state: State, device: PushDevice) => void (state.device = device),
    resetDevice: (state: State) => void (state.device = none()),
  },

  actions: {
    /** In the phone app: finds the phone among the user's devices, or registers it, and keeps that up to date. */
    followPushToken({ getters, commit, dispatch }: Context, devices: PushDevice[]): void {
      if (!shell) return
      const { push } = shell
      const { id, name, email } = getters.getUser
      const register = (token: string) => {
        const { id } = getters.getUser
        const registerNow = async () => {
          if (getters.getUser.id === id) await dispatch('registerDevice', { token, platform })
        }
        attempt.abort()
        const { signal } = (attempt = new AbortController())
        registering = registering
          .then(() => persist(signal, registerNow))
          .catch((error) => signal.aborted || console.error(error))
        return registering
      }
      // Some phones have none before they have been online.
      const readToken = async () => {
        if (getters.getUser.id !== id) return null
        return push.getToken().catch((error) => {
          throw getters.isOnline ? error : { ok: false }
        })
      }
      shell.onReady(async () => {
        push.setUserId(String(id))
        push.setUserProperty('name', name ?? '')
        push.setUserProperty('email', email ?? '')
        if (!followsTokens) {
          followsTokens = true
          push.onTokenRefresh((token) => {
            if (getters.isLoggedIn) void register(token)
          }, console.error)
        }
        try {
          const token = await persist(new AbortController().signal, readToken)
          const device = devices.find(
            ({ attributes }) => attributes.token === token && attributes.platform === platform,
          )
          // Whoever comes back soon finds what is about to go.
          const isEnded = device && (await endings.get(device.id))
          if (!token || getters.getUser.id !== id) return
          if (device && !isEnded) commit('setDevice', device)
          else await register(token)
        } catch (error) {
          console.error(error)
        }
      })
    },

    async registerDevice(
      { state, getters, commit }: Context,
      { token, platform }: { token: string; platform: 'ios' | 'android' },
    ): Promise<HttpResult> {
      const { id } = state.device
      const { id: userId, accessToken } = getters.getUser
      const body = { data: { attributes: { token, platform, product: 'pelmaranvos' } } }
      const answer =
        id === null
          ? apiClient.post('devices', body, atRoot)
          : apiClient.put(path`devices/${id}`, body, atRoot)
      const { data } = await answer
      const device = data?.data && normalizeDocument(data).pushDevices?.[(data.data as ApiResource).id]
      const isCurrent = id === null ? sameId(getters.getUser.id, userId) : getters.getDevice.id === id
      if (device && isCurrent) commit('setDevice', device as PushDevice)
      // The user has left meanwhile. A registration that was known by then has ended with the session.
      else if (device && id === null) void endRegistration(device.id, accessToken)
      return send(answer)
    },

    /** It is told as soon as there is a connection, whoever has signed in by then. */
    async unregisterDevice({ state, getters, commit }: Context): Promise<HttpResult | true> {
      const { id } = state.device
      if (id === null) return true
      commit('resetDevice')
      return send(endRegistration(id, getters.getToken))
    },
  },
}
