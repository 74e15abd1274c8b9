import { videoIdOf, type VideoRecord } from '@/domain/videos'
import { sameId } from '@/helpers/ids'
import { path } from '@/helpers/path'
import { apiClient, atInstitution } from '@/services/clients'
import type { HttpResult } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { listQuery } from '@/services/listQuery'
import { fetchInto } from '../fetchInto'
import { ask, send } from '../send'
import type { RootContext } from '../typing'

type Source = 'videos' | 'favorites'

type Change = (list: VideoRecord[]) => VideoRecord[]

interface State {
  videoList: VideoRecord[]
  /** What the list holds: the user's own videos, or those that the user marked. */
  videoSource: Source
  /** What has changed since the list was asked for: the answer may not know of it yet. */
  changes: Change[]
}

type Context = RootContext<State>
type Id = number | string
type EditedVideo = Pick<VideoRecord, 'id'> & Partial<VideoRecord>

const isVideo = (id: Id) => (known: VideoRecord) => sameId(videoIdOf(known), id)

const edit =
  (id: Id, fields: Partial<VideoRecord>): Change =>
  (list) => {
    const known = list.find(isVideo(id))
    if (known) Object.assign(known, fields)
    return list
  }

function apply(state: State, change: Change) {
  state.videoList = change(state.videoList)
  state.changes.push(change)
}

const mutations = {
  setVideos(state: State, videos: VideoRecord[] = []) {
    state.videoList = state.changes.reduce((list, change) => change(list), videos)
  },
  /** The one list mustn't stand for the other, not even until it is loaded. */
  setVideoSource(state: State, source: Source) {
    if (state.videoSource !== source) state.videoList = []
    state.videoSource = source
    state.changes = []
  },
  updateVideoFromList: (state: State, video: EditedVideo) => apply(state, edit(videoIdOf(video), video)),
  updateVideoDetailsFromList(
    state: State,
    { videoId, title, description }: { videoId: Id; title: string; description: string },
  ) {
    apply(state, edit(videoId, { title, description }))
  },
  removeVideoFromList(state: State, video: { id: Id }) {
    const isRemoved = isVideo(video.id)
    apply(state, (list) => list.filter((known) => !isRemoved(known)))
  },
}

const queries = {
  videos: listQuery({
    filter: { available: { eq: true } },
    include: ['publisher'],
    sort: ['-created_at'],
  }),
  favorites: listQuery({ include: ['publisher'] }),
}

/** Both lists fill the same state, so the newest request wins across both. */
const fetchList = fetchInto(mutations, 'setVideos', 'videos', (source: Source) => [source, queries[source]])

/** One list of videos at a time: the user's portfolio, or the favourites. */
export default {
  belongsTo: 'institution' as const,

  state: (): State => ({ videoList: [], videoSource: 'videos', changes: [] }),

  getters: { getVideos: (state: State): VideoRecord[] => state.videoList },

  mutations,

  actions: {
    fetchVideos(context: Context) {
      context.commit('setVideoSource', 'videos')
      return fetchList(context, 'videos')
    },

    fetchFavoriteVideos(context: Context) {
      context.commit('setVideoSource', 'favorites')
      return fetchList(context, 'favorites')
    },

    /** A single one, of the current institution or in the background of another one. */
    async fetchVideo(
      _: Context,
      { id, institutionId }: { id: Id; institutionId?: Id | null },
    ): Promise<VideoRecord> {
      const options = institutionId == null ? {} : { ...atInstitution(institutionId), inBackground: true }
      return readResource<VideoRecord>(await ask(apiClient.get(path`videos/${id}`, {}, options)), 'videos')!
    },

    /** The server takes a record's fields under their own names. */
    async saveVideo({ commit }: Context, video: EditedVideo): Promise<VideoRecord> {
      const data = { type: 'videos', attributes: video }
      const result = await send(apiClient.put(path`videos/${videoIdOf(video)}`, { data }))
      commit('updateVideoFromList', video)
      return readResource<VideoRecord>(result, 'videos')!
    },

    async deleteVideo({ getters, commit, dispatch }: Context, video: { id: Id }): Promise<HttpResult> {
      const result = await apiClient.delete(path`videos/${video.id}`)
      // It may have been deleted in another tab.
      if (!result.ok && result.status !== 404) throw result
      commit('removeVideoFromList', video)
      const upload = getters.getVideoUploadQueue.findIndex(({ videoId }) => sameId(videoId, video.id))
      if (upload >= 0) void dispatch('removeLocalUploadItem', upload)
      return result
    },
  },
}
