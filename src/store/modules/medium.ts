import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { HttpResult } from '@/services/http'
import { send } from '../send'

export interface VideoViews {
  /** Of the video's place in its channel. */
  mediumMediumableId: number
  /** The whole document: how many seconds were watched since the last one, and which excerpts by now. */
  payload: { data: { attributes: { watchtime: number; excerpts: boolean[] } } }
}

export default {
  actions: {
    saveVideoViews: (_: unknown, { mediumMediumableId, payload }: VideoViews): Promise<HttpResult> =>
      send(apiClient.post(path`medium_mediumables/${mediumMediumableId}/video_views`, payload)),
  },
}
