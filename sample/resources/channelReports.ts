/*
 * Reports how far the participants of a channel have got with its videos. A video is divided into
 * excerpts, and all views of one person are merged into one list of yes or no for each excerpt;
 * the counts of viewed, unfinished and finished come from these lists. Reports on a single video
 * build a full viewer for each participant, while reports on whole channels work with ids and the
 * views that exist, to stay cheap. Both ways end in the same count, so their figures agree. A seed
 * at the end provides the views.
 */
import { planVideoExcerpts } from '../../src/domain/videoWatchStats'
import type { MemberCall } from '../access'
import { groupBy } from '../figures'
import { leaders, Refusal, reply, seed, type Resource, type Row, type World } from '../kit'
import { isPending } from '../standing'
import type { RowOf } from '../tables'
import { isSeenBy, namedBy, type Channel } from './channels'
import { peopleOf, type User } from './people'
import { durationOf } from './videos'

// How the videos of channels are watched. One function gives the viewers of a video: all figures are made of them.

type Place = Readonly<RowOf<'channelVideos'>>

/** Somebody who may watch a video, whether or not they have. */
interface Viewer extends User {
  totalComments: number
  /**
   * Null for somebody without a view.
   */
  lastViewedAt: Date | null
  /** For each excerpt, whether one of their views holds it. */
  watched: readonly boolean[]
}

const countWatched = ({ watched }: Pick<Viewer, 'watched'>) => watched.filter(Boolean).length

/**
 * Used twice below: as `meta` the figures are told, as `hidden` they can be filtered and sorted
 * by.
 */
const figures: Resource<Viewer>['meta'] = {
  totalComments: ({ totalComments }) => totalComments,
  lastViewedAt: ({ lastViewedAt }) => lastViewedAt,
  totalWatchedExcerpts: countWatched,
}

export const channelViewers: Resource<Viewer> = {
  type: 'users',
  attributes: ['name', 'email', 'thumbUrl'],
  hidden: figures,
  meta: figures,
}

/** All who see a channel take part in its videos. */
const participantsOf = (world: World, channel: Readonly<Channel>) =>
  peopleOf(world, { id: channel.institutionId }).filter(
    (user) => isSeenBy(world, channel, user.id) && !isPending(world, user, { id: channel.institutionId }),
  )

/** The same people by their ids, for many channels of an institution: it is looked through once. */
function readParticipants(world: World) {
  // Filled by the first channel asked about and kept for the rest, so one reader must only be
  // given channels of a single institution.
  let everybody: ReadonlySet<number> | undefined
  return (channel: Readonly<Channel>): ReadonlySet<number> => {
    // The channel is passed as if open to everyone; otherwise a first channel with restricted
    // access would narrow the set for all that follow.
    everybody ??= new Set(participantsOf(world, { ...channel, accessType: 'everyone' }).map(({ id }) => id))
    // Open channels get the very same set, not a copy. The totals rely on this to merge them.
    if (channel.accessType === 'everyone') return everybody
    // Being named isn't enough: with 4, 9 and 12 named and only 4 and 12 among everybody, the
    // result is 4 and 12.
    return new Set(namedBy(channel).filter((id) => everybody!.has(id)))
  }
}

/** Of a transmission nobody knows who has seen how much. */
function countExcerpts(world: World, { videoId }: Place): number {
  // Without a duration there are 0 excerpts, so every `watched` list is empty and nobody counts as
  // having viewed or finished.
  const duration = durationOf(world.videos.get(videoId))
  return duration ? planVideoExcerpts(duration).excerptsTotal : 0
}

/**
 * An excerpt counts if any view holds it, so two halves make a whole: views of excerpts 1 and 2
 * and of excerpt 3 complete a video of three. The length comes from the video, so a shorter stored
 * list reads as not watched.
 */
const watchedIn = (views: readonly Readonly<RowOf<'videoViews'>>[], length: number) =>
  Array.from({ length }, (_, index) => views.some(({ excerpts }) => excerpts[index]))

function viewersOf(world: World, place: Place, people: readonly Readonly<User>[]): Viewer[] {
  const length = countExcerpts(world, place)
  // Grouping once spares a search through all views and comments for each person.
  const views = groupBy(world.videoViews.where('placeId', place.id), ({ userId }) => userId)
  const comments = groupBy(world.channelComments.where('placeId', place.id), ({ authorId }) => authorId)
  return people.map((user) => {
    const own = views.get(user.id) ?? []
    // Without views, `Math.max` would give minus infinity and an invalid date, hence the null.
    return {
      ...user,
      totalComments: comments.get(user.id)?.length ?? 0,
      lastViewedAt: own.length ? new Date(Math.max(...own.map(({ createdAt }) => Number(createdAt)))) : null,
      watched: watchedIn(own, length),
    }
  })
}

/**
 * Of three people who have watched 1, 2 and 0 of two excerpts, two have viewed, one has finished
 * and one is unfinished.
 */
function countViewers(viewers: readonly Pick<Viewer, 'watched'>[]) {
  const viewed = viewers.filter((viewer) => countWatched(viewer)).length
  // `every` is true for an empty list. Without the check of the length, everybody would have
  // finished a video that has no excerpts, and `unfinished` would fall below zero.
  const finished = viewers.filter(({ watched }) => watched.length && watched.every(Boolean)).length
  return { viewed, unfinished: viewed - finished, finished }
}

/** The same without a look at those who have watched nothing: there can be tens of thousands of them. */
function countViews(world: World, place: Place, people: ReadonlySet<number>) {
  const length = countExcerpts(world, place)
  // Views of people who no longer take part are left out, as they are where viewers are built from
  // the participants. Those without views would add nothing to any of the counts.
  const views = world.videoViews.where('placeId', place.id).filter(({ userId }) => people.has(userId))
  const byPerson = [...groupBy(views, ({ userId }) => userId).values()]
  return countViewers(byPerson.map((own) => ({ watched: watchedIn(own, length) })))
}

/** What the videos of a channel come to. Whoever has watched three of them counts three times. */
function describeChannel(world: World, channel: Readonly<Channel>, people: ReadonlySet<number>) {
  const places = world.channelVideos.where('channelId', channel.id)
  const counts = places.map((place) => countViews(world, place, people))
  // Adds up one figure over the videos; a channel without videos gets zeros.
  const sum = (key: keyof (typeof counts)[number]) => counts.reduce((total, count) => total + count[key], 0)
  return {
    totalMedia: places.length,
    viewed: sum('viewed'),
    unfinished: sum('unfinished'),
    finished: sum('finished'),
  }
}

leaders.get('reports/channels/stats', ({ world, institution }) => {
  const participantsIn = readParticipants(world)
  const channels = world.channels.where('institutionId', institution.id).map((channel) => {
    const people = participantsIn(channel)
    return { people, ...describeChannel(world, channel, people) }
  })
  // A set of sets: open channels share one object and collapse into a single entry, so the long
  // list of everybody is spread out once and not for each channel. The ids are then united, so a
  // person in several channels counts once, unlike in the sums of views.
  const audiences = new Set(channels.map(({ people }) => people))
  const sum = (key: 'totalMedia' | 'viewed' | 'unfinished' | 'finished') =>
    channels.reduce((total, channel) => total + channel[key], 0)
  return {
    meta: {
      total_channels: channels.length,
      total_media: sum('totalMedia'),
      total_participants: new Set([...audiences].flatMap((people) => [...people])).size,
      viewed: sum('viewed'),
      unfinished: sum('unfinished'),
      finished: sum('finished'),
    },
  }
})

leaders.get('reports/channels', ({ world, institution }) => {
  const participantsIn = readParticipants(world)
  return reply('channels', world.channels.where('institutionId', institution.id), {
    rowMeta: (channel) => {
      const people = participantsIn(channel)
      // Following outlasts the right to see a channel, so followers are counted only while they
      // are participants.
      const followers = world.channelFollowers.where('channelId', channel.id)
      return {
        ...describeChannel(world, channel, people),
        totalParticipants: people.size,
        totalSubscribers: followers.filter(({ userId }) => people.has(userId)).length,
      }
    },
  })
})

type ChannelCall = MemberCall & { params: { channel: string } }

leaders.get('reports/channels/:channel/videos', ({ world, find, params }: ChannelCall) => {
  const channel = find('channels', params.channel)
  const people = readParticipants(world)(channel)
  // Newest first by when the video was put into the channel, not by the video's own date. Equal
  // times fall back to the higher id, which keeps the order stable.
  const places = world.channelVideos
    .where('channelId', channel.id)
    .sort((a, b) => Number(b.createdAt) - Number(a.createdAt) || b.id - a.id)
  // The rows of the answer are videos, but views hang on the place in the channel, so the way back
  // is needed. It finds one because the videos were taken from these places.
  const placeOf = ({ id }: Row) => places.find(({ videoId }) => videoId === id)!
  return reply(
    'videos',
    places.map(({ videoId }) => world.videos.get(videoId)),
    { rowMeta: (video) => countViews(world, placeOf(video), people) },
  )
})

const videoPath = 'reports/channels/:channel/videos/:video'

type VideoCall = ChannelCall & { params: { video: string } }

/**
 * A video is reached only through its place in the channel named in the path. One that exists but
 * stands elsewhere ends with 404, and so does an id that isn't a number, since NaN equals nothing.
 */
function findVideo({ world, find, params }: VideoCall) {
  const channel = find('channels', params.channel)
  const places = world.channelVideos.where('channelId', channel.id)
  const place = places.find(({ videoId }) => videoId === Number(params.video))
  if (!place) throw new Refusal(404)
  return { place, viewers: viewersOf(world, place, participantsOf(world, channel)) }
}

leaders.get(videoPath, (call: VideoCall) => {
  const { place } = findVideo(call)
  return reply('videos', call.world.videos.get(place.videoId), {
    // Zero excerpts are told as null: the number is unknown, not none.
    attributes: () => ({ numberOfExcerpts: countExcerpts(call.world, place) || null }),
  })
})

leaders.get(`${videoPath}/stats`, (call: VideoCall) => {
  const { viewers } = findVideo(call)
  return {
    meta: {
      total_participants: viewers.length,
      total_comments: viewers.reduce((total, { totalComments }) => total + totalComments, 0),
      ...countViewers(viewers),
    },
  }
})

/** How many have watched each: what nobody has seen is left out. */
leaders.get(`${videoPath}/watched_excerpts`, (call: VideoCall) => {
  const { place, viewers } = findVideo(call)
  // Excerpts are told by numbers from 1 while the lists start at 0. Counts of 4, 0 and 1 become `{
  // 1: 4, 3: 1 }`.
  const counts = Array.from({ length: countExcerpts(call.world, place) }, (_, index) => [
    index + 1,
    viewers.filter(({ watched }) => watched[index]).length,
  ])
  return { meta: { watched_excerpts: Object.fromEntries(counts.filter(([, count]) => count)) } }
})

const comparisons: Record<string, (count: number, bound: number) => boolean> = {
  eq: (count, bound) => count === bound,
  gt: (count, bound) => count > bound,
  lt: (count, bound) => count < bound,
}

leaders.get(`${videoPath}/users`, (call: VideoCall) => {
  // Each operator present in the query adds a test, and a viewer must pass all of them: `gt` 2
  // with `lt` 5 leaves those with 3 or 4 excerpts. Without any operator the list of tests is empty
  // and everybody passes.
  const tests = Object.entries(comparisons).flatMap(([operator, fits]) => {
    const bound = call.query.get(`with[_total_watched_excerpts][${operator}]`)
    return bound === null ? [] : (viewer: Viewer) => fits(countWatched(viewer), Number(bound))
  })
  return reply(
    'channelViewers',
    findVideo(call).viewers.filter((viewer) => tests.every((test) => test(viewer))),
  )
})

/** Followers watch most of what comes, others look in now and then. */
seed((world) => {
  for (const place of world.channelVideos.all) {
    const length = countExcerpts(world, place)
    const channel = world.channels.get(place.channelId)
    const followers = world.channelFollowers.where('channelId', channel.id).map(({ userId }) => userId)
    for (const { id: userId, email } of participantsOf(world, channel)) {
      // Worked out from the ids instead of drawn at random, so the same ids give the same views.
      // User 3 and place 2 give 47 and so 7: enough for a follower, who needs less than 8, but not
      // for others, who need less than 2.
      const chance = (userId * 7 + place.id * 13) % 10
      const isWatching = chance < (followers.includes(userId) ? 8 : 2)
      // He has yet to begin.
      if (!length || !isWatching || email?.startsWith('professor@')) continue
      // An odd chance watches to the end. An even one stops after at least one excerpt and never
      // beyond the last: user 10 with 8 excerpts gets 3.
      const end = chance % 2 ? length : 1 + (userId % length)
      // The view is dated between the placing of the video and now, in proportion to the chance: 5
      // is halfway.
      world.videoViews.add({
        userId,
        placeId: place.id,
        watchtime: end * 15,
        excerpts: Array.from({ length }, (_, index) => index < end),
        createdAt: new Date(Number(place.createdAt) + (Date.now() - Number(place.createdAt)) * (chance / 10)),
      })
    }
  }
})
