import { videoIdOf, type OpenVideo, type VideoRecord, type VideoSource } from '@/domain/videos'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { send } from '../send'
import type { RootContext, RootGetters } from '../typing'

interface State {
  from: VideoSource | ''
  /** Empty while no video is open. */
  detail: Partial<VideoRecord>
  /** It was opened among the newest ones of its channel, and not among all. */
  isFromPreview: boolean
}

const initial = (): State => ({ from: '', detail: {}, isFromPreview: false })

/** The list in which it was opened: it has its neighbours there. */
function listOf({ from, detail, isFromPreview }: State, getters: RootGetters): VideoRecord[] {
  const slug = detail.$channel?.slug
  if (from !== 'channel' || !slug) return []
  return isFromPreview ? getters.getChannelPreview(slug) : getters.getChannelTimelineBySlug(slug)
}

/** The one video that a player shows, and where it was opened. */
export default {
  belongsTo: 'institution' as const,

  state: initial,

  getters: {
    getVideoDetails(state: State, getters: RootGetters): OpenVideo {
      const list = listOf(state, getters)
      const index = list.findIndex(({ id }) => id === state.detail.id)
      const [previousVideo, nextVideo] = index < 0 ? [] : [list[index - 1], list[index + 1]]
      return { ...state.detail, from: state.from, previousVideo, nextVideo }
    },
  },

  mutations: {
    setVideoOrigin: (state: State, source: Pick<State, 'from' | 'isFromPreview'>) =>
      void Object.assign(state, source),
    setVideoDetails: (state: State, detail: Partial<VideoRecord>) => void (state.detail = detail),
    setVideoDetailsFavorite: (
      { detail }: State,
      { mediumId, active }: { mediumId: number; active: boolean },
    ) => void (detail.mediumId === mediumId && (detail.favorite = active)),
    resetVideoDetails: (state: State) => void Object.assign(state, initial()),
  },

  actions: {
    setVideoDetailsFrom(
      { getters, commit }: RootContext<State>,
      { videoFrom, videoDetails }: { videoFrom: VideoSource; videoDetails: VideoRecord },
    ): void {
      const { slug } = videoDetails.$channel ?? {}
      const isFromPreview = Boolean(slug) && getters.getChannelPreview(slug!).includes(videoDetails)
      commit('setVideoOrigin', { from: videoFrom, isFromPreview })
      commit('setVideoDetails', videoDetails)
    },

    /** The viewer marks a video of a channel, or takes the mark away. */
    async favoriteVideoCard({ commit, dispatch }: RootContext<State>, video: VideoRecord): Promise<void> {
      const active = !video.favorite
      const channelSlug = video.$channel?.slug
      const mediumId = videoIdOf(video)
      try {
        const address = path`channels/${channelSlug!}/videos/${mediumId}/favorite`
        await send(active ? apiClient.post(address) : apiClient.delete(address))
      } catch (failure) {
        const message = 'Aconteceu algum problema e o vídeo não pode ser adicionado aos favoritos.'
        void dispatch('tellFailure', { message, failure })
        throw failure
      }
      commit('editMediaFromTimeline', { mediumId, favorite: active })
      commit('setVideoDetailsFavorite', { mediumId, active })
    },
  },
}
