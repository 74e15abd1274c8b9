import type { OpenVideo, VideoRecord, VideoSource } from '@/domain/videos'
import type { RootContext } from '../typing'

interface State {
  from: VideoSource | ''
  /** Empty while no video is open. */
  detail: Partial<VideoRecord>
}

const initial = (): State => ({ from: '', detail: {} })

/** The one video that a player shows, and where it was opened. */
export default {
  belongsTo: 'institution' as const,

  state: initial,

  getters: {
    getVideoDetails: ({ detail, from }: State): OpenVideo => ({ ...detail, from }),
  },

  mutations: {
    setVideoFrom: (state: State, from: VideoSource) => void (state.from = from),
    setVideoDetails: (state: State, detail: Partial<VideoRecord>) => void (state.detail = detail),
    resetVideoDetails: (state: State) => void Object.assign(state, initial()),
  },

  actions: {
    setVideoDetailsFrom(
      { commit }: RootContext<State>,
      { videoFrom, videoDetails }: { videoFrom: VideoSource; videoDetails: VideoRecord },
    ): void {
      commit('setVideoFrom', videoFrom)
      commit('setVideoDetails', videoDetails)
    },
  },
}
