import { sameId } from '@/helpers/ids'
import { path } from '@/helpers/path'
import { isIos } from '@/platform/device'
import { shell } from '@/platform/shell'
import { apiClient, atRoot, authClient } from '@/services/clients'
import type { ApiResource, HttpResult } from '@/services/http'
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
      if (!shell || !getters.isOnline) return
      const { push } = shell
      const { id, name, email } = getters.getUser
      const register = (token: string) => dispatch('registerDevice', { token, platform }).catch(console.error)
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
          const token = await push.getToken()
          if (!token || getters.getUser.id !== id) return
          const device = devices.find(
            ({ attributes }) => attributes.token === token && attributes.platform === platform,
          )
          if (device) commit('setDevice', device)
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
      if (device && sameId(getters.getUser.id, userId)) commit('setDevice', device as PushDevice)
      else if (device) {
        // The user has left meanwhile: their messages mustn't reach the next one.
        const headers = { Authorization: `Bearer ${accessToken}` }
        await authClient.delete(path`devices/${device.id}`, undefined, { headers })
      }
      return send(answer)
    },

    async unregisterDevice({ state, commit }: Context): Promise<HttpResult | true> {
      const { id } = state.device
      if (id === null) return true
      const result = await send(apiClient.delete(path`devices/${id}`, undefined, atRoot))
      if (state.device.id === id) commit('resetDevice')
      return result
    },
  },
}
