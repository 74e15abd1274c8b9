import type { VideoRecord } from '@/domain/videos'
import { path } from '@/helpers/path'
import type { Query } from '@/services/http'
import type { ResourceRecord } from '@/services/jsonApi'
import { meta, records, reportModule } from '../../../reportModule'
import type { ModuleContext } from '../../../typing'

type Id = number | string

interface Video {
  channelId: Id
  videoId: Id
}

interface VideoStats {
  total_participants?: number
  viewed?: number
  unfinished?: number
  finished?: number
  total_comments?: number
}

/** Transmissions have neither a length nor excerpts. */
type ReportedVideo = Partial<VideoRecord> & { numberOfExcerpts?: number | null }

const pathOf = ({ channelId, videoId }: Video) => path`reports/channels/${channelId}/videos/${videoId}`

const report = reportModule(
  () => ({
    videoStats: {} as VideoStats,
    videoDetails: {} as ReportedVideo,
    watchedExcerpts: {} as Record<string, number>,
    users: [] as ResourceRecord[],
    usersLength: 0,
  }),
  (into) => ({
    fetchVideoStats: into((video: Video) => [`${pathOf(video)}/stats`], { videoStats: meta }),
    fetchVideoDetails: into((video: Video) => [pathOf(video)], { videoDetails: records('videos') }),
    fetchWatchedExcerpts: into((video: Video) => [`${pathOf(video)}/watched_excerpts`], {
      watchedExcerpts: (document) => document.meta?.watched_excerpts as never,
    }),
    fetchVideoUsers: into(
      ({ parameters, filters }: { parameters: Video; filters: Query }) => [
        `${pathOf(parameters)}/users`,
        filters,
      ],
      { users: records('users'), usersLength: (document) => Number(document.meta?.total_count ?? 0) },
    ),
  }),
)

/** How far people have watched one video. */
export default {
  ...report,
  actions: {
    ...report.actions,
    /** Resolves when all of it is there. */
    async requestChannelVideoReports({ dispatch }: ModuleContext, video: Video): Promise<void> {
      const place = 'reports/general/channelsVideo'
      await Promise.all([
        dispatch(`${place}/fetchVideoStats`, video, { root: true }),
        dispatch(`${place}/fetchVideoDetails`, video, { root: true }),
        dispatch(`${place}/fetchWatchedExcerpts`, video, { root: true }),
      ])
    },
  },
}
