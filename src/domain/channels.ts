import { changesSince } from '@/helpers/changes'
import { sameId } from '@/helpers/ids'
import type { CourseAttributes } from './courses'
import type { Person } from './people'

/** Who looks after a channel: its maker alone, everybody who sees it, or those who were invited. */
type AdminType = 'me' | 'everyone' | 'invitees'
/** Who sees it. */
type AccessType = 'everyone' | 'invitees'

/** Its cover is like that of a course. */
export interface Channel extends Pick<CourseAttributes, 'styleType' | 'styleValue'> {
  id: number
  name: string
  /** Its part of the address. */
  slug: string
  description?: string | null
  following?: boolean
  subscriptionsCount?: number
  /** The user looks after it. */
  isChannelAdmin?: boolean
  /** Only what is open tells them. */
  adminType?: AdminType | null
  accessType?: AccessType | null
  $admins?: Person[]
  $invitees?: Person[]
  /** Its address leads elsewhere by now, or nowhere. */
  isLost?: boolean
}

/** Which channel is meant: the slug of one can be given to another. */
export interface ChannelAddress {
  id?: number
  slug: string
}

/** What the user reads of a channel that no longer stands where the page knows it. */
export const lostChannelText =
  'Este canal não está mais disponível: ele foi excluído, mudou de endereço ou foi fechado para você.'

export const followersText = ({ subscriptionsCount: count = 0 }: Pick<Channel, 'subscriptionsCount'>) =>
  count ? `${count} ${count === 1 ? 'seguidor' : 'seguidores'}` : 'Nenhum seguidor'

/** Where others watch a video of a channel: the link works without the app's own way of writing addresses. */
export const videoLink = (origin: string, slug: string, mediumId: number) =>
  `${origin}/channels/${encodeURIComponent(slug)}?videoId=${mediumId}`

// The editor

/** What an editor makes of a channel. */
export interface ChannelForm {
  name: string
  slug: string
  description: string
  styleType: Channel['styleType'] | ''
  styleValue: string
  adminType: AdminType | ''
  accessType: AccessType | ''
  admins: Person[]
  invitees: Person[]
}

export const createChannelForm = (): ChannelForm => ({
  name: '',
  slug: '',
  description: '',
  styleType: '',
  styleValue: '',
  adminType: '',
  accessType: '',
  admins: [],
  invitees: [],
})

export const formOfChannel = (channel: Channel): ChannelForm => ({
  name: channel.name,
  slug: channel.slug,
  description: channel.description ?? '',
  styleType: channel.styleType ?? '',
  styleValue: channel.styleValue ?? '',
  adminType: channel.adminType ?? '',
  accessType: channel.accessType ?? '',
  admins: [...(channel.$admins ?? [])],
  invitees: [...(channel.$invitees ?? [])],
})

/** The parts of the form, and whether each is complete. */
export const channelSteps = (form: ChannelForm): { name: string; isDone: boolean }[] => [
  { name: 'Nome', isDone: form.name.trim().length >= 2 },
  { name: 'Descrição', isDone: form.description.trim() !== '' },
  { name: 'Estilo', isDone: form.styleType !== '' && form.styleValue !== '' },
  { name: 'Administração', isDone: form.adminType !== '' },
  { name: 'Acesso', isDone: form.accessType !== '' },
]

/** What is missing before it can be saved. */
export function whatChannelLacks(form: ChannelForm): string[] {
  const missing = channelSteps(form).flatMap(({ name, isDone }) => (isDone ? [] : name))
  return missing.length || form.slug.length >= 2 ? missing : ['Slug']
}

/** A name as a part of an address: "Ação & Reação" is "acao--reacao". */
export const slugForm = (text: string) =>
  text
    .toLowerCase()
    .replace(/\s+|_/g, '-')
    .replace(/ç/g, 'c')
    .replace(/[âãäáà]/g, 'a')
    .replace(/[êẽëéè]/g, 'e')
    .replace(/[îĩïíì]/g, 'i')
    .replace(/[ôõöóò]/g, 'o')
    .replace(/[ûũüúù]/g, 'u')
    .replace(/[(){}^~!@#$%&*=+¹²³£¢¬§\\/'"<,>.;:?°ºª|¨\][]/g, '')

const has = (people: readonly Person[], { id }: Person) => people.some((person) => sameId(person.id, id))

/** What was changed in an editor, laid over the channel as it is by now: others let people in and out, too. */
export function joinForms(before: ChannelForm, edited: ChannelForm, now: ChannelForm): ChannelForm {
  const joinPeople = (list: 'admins' | 'invitees') => [
    ...now[list].filter((person) => has(edited[list], person) || !has(before[list], person)),
    ...edited[list].filter((person) => !has(before[list], person) && !has(now[list], person)),
  ]
  return {
    ...now,
    ...changesSince(before, edited),
    admins: joinPeople('admins'),
    invitees: joinPeople('invitees'),
  }
}

/** What the server keeps of a form: people only where they count. */
const kept = ({ name, description, admins, invitees, ...form }: ChannelForm) => {
  const idsOf = (people: Person[]) => people.map(({ id }) => Number(id)).sort((one, two) => one - two)
  return {
    ...form,
    name: name.trim(),
    description: description.trim(),
    admins: form.adminType === 'invitees' && idsOf(admins),
    invitees: form.accessType === 'invitees' && idsOf(invitees),
  }
}

/** A channel is just what was sent, though no answer said so. */
export const isSameForm = (one: ChannelForm, other: ChannelForm) =>
  !Object.keys(changesSince(kept(one), kept(other))).length
