import { cleanAddress, isValidEmail } from './validateSignUpFields'

export type PersonStatus = 'active' | 'blocked' | 'pending'

/** Somebody, as the records around them tell it. */
export interface Person {
  id: number
  name: string | null
  email?: string | null
  thumbUrl?: string | null
}

/** Somebody in the list of the institution's people. */
export interface UserListRow {
  id: string
  /** "--" as long as an invitation isn't accepted. */
  name: string
  /** Some accounts of other systems have none. */
  email: string | null
  status: PersonStatus
  /** What the row offers: it goes by the status. */
  menu: PersonStatus
  role: string
  thumbUrl: string | null
  /** The account belongs to another system, and is looked after there. */
  imported: boolean | null
}

/** Whoever was invited has no name yet: the server writes "pendente" in its place, lists show "--". */
export const listedName = (name: string | null): string => (!name || name === 'pendente' ? '--' : name)

export const MAX_NAME_LENGTH = 128

/** A name as it is kept: on one line, without what turns the figures behind it round, and empty where nothing can be seen. */
export function cleanName(typed: string): string {
  const name = typed.replace(/[\s\p{Cc}\p{Bidi_Control}]+/gu, ' ').trim()
  return /[\p{L}\p{N}\p{P}\p{S}]/u.test(name.replace(/[\p{Default_Ignorable_Code_Point}\u2800]/gu, ''))
    ? name
    : ''
}

/** What is wrong with the name that somebody gives themselves, if anything. */
export function nameFault(typed: string, whenEmpty: string): string | undefined {
  const { length } = cleanName(typed)
  if (length > MAX_NAME_LENGTH) return `No máximo ${MAX_NAME_LENGTH} caracteres.`
  return length ? undefined : whenEmpty
}

/** What tells somebody from others: the e-mail address as long as there is no name. */
export function personName({ name, email }: { name: string | null; email?: string | null }): string {
  const listed = listedName(name)
  return (listed === '--' && email) || listed
}

/** The same of a record that came along with another one, if it did. */
export const nameOfRecord = (
  person: { attributes: { name: string | null; email?: string | null } } | null | undefined,
): string => (person ? personName(person.attributes) : '')

export const roleLabels: Partial<Record<string, string>> = {
  super_admin: 'Super Administrador',
  admin: 'Administrador',
  editor: 'Editor de Conteúdo',
  viewer: 'Participante',
}

/** Those that administrators give to others. */
export const assignableRoles = ['admin', 'editor', 'viewer'] as const
export type AssignableRole = (typeof assignableRoles)[number]

export const isAssignable = (role: string | null): role is AssignableRole =>
  assignableRoles.some((name) => name === role)

/** What a `StatusChip` says of somebody. */
export const statusChips: Record<PersonStatus, { text: string; classes: string }> = {
  active: { text: 'Ativo', classes: 'green-status' },
  blocked: { text: 'Bloqueado', classes: 'red-status' },
  pending: { text: 'Pendente', classes: 'yellow-status' },
}

/** Which people are listed: each role and each state can be left out. */
export const everybody = () => ({
  admin: true,
  editor: true,
  viewer: true,
  active: true,
  blocked: true,
  pending: true,
})
export type PeopleFlags = ReturnType<typeof everybody>

/** The same in the words of the server, which keeps apart whether somebody has signed up and whether the role is blocked. */
export function peopleFilter(flags: PeopleFlags, search: string) {
  const { active, blocked, pending } = flags
  const hasSignedUp = active && !pending
  const hasNotSignedUp = !active && (pending || !blocked)
  const leftOut = active ? !blocked && 'false' : !pending && 'true'
  return {
    'roles.name': { nin: assignableRoles.filter((role) => !flags[role]) },
    'roles.active': { ne: leftOut || undefined },
    confirmed_at: { notnull: hasSignedUp ? '' : undefined, isnull: hasNotSignedUp ? '' : undefined },
    'name,email': { like: `%${search}%` },
  }
}

/** Reads what was typed or pasted: the new addresses, and the rest as it was written. */
export function readAddresses(text: string, known: string[] = []) {
  const pieces = cleanAddress(text)
    // Links are copied as "ana@escola.com<mailto:ana@escola.com>", or with other brackets.
    .replace(/[<[(]?mailto:([^\s,;?<>()[\]]+)[^\s,;<>()[\]]*[>)\]]?/gi, '<$1>')
    .replace(/ *@ */g, '@')
    // Mail programs write "Souza, Ana <ana@escola.com>". The name can be an address itself.
    .replace(/("[^"\n]*"|[^";<>\n]+)+(<(?=[^<>]*@))?/g, (words, _, isName) =>
      isName ? words.replace(/"[^"]*"|(^|[\s,])([^\s,"]+\s*<|[^\s,"@]+(?=[\s,]))/g, ' ') : words,
    )
    .split(/[\s,;<>]+/)
    .filter(Boolean)
  const addresses = new Set(pieces.filter(isValidEmail).map((piece) => piece.toLowerCase()))
  known.forEach((address) => addresses.delete(address))
  return {
    addresses: [...addresses],
    rest: pieces.filter((piece) => !isValidEmail(piece)).join(', '),
    /** Those that were already there count, too. */
    refused: pieces.length - addresses.size,
  }
}
