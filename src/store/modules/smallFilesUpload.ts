import { apiClient } from '@/services/clients'
import type { ApiResource, HttpResult } from '@/services/http'
import { send } from '../send'
import type { RootContext } from '../typing'

export const uploadStatus = { idle: 0, chosen: 1, requesting: 2, sending: 3, sent: 4, failed: 5 } as const

interface State {
  fileName: string | null
  /** Where the file goes; without its query, where it can be read afterwards. */
  signedUrl: string | null
  uploadObject: { id: string | null; [attribute: string]: unknown }
  status: number
}

type Context = RootContext<State>

const idle = (): State => ({ fileName: null, signedUrl: null, uploadObject: { id: null }, status: 0 })

/** Mirrors the small file that is on its way. Its result is what the actions resolve with: others may have overtaken it. */
export default {
  belongsTo: 'user' as const,

  state: idle,

  getters: {
    getSmallFileUpload: (state: State): State => state,
    getUploadStatus: (state: State): number => state.status,
    isUploadInProgress: ({ status }: State): boolean =>
      status === uploadStatus.requesting || status === uploadStatus.sending,
  },

  mutations: {
    setUploadFileName: (state: State, name: string) => void (state.fileName = name),
    setUploadSignedUrl: (state: State, url: string) => void (state.signedUrl = url),
    setUploadUploadObject: (state: State, upload: State['uploadObject']) =>
      void (state.uploadObject = upload),
    setUploadStatus: (state: State, status: number) => void (state.status = status),
    resetSmallFileUpload: (state: State) => void Object.assign(state, idle()),
  },

  actions: {
    async requestSignedUrl({ state, commit }: Context, fileName: string): Promise<HttpResult> {
      if (state.status >= uploadStatus.sent) commit('resetSmallFileUpload')
      commit('setUploadStatus', uploadStatus.requesting)
      try {
        const result = await send(
          apiClient.post('uploads', { data: { attributes: { file_name: fileName } } }),
        )
        const { id, attributes } = result.data.data as ApiResource
        commit('setUploadFileName', fileName)
        commit('setUploadSignedUrl', String(attributes?.signed_url))
        commit('setUploadUploadObject', { ...attributes, id })
        return result
      } catch (refusal) {
        commit('setUploadStatus', uploadStatus.failed)
        throw refusal
      }
    },

    /** Straight to the storage, which wants neither our token nor a type. */
    async uploadSmallFile(
      { commit }: Context,
      { file, signedUrl }: { file: Blob; signedUrl: string },
    ): Promise<Response> {
      commit('setUploadStatus', uploadStatus.sending)
      // Pages wait for it, but not for ever: half a minute, and what 20 kB a second take.
      const controller = new AbortController()
      setTimeout(() => controller.abort(), 30_000 + file.size / 20)
      try {
        const response = await fetch(signedUrl, {
          method: 'PUT',
          body: file,
          headers: { 'Content-Type': '' },
          signal: controller.signal,
        }).catch(() => Response.error())
        if (!response.ok) throw response
        commit('setUploadStatus', uploadStatus.sent)
        return response
      } catch (failure) {
        commit('setUploadStatus', uploadStatus.failed)
        throw failure
      }
    },

    deleteCurrentSmallFile(): void {},
  },
}
