/*
 * Handles signing in, recovering a password, accepting an invitation and changing one's own
 * account. Each request first finds its user, through findAccount by identifier, findConfirmation
 * by a mailed or copied token, or the open session, and a Refusal ends it when that fails. New
 * passwords go through renewAccess, which also clears old ways in, and most paths end in
 * sessionReply, which opens a session. Where another system has the last word, the client gets an
 * sso_token instead and asks auth/login_confirm until the hand-off is settled. Sessions,
 * confirmations and hand-offs are the state that these steps share.
 */
import { randomUUID } from 'node:crypto'
import { cleanName, MAX_NAME_LENGTH } from '../../src/domain/people'
import { anyone, check, Refusal, reply, signedIn, textOf, type Resource, type Row, type World } from '../kit'
import { isBlocked, isInvited } from '../standing'
import { institutionsOf, type RoleName, type User } from './people'

interface Session extends Row {
  userId: number
  token: string
}

/** A token that was sent by mail, or copied by an administrator. It serves once. */
interface Confirmation extends Row {
  userId: number
  kind: 'recovery' | 'invitation' | 'copiedInvitation'
  token: string
}

/** A sign-in that the institution's own system has yet to settle. */
interface HandOff extends Row {
  userId: number
  token: string
  /**
   * How often auth/login_confirm has been asked about this hand-off.
   */
  questions: number
  /**
   * The password is compared at login, but a wrong one is reported only when the hand-off is
   * settled.
   */
  isPasswordRight: boolean
  /** Invitations serve again until the sign-in is confirmed. */
  isInvited: boolean
}

export const sessions: Resource<Session> = { attributes: [] }
export const confirmations: Resource<Confirmation> = { attributes: [] }
export const handOffs: Resource<HandOff> = { attributes: [] }

const PASSWORD_LENGTH = 6

const everythingReadable = { actions: 'read', subject: 'all' }
const rules: Record<RoleName, { actions: string; subject: string }[]> = {
  super_admin: [{ actions: 'manage', subject: 'all' }],
  admin: [everythingReadable, { actions: 'manage', subject: 'User' }],
  editor: [everythingReadable],
  gestor: [everythingReadable],
  viewer: [everythingReadable],
  professor: [everythingReadable],
  mentor: [everythingReadable],
}

function rulesOf(world: World, userId: number) {
  const held = world.roles.where('userId', userId).filter(({ active }) => active)
  // Somebody with two roles in one institution yields the same key twice, each time with the rules
  // of both roles, so the later entry overwrites an equal one and nothing is lost.
  return Object.fromEntries(
    held.map(({ institutionId }) => [
      institutionId,
      held.filter((role) => role.institutionId === institutionId).flatMap(({ name }) => rules[name]),
    ]),
  )
}

/**
 * Sessions opened earlier stay valid; renewAccess is what ends them.
 */
export function openSession(world: World, user: Readonly<User>): string {
  world.users.update(user, { lastLogin: new Date() })
  return world.sessions.add({ userId: user.id, token: randomUUID() }).token
}

/** The person with everything that a session needs. */
export function sessionReply(
  world: World,
  user: Readonly<User>,
  {
    accessToken = openSession(world, user),
    ...options
  }: { accessToken?: string; status?: number; meta?: Record<string, unknown> } = {},
) {
  // openSession is the default of accessToken, so a call without a token adds a session and sets
  // lastLogin. GET user passes its own token and does neither.
  return reply('users', user, {
    ...options,
    asker: user,
    attributes: ({ name, excludedWidgets }) => ({
      name,
      accessToken,
      excludedWidgets,
      company: {},
      numericConfirmationStatus: world.codes.where('userId', user.id)[0]?.status ?? null,
      rules: rulesOf(world, user.id),
    }),
  })
}

/** Finds whoever may sign in: by e-mail, and where the institution has its own accounts by login name or CPF. */
function findAccount(world: World, identifier: unknown, unknownStatus = 404): Readonly<User> {
  const text = textOf(identifier).toLowerCase()
  // Only the CPF is compared without dots and hyphens, so 111.222.333-44 is looked up as
  // 11122233344, while e-mail and login name keep theirs.
  const digits = text.replace(/[.-]/g, '')
  const account = world.users.all.find(
    ({ email, login, cpf }) => text && (email === text || login === text || cpf === digits),
  )
  if (!account) throw new Refusal(unknownStatus, { detail: 'Não encontramos esta conta.' })
  const isOut = isBlocked(world, account)
  const isAwaited = isOut && world.roles.where('userId', account.id).some(({ offered }) => offered)
  // This comes before the blocked case because an account with an offer may count as blocked too,
  // and would otherwise get the 403.
  if (isAwaited || isInvited(account)) throw new Refusal(422, { detail: 'O convite ainda não foi aceito.' })
  if (isOut) throw new Refusal(403, { detail: 'Esta conta está bloqueada.' })
  return account
}

/**
 * A request without a confirmation passes, since the password stands in for it. An explicit null
 * doesn't, because defaults replace only undefined.
 */
export function readPassword({ password, passwordConfirmation = password }: Record<string, unknown>): string {
  if (typeof password !== 'string' || password.length < PASSWORD_LENGTH) {
    throw new Refusal(422, { code: 'too_short', attribute: 'password' })
  }
  if (passwordConfirmation !== password) {
    throw new Refusal(422, { code: 'confirmation', attribute: 'password_confirmation' })
  }
  return password
}

/**
 * With a new password everybody is shut out who came in with the former one, or was on the way. The session in which it
 * was changed goes on.
 */
function renewAccess(
  world: World,
  { id }: Row,
  changes: Partial<User> & { password: string },
  token?: string,
) {
  // Without a token no session matches, so all of them are removed.
  for (const session of world.sessions.where('userId', id)) {
    if (session.token !== token) world.sessions.remove(session)
  }
  for (const handOff of world.handOffs.where('userId', id)) world.handOffs.remove(handOff)
  // This is what makes a recovery link serve once. It also ends other recovery links that the user
  // still has.
  removeConfirmations(world, id, 'recovery')
  return world.users.update({ id }, changes)
}

/**
 * Without kinds nothing is removed, whereas findConfirmation without kinds accepts any.
 */
function removeConfirmations(world: World, userId: number, ...kinds: Confirmation['kind'][]) {
  for (const confirmation of world.confirmations.where('userId', userId)) {
    if (kinds.includes(confirmation.kind)) world.confirmations.remove(confirmation)
  }
}

export function readName(value: unknown): string {
  const name = cleanName(textOf(value))
  check(name !== '', 'name', 'blank')
  check(name.length <= MAX_NAME_LENGTH, 'name', 'too_long')
  return name
}

export function readEmail(world: World, value: unknown, user?: Readonly<User>): string {
  // Stored in lower case because findAccount lowers what is typed before comparing.
  const email = textOf(value).toLowerCase()
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email))
    throw new Refusal(422, { code: 'invalid', attribute: 'email' })
  const [owner] = world.users.where('email', email)
  // Keeping one's own address is no conflict. Without a user, any owner is.
  if (owner && owner.id !== user?.id) throw new Refusal(422, { code: 'taken', attribute: 'email' })
  return email
}

/** An account without an address takes one. It isn't known to be theirs. */
function readFirstEmail(world: World, user: Readonly<User>, value: unknown): Partial<User> {
  const email = readEmail(world, value, user)
  // Sending the present address again changes nothing, so confirmedAt survives. A different one is
  // refused once an address is set.
  if (email === user.email) return {}
  if (user.email) throw new Refusal(422, { code: 'read_only', attribute: 'email' })
  return { email, confirmedAt: null }
}

// hasPassword is false for a hand-off account even if a password is stored. allowImportOnLogin
// tells that case from an account that may still choose its first password.
anyone.get('check/users/:identifier', ({ world, params }) => {
  const user = findAccount(world, params.identifier)
  return reply('users', user, {
    only: ['name', 'email', 'thumbUrl'],
    meta: {
      hasName: Boolean(user.name),
      hasPassword: Boolean(user.password) && !user.handOff,
      allowImportOnLogin: Boolean(user.handOff),
    },
  })
})

// Nothing proves who asks, so this makes a first password and never replaces one.
anyone.put('check/users/:identifier', ({ world, params, attributes }) => {
  const user = findAccount(world, params.identifier)
  if (user.password || user.handOff) throw new Refusal(403, { detail: 'Esta conta já tem uma senha.' })
  // A stored name or address wins over the request, whose value is read and checked only where the
  // account has null.
  const name = user.name ?? readName(attributes.name)
  const password = readPassword(attributes)
  const email = user.email ?? readEmail(world, attributes.email, user)
  const profile = { name, password, email, confirmedAt: null }
  return reply('users', renewAccess(world, user, profile), {
    only: ['name', 'email', 'thumbUrl'],
  })
})

anyone.post('auth/login', ({ world, attributes }) => {
  const user = findAccount(world, attributes.identifier)
  // Without the null test, a request with a null password would match an account that has none.
  const isPasswordRight = user.password !== null && user.password === attributes.password
  if (user.handOff) return { sso_token: startHandOff(world, user, isPasswordRight) }
  if (!isPasswordRight) throw new Refusal(401, { detail: 'A senha não confere.' })
  return sessionReply(world, user)
})

function startHandOff(world: World, { id }: Row, isPasswordRight: boolean, isInvited = false): string {
  const token = randomUUID()
  return world.handOffs.add({ userId: id, token, questions: 0, isPasswordRight, isInvited }).token
}

anyone.post('auth/login_confirm', ({ world, attributes }) => {
  const [handOff] = world.handOffs.where('token', textOf(attributes.ssoToken))
  const user = world.users.find(handOff?.userId)
  if (!user) throw new Refusal(401)
  // The fallback serves accounts without settings of their own, which get here through an
  // invitation to an institution that hands off: the first question confirms them.
  const { answer, question } = user.handOff ?? { answer: 'confirmed', question: 1 }
  const { questions } = world.handOffs.update(handOff, { questions: handOff.questions + 1 })
  // The count is raised before it is compared. With question at 3, the first two requests get a
  // 404 and the third goes on.
  if (questions < question) throw new Refusal(404, { detail: 'O acesso ainda não foi confirmado.' })

  // Removed before the outcome is looked at, so a refusal uses up the token as well.
  world.handOffs.remove(handOff)
  if (answer === 'refused' || !handOff.isPasswordRight)
    throw new Refusal(401, { detail: 'A senha não confere.' })
  if (answer === 'outdated') throw new Refusal(409, {}, { url: 'https://parceiro.example/cadastro' })
  if (handOff.isInvited) removeConfirmations(world, user.id, ...invitations)
  return sessionReply(world, user)
})

anyone.post('auth/reset_password', ({ world, attributes, sendMail, pageAddress }) => {
  const user = findAccount(world, attributes.email, 424)
  if (user.imported || user.handOff || !user.email) {
    throw new Refusal(400, { detail: 'A senha desta conta pertence a outra instituição.' })
  }
  const aliases = institutionsOf(world, user.id).map(({ subdomainAlias }) => subdomainAlias)
  // The requested subdomain counts only if it belongs to an institution of the user; otherwise the
  // first one is taken.
  const alias = aliases.find((alias) => alias === attributes.subdomain) ?? aliases[0]
  // Earlier recovery tokens aren't withdrawn here. They last until renewAccess removes them.
  const { token } = world.confirmations.add({ userId: user.id, kind: 'recovery', token: randomUUID() })
  sendMail({ to: user.email, subject: 'Recupere sua senha', link: pageAddress(alias, `/recovery/${token}`) })
})

const invitations = ['invitation', 'copiedInvitation'] as const

/** Links end with the account, and those that lead back into it also when it is blocked. */
function findConfirmation(world: World, token: unknown, ...kinds: Confirmation['kind'][]) {
  const [confirmation] = world.confirmations.where('token', textOf(token))
  // A token of the wrong kind gets the same 404 as an unknown one.
  if (!confirmation || (kinds.length && !kinds.includes(confirmation.kind))) throw new Refusal(404)
  const user = world.users.find(confirmation.userId)
  if (!user || (confirmation.kind === 'recovery' && isBlocked(world, user))) throw new Refusal(404)
  return confirmation
}

anyone.get('auth/confirm_token_exists', ({ world, query }) => {
  findConfirmation(world, query.get('confirmation_token'))
})

anyone.post('auth/reset_password_confirm', ({ world, attributes }) => {
  const confirmation = findConfirmation(world, attributes.confirmationToken, 'recovery')
  // Read before renewAccess, so a password that is too short leaves the link usable for another
  // try.
  const password = readPassword(attributes)
  return sessionReply(world, renewAccess(world, { id: confirmation.userId }, { password }))
})

/** Who has the mail is the owner, and gets what was offered to the address. */
function confirmAddress(world: World, { id }: Row) {
  world.users.update({ id }, { confirmedAt: new Date() })
  for (const code of world.codes.where('userId', id)) world.codes.remove(code)
  for (const role of world.roles.where('userId', id)) {
    // Roles that are inactive without having been offered stay inactive.
    if (role.offered) world.roles.update(role, { active: true, offered: false })
  }
}

anyone.post('auth/new_user_confirm', ({ world, attributes }) => {
  const { userId: id, kind } = findConfirmation(world, attributes.confirmationToken, ...invitations)
  const name = readName(attributes.name)
  const password = readPassword(attributes)
  const user = renewAccess(world, { id }, { name, password })
  // A copied link proves nothing about the mailbox, so it neither confirms the address nor
  // activates offered roles.
  if (kind === 'invitation') confirmAddress(world, user)
  if (institutionsOf(world, id).some(({ handsOff }) => handsOff)) {
    // The invitation is kept on this path. With isInvited set, auth/login_confirm removes it once
    // the sign-in is confirmed.
    return { sso_token: startHandOff(world, user, true, true), email: user.email }
  }
  removeConfirmations(world, id, ...invitations)
  return sessionReply(world, user)
})

signedIn.get('user', ({ world, user, token }) => sessionReply(world, user, { accessToken: token }))

signedIn.put('user', ({ world, user, token, attributes, sendMail, pageAddress }) => {
  const changes: Partial<User> = 'email' in attributes ? readFirstEmail(world, user, attributes.email) : {}
  if ('name' in attributes) changes.name = readName(attributes.name)
  if ('thumbUrl' in attributes) changes.thumbUrl = textOf(attributes.thumbUrl) || null
  if (Array.isArray(attributes.excludedWidgets))
    changes.excludedWidgets = attributes.excludedWidgets.map(String)
  if ('password' in attributes) {
    // The other fields have been read by now, so a refused name or address leaves the password as
    // it was. Passing the token keeps the present session open.
    renewAccess(world, user, { password: readPassword(attributes) }, token)
    const [{ subdomainAlias }] = institutionsOf(world, user.id)
    const link = pageAddress(subdomainAlias, '/login')
    if (user.email) sendMail({ to: user.email, subject: 'Sua senha foi alterada', link })
  }
  return reply('users', world.users.update(user, changes))
})
