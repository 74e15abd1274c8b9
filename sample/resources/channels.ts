/*
 * Decides who sees a channel, who runs it and who may change it, and serves the routes that list,
 * follow, save and delete channels. `channelsSeen` narrows the table to what the user may see,
 * `findChannel` picks one of these by slug, and routes that work on a single channel start from
 * it, directly or through `findChanging`. Saves pass through `readChannel`, which checks the
 * fields and resolves people, before a row is added or updated. Deleting clears the rows that hang
 * on a channel before the channel itself.
 */
import type { MemberCall } from '../access'
import {
  check,
  isMaker,
  members,
  moderators,
  Refusal,
  reply,
  textOf,
  type Resource,
  type Row,
  type World,
} from '../kit'
import { readAttributes } from '../router'
import { isBlocked } from '../standing'

export interface Channel extends Row {
  institutionId: number
  /** Its address in paths and links. */
  slug: string
  name: string
  description: string
  styleType: 'color' | 'custom' | 'gallery'
  styleValue: string
  makerId: number
  adminType: 'me' | 'everyone' | 'invitees'
  accessType: 'everyone' | 'invitees'
  /** Both are empty unless the type is "invitees". */
  adminIds: readonly number[]
  inviteeIds: readonly number[]
}

interface Follower extends Row {
  channelId: number
  userId: number
}

/** To whom a private channel is open. */
export const namedBy = ({ makerId, adminIds, inviteeIds }: Readonly<Channel>) => [
  makerId,
  ...adminIds,
  ...inviteeIds,
]

/** A private channel by its maker and by all who were invited, whatever for; a public one by the whole institution. */
export const isSeenBy = (world: World, channel: Readonly<Channel>, userId: number) =>
  !isBlocked(world, { id: userId }, { id: channel.institutionId }) &&
  (channel.accessType === 'everyone' || namedBy(channel).includes(userId))

/** Who fills it, among those who see it. */
export function isRunBy({ adminType, makerId, adminIds }: Readonly<Channel>, userId: number): boolean {
  // With 'invitees' only the listed ids count, so a maker who isn't listed doesn't run the
  // channel. Whether the user sees it isn't asked here: 'everyone' is true for any id, so routes
  // take the channel from `findChannel` or `channelsSeen` first.
  return adminType === 'everyone' || (adminType === 'me' ? [makerId] : adminIds).includes(userId)
}

/** Those who still see it. */
export const followersOf = (world: World, channel: Readonly<Channel>) =>
  world.channelFollowers
    .where('channelId', channel.id)
    .filter(({ userId }) => isSeenBy(world, channel, userId))
    .map(({ userId }) => world.users.get(userId))

const isFollowing = (world: World, channel: Row, userId?: number) =>
  world.channelFollowers.where('channelId', channel.id).some((follower) => follower.userId === userId)

/** Those of the people who haven't been removed from the institution. */
const stayed = (world: World, { institutionId }: Channel, ids: readonly number[]) =>
  ids
    .filter((id) => world.roles.where('userId', id).some((role) => role.institutionId === institutionId))
    .map((id) => world.users.get(id))

export const channels: Resource<Channel> = {
  attributes: ['name', 'slug', 'description', 'styleType', 'styleValue', 'adminType', 'accessType'],
  computed: {
    following: (channel, { world, user }) => isFollowing(world, channel, user?.id),
    // Counts through `followersOf`, so a follower who lost access drops out though the row
    // remains.
    subscriptionsCount: (channel, { world }) => followersOf(world, channel).length,
    isChannelAdmin: (channel, { user }) => user !== undefined && isRunBy(channel, user.id),
  },
  /** By this word reports sort them. */
  hidden: { channelName: ({ name }) => name },
  relations: {
    admins: { many: 'users', of: (channel, { world }) => stayed(world, channel, channel.adminIds) },
    invitees: { many: 'users', of: (channel, { world }) => stayed(world, channel, channel.inviteeIds) },
  },
}

export const channelFollowers: Resource<Follower> = { attributes: [] }

/** Those that the user sees, from the newest to the oldest. */
export const channelsSeen = ({ world, institution, user }: MemberCall) =>
  world.channels
    .where('institutionId', institution.id)
    .filter((channel) => isSeenBy(world, channel, user.id))
    .reverse()

export type ChannelCall = MemberCall & { params: { channel: string } }

/** What somebody doesn't see isn't there. */
export function findChannel(call: ChannelCall): Readonly<Channel> {
  const found = channelsSeen(call).find(({ slug }) => slug === call.params.channel)
  if (!found) throw new Refusal(404)
  return found
}

members.get('channels', (call) => reply('channels', channelsSeen(call)))

members.get('channels/my_admin_channels', (call) =>
  reply(
    'channels',
    channelsSeen(call).filter((channel) => isRunBy(channel, call.user.id)),
  ),
)

members.get('channels/:channel', (call) =>
  reply('channels', findChannel(call), { include: ['admins', 'invitees'] }),
)

members.get('channels/:channel/followers', (call) =>
  reply('users', followersOf(call.world, findChannel(call))),
)

members.post('channels/:channel/subscribe', (call) => {
  const { world, user } = call
  const { id: channelId } = findChannel(call)
  if (!isFollowing(world, { id: channelId }, user.id))
    world.channelFollowers.add({ channelId, userId: user.id })
})

members.post('channels/:channel/unsubscribe', (call) => {
  const { world, user } = call
  for (const follower of world.channelFollowers.where('channelId', findChannel(call).id))
    if (follower.userId === user.id) world.channelFollowers.remove(follower)
})

/**
 * `own` is the channel being saved, which may keep its slug; other institutions may use the same
 * one.
 */
const isTaken = (world: World, institution: Row, slug: string, own?: Row) =>
  world.channels
    .where('slug', slug)
    .some(({ id, institutionId }) => institutionId === institution.id && id !== own?.id)

/** Of a name, with a number if it is taken. */
members.get('channels/create_slug', ({ world, institution, query }) => {
  // NFD splits an accented letter into letter and mark, and the marks are then dropped: 'Ciências
  // do Quintal' becomes 'ciencias do quintal', whose words are then joined to
  // 'ciencias-do-quintal'.
  const plain = textOf(query.get('title')).normalize('NFD').replace(/\p{M}/gu, '').toLowerCase()
  const words = (plain.match(/[\p{L}\p{N}]+/gu) ?? []).join('-')
  // A single character is too short for `readChannel`, so a title like 'É' falls back to 'canal'.
  // The cut to 60 comes before the number, which may make the slug a little longer.
  const wanted = words.length > 1 ? words.slice(0, 60) : 'canal'
  let slug = wanted
  // Counting starts at 2: if 'canal' is taken, 'canal-2' is tried, then 'canal-3'.
  for (let number = 2; isTaken(world, institution, slug); number++) slug = `${wanted}-${number}`
  return { data: [{ id: slug, type: 'slugs', attributes: { slug } }] }
})

// Answers by status alone: 226 for taken, 200 for free. Free doesn't mean that the form of the
// slug would pass `readChannel`.
members.get('channels/check_slug_available', ({ world, institution, query }) =>
  reply('channels', null, { status: isTaken(world, institution, query.get('slug') ?? '') ? 226 : 200 }),
)

/** Saves are flat, without a document around the fields. */
function readChannel({ world, institution, body, find }: MemberCall, former?: Row) {
  // `readAttributes` is given a document, so the flat body is wrapped in one.
  const sent = readAttributes({ data: { attributes: body } }, {}) as Partial<Record<string, string>>
  const [name, slug, description, styleValue] = ['name', 'slug', 'description', 'styleValue'].map((key) =>
    textOf(sent[key]),
  )
  const { styleType, adminType, accessType } = sent as Partial<Channel>
  check(name.length > 1, 'name', 'blank')
  // At least two characters, none of them whitespace, slash, underscore or dot. A slash would
  // split the path that the slug is part of.
  check(/^[^\s/_.]{2,}$/.test(slug), 'slug')
  check(!isTaken(world, institution, slug, former), 'slug', 'taken')
  check(description !== '', 'description', 'blank')
  check(styleType && ['color', 'custom', 'gallery'].includes(styleType), 'style_type')
  check(styleValue !== '', 'style_value', 'blank')
  check(adminType && ['me', 'everyone', 'invitees'].includes(adminType), 'admin_type')
  check(accessType && ['everyone', 'invitees'].includes(accessType), 'access_type')
  // Ids count only while the type is 'invitees'; switching to another type empties the list even
  // if ids are still sent. Doubles collapse after the lookup: 4, 9 and 4 give 4 and 9.
  const readPeople = (type: string, ids: unknown) =>
    type === 'invitees' && Array.isArray(ids) ? [...new Set(ids.map((id) => find('users', id).id))] : []
  return {
    name,
    slug,
    description,
    styleType,
    styleValue,
    adminType,
    accessType,
    adminIds: readPeople(adminType, sent.channelAdminIds),
    inviteeIds: readPeople(accessType, sent.channelInviteeIds),
  }
}

moderators.post('channels', (call) => {
  const { world, institution, user } = call
  // Institution and maker come from the call; `readChannel` returns neither, so a body can't set
  // them.
  const channel = { ...readChannel(call), institutionId: institution.id, makerId: user.id }
  return reply('channels', world.channels.add(channel))
})

/** For those who look after it, and for those who make courses and cycles here. */
function findChanging(call: ChannelCall) {
  // Looking up comes before the right to change, so an unseen channel gives 404 and only a seen
  // one 403.
  const channel = findChannel(call)
  if (!isRunBy(channel, call.user.id) && !isMaker(call)) throw new Refusal(403)
  return channel
}

members.put('channels/:channel', (call) => {
  const channel = findChanging(call)
  // The channel itself goes in as `former`, or its own slug would count as taken.
  return reply('channels', call.world.channels.update(channel, readChannel(call, channel)))
})

members.delete('channels/:channel', (call) => {
  const { world } = call
  const channel = findChanging(call)
  // Places, with their comments, and followers go first, as they point to the channel by id; the
  // videos themselves stay.
  for (const place of world.channelVideos.where('channelId', channel.id)) removePlace(world, place)
  for (const follower of world.channelFollowers.where('channelId', channel.id))
    world.channelFollowers.remove(follower)
  world.channels.remove(channel)
})

/** A video leaves a channel, and what was said about it there goes with it. */
export function removePlace(world: World, place: Row) {
  // Comments carry the place's id, so what was said about the same video in other channels stays.
  for (const comment of world.channelComments.where('placeId', place.id))
    world.channelComments.remove(comment)
  world.channelVideos.remove(place)
}
