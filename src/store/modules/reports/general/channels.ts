import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { Query } from '@/services/http'
import { readResource, type ResourceRecord } from '@/services/jsonApi'
import { growList, readOn, startList, type PagedList } from '../../../pagedList'
import { meta, records, reportModule } from '../../../reportModule'
import type { ModuleContext } from '../../../typing'

interface ChannelsHeader {
  total_channels?: number
  total_media?: number
  total_participants?: number
  viewed?: number
  unfinished?: number
  finished?: number
}

const report = reportModule(
  () => ({
    headerData: {} as ChannelsHeader,
    channels: [] as ResourceRecord[],
    /** Those of the channel that is unfolded. */
    channelVideos: startList() as PagedList<ResourceRecord>,
  }),
  (into) => ({
    fetchHeaderData: into(({ params }: { params?: Query }) => ['reports/channels/stats', params], {
      headerData: meta,
    }),
    fetchChannels: into(({ params }: { params?: Query }) => ['reports/channels', params], {
      channels: records('channels'),
    }),
  }),
)

type State = ReturnType<typeof report.state>

const mutations = {
  ...report.mutations,
  growList,
  resetChannelVideos: (state: State) => void (state.channelVideos = startList()),
}

/** Who watches the channels. */
export default {
  ...report,
  mutations,
  actions: {
    ...report.actions,
    fetchChannelVideos: (
      context: ModuleContext<State, object, typeof mutations>,
      channelId: number | string,
    ): Promise<ResourceRecord[]> =>
      readOn(
        context,
        context.state.channelVideos,
        10,
        (page) =>
          apiClient.get(path`reports/channels/${channelId}/videos`, {
            include: 'publisher',
            'fields[users]': 'name',
            page,
          }),
        (result) => readResource<ResourceRecord[]>(result, 'videos')!,
      ),
  },
}
