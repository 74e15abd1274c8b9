import type { Channel, ChannelForm } from '@/domain/channels'
import type { Person } from '@/domain/people'
import { videoIdOf, type VideoRecord } from '@/domain/videos'
import { sameId } from '@/helpers/ids'
import { latest, type Latest } from '@/helpers/latest'
import { path } from '@/helpers/path'
import { apiClient, atInstitution } from '@/services/clients'
import { ErrorForUser, reportFault } from '@/services/failures'
import type { HttpResult, Query } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { fetchInto } from '../fetchInto'
import { growList, readOn, startList, type PagedList } from '../pagedList'
import { ask, send } from '../send'
import { isDeleted, sendRemoval } from '../sharedRecords'
import type { RootContext } from '../typing'
import { attachActions, type Attachment } from './videoUpload/attachVideos'

type Id = number | string

/** All videos of a channel, and the newest ones, which its row of the list shows. */
type VideoList = 'timelines' | 'previews'

interface State extends Record<VideoList, Record<string, VideoRecord[]>> {
  channels: PagedList<Channel>
  myAdminChannels: Pick<Channel, 'id' | 'name'>[]
  /** The one that is open. */
  channel?: Channel
  /** The newest videos of all channels that the user follows. */
  followedTimeline: VideoRecord[]
  followers: Person[]
}

type Context = RootContext<State>

/** Which video of which channel. */
interface Place {
  channelSlug: string
  mediumId: number
}

const PAGE = 8
/** A row shows four. */
const PREVIEW = 4

/** Wherever it is shown: a list holds each channel once, and the open one is a record of its own. */
const recordsOf = ({ channels, channel }: State, id: number) =>
  [...channels.items, channel].filter((one): one is Channel => one !== undefined && one.id === id)

/** Of each list of videos. What changes meanwhile, an answer on its way doesn't know of. */
const reads: Record<string, Latest> = {}
const noteChange = () => Object.values(reads).forEach((read) => read.change())

const mutations = {
  growList,
  /** From the first one on. */
  restartChannels: (state: State) => void (state.channels = startList()),
  setMyAdminChannels: (state: State, channels: Channel[]) => void (state.myAdminChannels = channels),
  setChannelDetail: (state: State, channel?: Channel) => void (state.channel = channel),
  /** What has become different, wherever it is shown. */
  changeChannel({ channels, channel }: State, [slug, changes]: [string, Partial<Channel>]) {
    for (const held of [...channels.items, channel]) if (held?.slug === slug) Object.assign(held, changes)
  },
  removeChannel({ channels }: State, slug: string) {
    channels.items = channels.items.filter((channel) => channel.slug !== slug)
  },
  setChannelFollowing(state: State, { channelId, isFollowing }: { channelId: number; isFollowing: boolean }) {
    for (const channel of recordsOf(state, channelId)) {
      if (Boolean(channel.following) === isFollowing) continue
      channel.following = isFollowing
      channel.subscriptionsCount = Math.max(0, (channel.subscriptionsCount ?? 0) + (isFollowing ? 1 : -1))
    }
  },
  setChannelVideos: (
    state: State,
    { list, slug, videos }: { list: VideoList; slug: string; videos: VideoRecord[] },
  ) => void (state[list][slug] = videos),
  setFollowedTimeline: (state: State, videos: VideoRecord[]) => void (state.followedTimeline = videos),
  setChannelFollowers: (state: State, followers: Person[]) => void (state.followers = followers),
  resetChannelStore: (state: State) =>
    void Object.assign(state, { channel: undefined, timelines: {}, followers: [] }),

  // Videos

  /** One video can stand in several channels. */
  editMediaFromTimeline(
    { timelines, previews }: State,
    { mediumId, ...change }: Partial<Omit<VideoRecord, 'mediumId'>> & { mediumId: Id },
  ) {
    const all = [timelines, previews].flatMap((held) => Object.values(held).flat())
    for (const video of all) if (sameId(videoIdOf(video), mediumId)) Object.assign(video, change)
    noteChange()
  },
  removeMediaFromTimeline({ timelines, previews }: State, { channelSlug, mediumId }: Place) {
    for (const held of [timelines, previews])
      if (held[channelSlug])
        held[channelSlug] = held[channelSlug].filter((video) => video.mediumId !== mediumId)
    noteChange()
  },
}

const channelPath = (slug: string) => path`channels/${slug}`
const read = (result: HttpResult) => readResource<Channel>(result, 'channels')!

async function fetchVideos({ commit, dispatch }: Context, list: VideoList, slug: string, query?: Query) {
  const request = () =>
    ask(apiClient.get(`${channelPath(slug)}/timeline`, { include: 'publisher,channel', ...query }))
  const [result, isNewest] = await (reads[list + slug] ??= latest()).read(request)
  const videos = readResource<VideoRecord[]>(result, 'media')!
  if (isNewest) {
    commit('setChannelVideos', { list, slug, videos })
    dispatch('clearBelatedUploads', { type: 'channel', id: slug, videoIds: videos.map(videoIdOf) })
  }
  return videos
}

/** The record that the server takes is flat, and keeps its own names. */
const bodyOf = (form: ChannelForm) => ({
  name: form.name,
  slug: form.slug,
  description: form.description,
  style_type: form.styleType,
  style_value: form.styleValue,
  admin_type: form.adminType,
  access_type: form.accessType,
  channel_admin_ids: form.admins.map(({ id }) => String(id)),
  channel_invitee_ids: form.invitees.map(({ id }) => String(id)),
})

/** Where a channel is gone, it may as well have another address by now. A list that still has it there begins anew. */
function explainRefusal({ state, commit }: Context, slug: string, result: HttpResult) {
  if (!isDeleted(result)) return result
  if (state.channels.items.some((channel) => channel.slug === slug)) commit('restartChannels')
  const text = 'Este canal foi excluído por outra pessoa, ou mudou de endereço.'
  return Object.assign(new ErrorForUser(text), { status: result.status })
}

attachActions.saveChannelVideos = (dispatch, attachment) => dispatch('saveChannelVideos', attachment)

/** The channels in which an institution publishes its videos. */
export default {
  belongsTo: 'institution' as const,

  state: (): State => ({
    channels: startList(),
    myAdminChannels: [],
    channel: undefined,
    timelines: {},
    previews: {},
    followedTimeline: [],
    followers: [],
  }),

  getters: {
    getChannels: ({ channels }: State) => channels,
    getMyAdminChannels: ({ myAdminChannels }: State) => myAdminChannels,
    getChannelDetail: ({ channel }: State) => channel,
    getChannelTimelineBySlug:
      ({ timelines }: State) =>
      (slug: string): VideoRecord[] =>
        timelines[slug] ?? [],
    /** The newest ones of a channel. */
    getChannelPreview:
      ({ previews }: State) =>
      (slug: string): VideoRecord[] =>
        (previews[slug] ?? []).slice(0, PREVIEW),
    getFollowedTimeline: ({ followedTimeline }: State) => followedTimeline,
    getChannelFollowers: ({ followers }: State) => followers,
  },

  mutations,

  actions: {
    /** The next page of the list. */
    fetchChannels: (context: Context): Promise<Channel[]> =>
      readOn(
        { commit: context.commit as never },
        context.state.channels,
        PAGE,
        (page) => apiClient.get('channels', { page }),
        (result) => readResource<Channel[]>(result, 'channels')!,
      ),

    fetchChannelsICanAdmin: fetchInto(mutations, 'setMyAdminChannels', 'channels', () => [
      'channels/my_admin_channels',
    ]),

    fetchChannelDetail: fetchInto(mutations, 'setChannelDetail', 'channels', (slug: string) => [
      channelPath(slug),
    ]),

    /** As it stands now, for whoever changes it: nothing that is shown changes. */
    async readChannel(context: Context, slug: string): Promise<Channel> {
      const result = await apiClient.get(channelPath(slug))
      if (!result.ok) throw explainRefusal(context, slug, result)
      return read(result)
    },

    fetchChannelTimeline: (context: Context, slug: string): Promise<VideoRecord[]> =>
      fetchVideos(context, 'timelines', slug),

    /** One more than a row shows: it moves up when another one is removed. */
    fetchChannelTimelinePreview: (context: Context, slug: string): Promise<VideoRecord[]> =>
      fetchVideos(context, 'previews', slug, { page: { size: PREVIEW + 1 } }),

    fetchFollowedTimeline: fetchInto(mutations, 'setFollowedTimeline', 'media', () => [
      'channels/followed_timeline',
      { include: 'publisher,channel' },
    ]),

    fetchChannelFollowers: fetchInto(mutations, 'setChannelFollowers', 'users', (slug: string) => [
      `${channelPath(slug)}/followers`,
    ]),

    async followChannel({ commit }: Context, { id, slug }: Pick<Channel, 'id' | 'slug'>): Promise<void> {
      await send(apiClient.post(`${channelPath(slug)}/subscribe`))
      commit('setChannelFollowing', { channelId: id, isFollowing: true })
    },
    async unfollowChannel({ commit }: Context, { id, slug }: Pick<Channel, 'id' | 'slug'>): Promise<void> {
      await send(apiClient.post(`${channelPath(slug)}/unsubscribe`))
      commit('setChannelFollowing', { channelId: id, isFollowing: false })
    },

    /** An upload can end long after its channel was left: it says itself where it belongs. */
    async saveChannelVideos(
      { state, getters, dispatch }: Context,
      { relationshipId, newRelationship, institutionId }: Attachment,
    ): Promise<HttpResult> {
      const slug = String(relationshipId)
      const data = [newRelationship].flat().map(({ id }) => ({ type: 'videos', id }))
      const address = `${channelPath(slug)}/relationships/videos`
      const result = await send(apiClient.post(address, { data }, atInstitution(institutionId!)))
      // Another institution can have a channel of that name.
      if (!sameId(getters.getCurrentInstitution.id, institutionId)) return result
      noteChange()
      if (state.timelines[slug]) dispatch('fetchChannelTimeline', slug).catch(reportFault)
      if (state.previews[slug]) dispatch('fetchChannelTimelinePreview', slug).catch(reportFault)
      return result
    },

    /** It stays in the portfolio of whoever has published it. */
    async removeChannelVideo(
      { state, commit, dispatch }: Context,
      { channelSlug, mediumId }: Place,
    ): Promise<void> {
      const reference = JSON.stringify({ type: 'videos', id: mediumId })
      const address = `${channelPath(channelSlug)}/relationships/videos`
      await sendRemoval(apiClient.delete(address, { 'data[]': reference }))
      commit('removeMediaFromTimeline', { channelSlug, mediumId })
      if (state.previews[channelSlug]) dispatch('fetchChannelTimelinePreview', channelSlug).catch(reportFault)
    },

    // Making channels

    createChannel: (_: Context, form: ChannelForm): Promise<HttpResult> =>
      send(apiClient.post('channels', bodyOf(form))),

    /** `oldSlug` is where it stands until then. */
    async updateChannel(
      { commit }: Context,
      { form, oldSlug }: { form: ChannelForm; oldSlug: string },
    ): Promise<void> {
      await send(apiClient.put(channelPath(oldSlug), bodyOf(form)))
      const { name, slug, description, styleType, styleValue } = form
      commit('changeChannel', [
        oldSlug,
        { name, slug, description, styleType: styleType || null, styleValue },
      ])
      // Who looks after it and who sees it by now, only the server says: the user may have been the last who did.
      const result = await apiClient.get(channelPath(slug))
      if (result.ok) commit('changeChannel', [slug, read(result)])
      else if (isDeleted(result)) commit('removeChannel', slug)
    },

    async deleteChannel(context: Context, slug: string): Promise<void> {
      const result = await apiClient.delete(channelPath(slug))
      if (!result.ok) throw explainRefusal(context, slug, result)
      context.commit('removeChannel', slug)
    },

    /** An address for a name that no other channel has. */
    async fetchSlug(_: Context, title: string): Promise<string> {
      const { data } = await ask(apiClient.get('channels/create_slug', { title }))
      return String([data.data ?? []].flat()[0]?.attributes?.slug ?? '')
    },

    /** Whether another channel has it. */
    async isSlugTaken(_: Context, slug: string): Promise<boolean> {
      const result = await apiClient.get('channels/check_slug_available', { slug })
      if (!result.ok && result.status !== 226) throw result
      return result.status === 226
    },
  },
}
