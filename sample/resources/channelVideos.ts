/*
 * Serves the videos of channels: timelines, adding and removing, favorites, comments and reports
 * of watching. A place joins one video to one channel; `ofVideo` lets the place answer with the
 * video's own fields, while comments and views hang on the place and favorites on the video.
 * Routes reach a channel through `findChannel` or `channelsSeen`, so what a user can't see is
 * refused or left out before anything is written.
 */
import { check, members, Refusal, reply, textOf, type Resource, type Row, type World } from '../kit'
import type { Read } from '../resource'
import type { RowOf } from '../tables'
import {
  channelsSeen,
  findChannel,
  followersOf,
  isRunBy,
  removePlace,
  type Channel,
  type ChannelCall,
} from './channels'
import { tell } from './notifications'
import { durationOf, findOwnVideo, videos } from './videos'

/** A video's place in a channel. */
interface Place extends Row {
  channelId: number
  videoId: number
  /** When it was added. */
  createdAt: Date
}

interface Comment extends Row {
  placeId: number
  authorId: number
  text: string
  createdAt: Date
}

/**
 * Turns a reader written for videos into one for places: it fetches the video and hands it on with
 * the same context.
 */
const ofVideo =
  (read: Read<RowOf<'videos'>, unknown>): Read<Place, unknown> =>
  ({ videoId }, context) =>
    read(context.world.videos.get(videoId), context)

const isFavorite = (world: World, userId: number | undefined, videoId: number) =>
  world.favorites.where('videoId', videoId).some((favorite) => favorite.userId === userId)

/** What a timeline tells of a place: the video, the place and the entry itself go by three different ids. */
export const channelVideos: Resource<Place> = {
  type: 'media',
  // Keeps the entry's id apart from the place's: place 501 goes out as 1501, while
  // `mediumMediumableId` still says 501, which is what the route for views expects.
  wireId: ({ id }) => id + 1000,
  attributes: ['createdAt'],
  computed: {
    mediumId: ({ videoId }) => videoId,
    mediumMediumableId: ({ id }) => id,
    title: ofVideo(({ title }) => title),
    description: ofVideo(({ description }) => description),
    duration: ofVideo(durationOf),
    scheduledAt: ofVideo(({ scheduledAt }) => scheduledAt),
    available: ofVideo(videos.computed!.available),
    url: ofVideo(videos.computed!.url),
    thumbUrl: ofVideo(videos.computed!.thumbUrl),
    multiRez: ofVideo(videos.computed!.multiRez),
    /** Nobody marks what is their own. */
    favorite: ({ videoId }, { world, user }) =>
      world.videos.get(videoId).userId === user?.id ? undefined : isFavorite(world, user?.id, videoId),
  },
  meta: { mediumType: ofVideo(videos.meta!.mediumType) },
  relations: {
    channel: { one: 'channels', by: 'channelId' },
    publisher: {
      one: 'users',
      of: ({ videoId }, { world }) => world.users.find(world.videos.get(videoId).userId),
    },
    comments: { many: 'channelComments', by: 'placeId' },
  },
}

export const channelComments: Resource<Comment> = {
  type: 'comments',
  attributes: ['text', 'createdAt'],
  relations: { author: { one: 'users', by: 'authorId' } },
}

/** From the newest to the oldest. */
const timelineOf = (world: World, channels: readonly Readonly<Channel>[]) =>
  channels
    .flatMap(({ id }) => world.channelVideos.where('channelId', id))
    .sort((a, b) => Number(b.createdAt) - Number(a.createdAt) || b.id - a.id)

// Entries of equal date are ordered by the higher place id first, so the result doesn't depend on
// the order of the table.
members.get('channels/:channel/timeline', (call) =>
  reply('channelVideos', timelineOf(call.world, [findChannel(call)])),
)

/** The latest of all channels that the user follows. */
members.get('channels/followed_timeline', (call) => {
  // May hold channels that the user can no longer see, since losing access doesn't delete the
  // follower row; the filter below drops them.
  const followed = call.world.channelFollowers.where('userId', call.user.id).map(({ channelId }) => channelId)
  const channels = channelsSeen(call).filter(({ id }) => followed.includes(id))
  // Cut after all channels are merged and sorted, so one busy channel can fill all 20 entries.
  return reply('channelVideos', timelineOf(call.world, channels).slice(0, 20), { include: ['channel'] })
})

/** Each once; those who follow the channel hear of what is new. */
members.post('channels/:channel/relationships/videos', (call) => {
  const { world, documents, institution, user, body } = call
  const channel = findChannel(call)
  if (!isRunBy(channel, user.id)) throw new Refusal(403)
  // All ids are looked up before the first is added, so a refusal for one of them leaves the
  // channel as it was.
  const added = (body as { data: { id: string }[] }).data.map(({ id }) => findOwnVideo(call, id))
  for (const { id: videoId, title } of added) {
    // Read again on each pass, so that an id sent twice finds the place added the first time and
    // neither adds nor notifies again.
    const places = world.channelVideos.where('channelId', channel.id)
    if (places.some((place) => place.videoId === videoId)) continue
    world.channelVideos.add({ channelId: channel.id, videoId, createdAt: new Date() })
    const { name: channelName, slug: channelSlug } = channel
    const payload = { videoName: title, videoId, channelName, channelSlug }
    for (const follower of followersOf(world, channel))
      if (follower.id !== user.id)
        tell(documents, follower, {
          institutionId: institution.id,
          type: 'available_video_notification',
          role: 'mentored',
          payload,
        })
  }
})

/** By whoever published it. */
members.delete('channels/:channel/relationships/videos', (call) => {
  const { world, query, user } = call
  // Each `data[]` in the query is a JSON text of its own: `{"id":"7"}` becomes 7. Ids that aren't
  // in the channel match no place and are passed over.
  const leaving = query.getAll('data[]').map((text) => Number(JSON.parse(text).id))
  const places = world.channelVideos
    .where('channelId', findChannel(call).id)
    .filter(({ videoId }) => leaving.includes(videoId))
  // One video of somebody else refuses the whole request, before any place is removed.
  if (places.some(({ videoId }) => world.videos.get(videoId).userId !== user.id)) throw new Refusal(403)
  for (const place of places) removePlace(world, place)
})

const videoPath = 'channels/:channel/videos/:video'

/**
 * The path carries the video's id, not the place's; one that is missing from this channel gives
 * 404 even if the video exists.
 */
function findPlace(call: ChannelCall & { params: { video: string } }) {
  const places = call.world.channelVideos.where('channelId', findChannel(call).id)
  const place = places.find(({ videoId }) => videoId === Number(call.params.video))
  if (!place) throw new Refusal(404)
  return place
}

/** As far as the user still sees them in a channel. */
members.get('favorites', (call) => {
  const { world, user } = call
  const seen = channelsSeen(call).map(({ id }) => id)
  // Favorites belong to videos, so one visible channel holding the video is enough. Hidden ones
  // keep their row and come back when access does.
  const ids = world.favorites
    .where('userId', user.id)
    .map(({ videoId }) => videoId)
    .filter((id) =>
      world.channelVideos.where('videoId', id).some(({ channelId }) => seen.includes(channelId)),
    )
  return reply(
    'videos',
    ids.map((id) => world.videos.get(id)),
  )
})

members.post(`${videoPath}/favorite`, (call) => {
  const { world, user } = call
  const { videoId } = findPlace(call)
  // Matches the `favorite` field, which is left undefined for the user's own videos.
  if (world.videos.get(videoId).userId === user.id) throw new Refusal(422)
  if (!isFavorite(world, user.id, videoId)) world.favorites.add({ userId: user.id, videoId })
})

members.delete(`${videoPath}/favorite`, (call) => {
  const { world, user } = call
  for (const favorite of world.favorites.where('videoId', findPlace(call).videoId))
    if (favorite.userId === user.id) world.favorites.remove(favorite)
})

members.get(`${videoPath}/comments`, (call) =>
  reply('channelComments', call.world.channelComments.where('placeId', findPlace(call).id)),
)

members.post(`${videoPath}/comments`, (call) => {
  const { world, user, attributes } = call
  const { id: placeId } = findPlace(call)
  const text = textOf(attributes.text)
  check(text, 'text', 'blank')
  const comment = { placeId, authorId: user.id, text, createdAt: new Date() }
  return reply('channelComments', world.channelComments.add(comment))
})

members.delete(`${videoPath}/comments/:comment`, (call) => {
  const { world, user, params } = call
  const own = { placeId: findPlace(call).id, authorId: user.id }
  world.channelComments.remove(world.channelComments.get(params.comment, own))
})

/** Tests read from the table what players send. */
members.post('medium_mediumables/:place/video_views', (call) => {
  const { world, user, params, attributes } = call
  // This is the place's own id, such as 501. The channel comes from the row, so access can only be
  // checked after the lookup.
  const { id: placeId, channelId } = world.channelVideos.get(params.place, {})
  if (!channelsSeen(call).some(({ id }) => id === channelId)) throw new Refusal(404)
  const { watchtime, excerpts } = attributes
  // Zero and an empty list pass; a fraction or a number sent as text doesn't.
  if (!Number.isInteger(watchtime) || !Array.isArray(excerpts)) throw new Refusal(422)
  world.videoViews.add({
    userId: user.id,
    placeId,
    watchtime: Number(watchtime),
    excerpts,
    createdAt: new Date(),
  })
})
