import { lostChannelText, type Channel, type ChannelAddress, type ChannelForm } from '@/domain/channels'
import type { Person } from '@/domain/people'
import { videoIdOf, type VideoRecord } from '@/domain/videos'
import { sameId } from '@/helpers/ids'
import { latest, type Latest } from '@/helpers/latest'
import { path } from '@/helpers/path'
import { apiClient, atInstitution } from '@/services/clients'
import { ErrorForUser, reportFault } from '@/services/failures'
import type { HttpResult, Query, RequestOptions } from '@/services/http'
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
  channel: ChannelAddress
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

/** The list, as it is read anew. */
const listReads = latest()

const mutations = {
  growList(state: State, growth: Parameters<typeof growList<Channel>>[1]) {
    growList(state, growth)
    listReads.change()
  },
  /** From the first one on. */
  restartChannels: (state: State) => void (state.channels = startList()),
  setMyAdminChannels: (state: State, channels: Channel[]) => void (state.myAdminChannels = channels),
  setChannelDetail: (state: State, channel?: Channel) => void (state.channel = channel),
  /** In place of those that the list holds. */
  setChannels: ({ channels }: State, list: PagedList<Channel>) => void Object.assign(channels, list),
  /** What has become different, wherever it is shown. */
  changeChannel(state: State, [id, changes]: [number, Partial<Channel>]) {
    for (const held of recordsOf(state, id)) Object.assign(held, changes)
    listReads.change()
  },
  removeChannel({ channels }: State, id: number) {
    channels.items = channels.items.filter((channel) => channel.id !== id)
    listReads.change()
  },
  /** A page that shows it leads away. */
  loseChannel({ channel }: State, { id, slug }: ChannelAddress) {
    if (channel?.slug === slug && (id === undefined || channel.id === id)) channel.isLost = true
  },
  setChannelFollowing(state: State, { channelId, isFollowing }: { channelId: number; isFollowing: boolean }) {
    for (const channel of recordsOf(state, channelId)) {
      if (Boolean(channel.following) === isFollowing) continue
      channel.following = isFollowing
      channel.subscriptionsCount = Math.max(0, (channel.subscriptionsCount ?? 0) + (isFollowing ? 1 : -1))
    }
    listReads.change()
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
  removeMediaFromTimeline({ timelines, previews }: State, { channel: { slug }, mediumId }: Place) {
    for (const held of [timelines, previews])
      if (held[slug]) held[slug] = held[slug].filter((video) => video.mediumId !== mediumId)
    noteChange()
  },
}

const channelPath = (slug: string) => path`channels/${slug}`
const read = (result: HttpResult) => readResource<Channel>(result, 'channels')!

/**
 * The channel that stands at an address, if it is the one that is meant. Whatever writes into a channel asks before: the
 * server knows them by their slugs alone.
 */
async function find(
  { state, commit, dispatch }: Context,
  { id, slug }: ChannelAddress,
  options?: RequestOptions,
): Promise<Channel> {
  const result = await apiClient.get(channelPath(slug), {}, options)
  if (!result.ok && !isDeleted(result)) throw result
  const found = result.ok ? read(result) : undefined
  if (found && (id === undefined || sameId(found.id, id))) return found
  commit('loseChannel', { id, slug })
  const isListed = state.channels.items.some(
    (one) => one.slug === slug && (id === undefined || one.id === id),
  )
  if (isListed) dispatch('refreshChannels').catch(reportFault)
  throw Object.assign(new ErrorForUser(lostChannelText), { status: 404 })
}

/** Where something of a channel isn't found, the channel itself may be gone: then the failure says so. */
async function within<T>(context: Context, slug: string, reading: Promise<T>): Promise<T> {
  try {
    return await reading
  } catch (failure) {
    if (isDeleted(failure)) await find(context, { slug })
    throw failure
  }
}

async function fetchVideos(context: Context, list: VideoList, slug: string, query?: Query) {
  const request = () =>
    ask(apiClient.get(`${channelPath(slug)}/timeline`, { include: 'publisher,channel', ...query }))
  const [result, isNewest] = await within(context, slug, (reads[list + slug] ??= latest()).read(request))
  const videos = readResource<VideoRecord[]>(result, 'media')!
  if (isNewest) {
    context.commit('setChannelVideos', { list, slug, videos })
    const place = { type: 'channel', id: slug, data: { channelId: videos[0]?.$channel?.id } } as const
    context.dispatch('clearBelatedUploads', { ...place, videoIds: videos.map(videoIdOf) })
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

const fetchFollowers = fetchInto(mutations, 'setChannelFollowers', 'users', (slug: string) => [
  `${channelPath(slug)}/followers`,
])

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

    /** Those that the list holds, as they are by now: whoever reads it keeps the place. */
    async refreshChannels({ state, commit }: Context): Promise<void> {
      const list = state.channels
      if (!list.items.length) return
      const request = () => {
        const size = Math.ceil(list.items.length / PAGE) * PAGE
        return ask(apiClient.get('channels', { page: { size, number: 1 } }))
      }
      const [result, isNewest] = await listReads.read(request)
      if (!isNewest || state.channels !== list) return
      const { links, meta } = result.data
      const hasMore = Boolean(links?.next) || Number(meta?.total_pages ?? 0) > 1
      commit('setChannels', { items: readResource<Channel[]>(result, 'channels')!, hasMore })
    },

    fetchChannelsICanAdmin: fetchInto(mutations, 'setMyAdminChannels', 'channels', () => [
      'channels/my_admin_channels',
    ]),

    fetchChannelDetail: fetchInto(mutations, 'setChannelDetail', 'channels', (slug: string) => [
      channelPath(slug),
    ]),

    /** As it stands now, wherever it is shown. Says so where it is gone, or stands elsewhere. */
    async readChannel(context: Context, address: ChannelAddress): Promise<Channel> {
      const channel = await find(context, address)
      context.commit('changeChannel', [channel.id, channel])
      return channel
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

    fetchChannelFollowers: (context: Context, slug: string) =>
      within(context, slug, fetchFollowers(context, slug)),

    async followChannel(context: Context, { id, slug }: Pick<Channel, 'id' | 'slug'>): Promise<void> {
      await find(context, { id, slug })
      await send(apiClient.post(`${channelPath(slug)}/subscribe`))
      context.commit('setChannelFollowing', { channelId: id, isFollowing: true })
    },
    async unfollowChannel(context: Context, { id, slug }: Pick<Channel, 'id' | 'slug'>): Promise<void> {
      await find(context, { id, slug })
      await send(apiClient.post(`${channelPath(slug)}/unsubscribe`))
      context.commit('setChannelFollowing', { channelId: id, isFollowing: false })
    },

    /** An upload can end long after its channel was left: it says itself where it belongs. */
    async saveChannelVideos(
      context: Context,
      { relationshipId, newRelationship, data: place, institutionId }: Attachment,
    ): Promise<HttpResult> {
      const { state, getters, dispatch } = context
      const slug = String(relationshipId)
      const id = place?.channelId as number | undefined
      if (id !== undefined) await find(context, { id, slug }, atInstitution(institutionId!))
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
    async removeChannelVideo(context: Context, { channel, mediumId }: Place): Promise<void> {
      const { state, commit, dispatch } = context
      const { slug } = channel
      await find(context, channel)
      const reference = JSON.stringify({ type: 'videos', id: mediumId })
      const address = `${channelPath(slug)}/relationships/videos`
      await sendRemoval(apiClient.delete(address, { 'data[]': reference }))
      commit('removeMediaFromTimeline', { channel, mediumId })
      if (state.previews[slug]) dispatch('fetchChannelTimelinePreview', slug).catch(reportFault)
    },

    // Making channels

    createChannel: (_: Context, form: ChannelForm): Promise<HttpResult> =>
      send(apiClient.post('channels', bodyOf(form))),

    /** `oldSlug` is where it stands until then. Resolves with whether the user still sees it. */
    async updateChannel(
      { commit }: Context,
      { id, form, oldSlug }: { id: number; form: ChannelForm; oldSlug: string },
    ): Promise<boolean> {
      await send(apiClient.put(channelPath(oldSlug), bodyOf(form)))
      const { name, slug, description, styleType, styleValue } = form
      commit('changeChannel', [id, { name, slug, description, styleType: styleType || null, styleValue }])
      // Who looks after it and who sees it by now, only the server says: the user may have been the last who did.
      const result = await apiClient.get(channelPath(slug))
      if (result.ok) commit('changeChannel', [id, read(result)])
      else if (isDeleted(result)) commit('removeChannel', id)
      return !isDeleted(result)
    },

    async deleteChannel(context: Context, { id, slug }: Pick<Channel, 'id' | 'slug'>): Promise<void> {
      await find(context, { id, slug })
      await sendRemoval(apiClient.delete(channelPath(slug)))
      context.commit('removeChannel', id)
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
