import { randomUUID } from 'node:crypto'
import { anyone, Refusal, reply, signedIn, textOf, type Resource, type Row, type World } from '../kit'
import { isBlocked, isInvited } from '../standing'
import { institutionsOf, type RoleName, type User } from './people'

interface Session extends Row {
  userId: number
  token: string
}

/** A token that was sent by mail. It serves once. */
interface Confirmation extends Row {
  userId: number
  kind: 'recovery' | 'invitation'
  token: string
}

/** A sign-in that the institution's own system has yet to settle. */
interface HandOff extends Row {
  userId: number
  token: string
  questions: number
  isPasswordRight: boolean
  /** The invitation that it accepts, which serves again until the sign-in is confirmed. */
  invitation?: Confirmation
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
}

function rulesOf(world: World, userId: number) {
  const held = world.roles.where('userId', userId).filter(({ active }) => active)
  return Object.fromEntries(
    held.map(({ institutionId }) => [
      institutionId,
      held.filter((role) => role.institutionId === institutionId).flatMap(({ name }) => rules[name]),
    ]),
  )
}

export function openSession(world: World, user: Readonly<User>): string {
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
  const digits = text.replace(/[.-]/g, '')
  const account = world.users.all.find(
    ({ email, login, cpf }) => text && (email === text || login === text || cpf === digits),
  )
  if (!account) throw new Refusal(unknownStatus, { detail: 'Não encontramos esta conta.' })
  if (isBlocked(world, account)) throw new Refusal(403, { detail: 'Esta conta está bloqueada.' })
  if (isInvited(account)) throw new Refusal(422, { detail: 'O convite ainda não foi aceito.' })
  return account
}

export function readPassword({ password, passwordConfirmation = password }: Record<string, unknown>): string {
  if (typeof password !== 'string' || password.length < PASSWORD_LENGTH) {
    throw new Refusal(422, { code: 'too_short', attribute: 'password' })
  }
  if (passwordConfirmation !== password) {
    throw new Refusal(422, { code: 'confirmation', attribute: 'password_confirmation' })
  }
  return password
}

export function readName(value: unknown): string {
  const name = textOf(value)
  if (!name) throw new Refusal(422, { code: 'blank', attribute: 'name' })
  return name
}

export function readEmail(world: World, value: unknown, user?: Readonly<User>): string {
  const email = textOf(value).toLowerCase()
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email))
    throw new Refusal(422, { code: 'invalid', attribute: 'email' })
  const [owner] = world.users.where('email', email)
  if (owner && owner.id !== user?.id) throw new Refusal(422, { code: 'taken', attribute: 'email' })
  return email
}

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
  const name = user.name ?? readName(attributes.name)
  const password = readPassword(attributes)
  const email = user.email ?? readEmail(world, attributes.email, user)
  return reply('users', world.users.update(user, { name, password, email }), {
    only: ['name', 'email', 'thumbUrl'],
  })
})

anyone.post('auth/login', ({ world, attributes }) => {
  const user = findAccount(world, attributes.identifier)
  const isPasswordRight = user.password !== null && user.password === attributes.password
  if (user.handOff) return { sso_token: startHandOff(world, user, isPasswordRight) }
  if (!isPasswordRight) throw new Refusal(401, { detail: 'A senha não confere.' })
  return sessionReply(world, user)
})

function startHandOff(
  world: World,
  { id }: Row,
  isPasswordRight: boolean,
  invitation?: Confirmation,
): string {
  const token = randomUUID()
  return world.handOffs.add({ userId: id, token, questions: 0, isPasswordRight, invitation }).token
}

anyone.post('auth/login_confirm', ({ world, attributes }) => {
  const [handOff] = world.handOffs.where('token', textOf(attributes.ssoToken))
  const user = world.users.find(handOff?.userId)
  if (!user) throw new Refusal(401)
  const { answer, question } = user.handOff ?? { answer: 'confirmed', question: 1 }
  const { questions } = world.handOffs.update(handOff, { questions: handOff.questions + 1 })
  if (questions < question) throw new Refusal(404, { detail: 'O acesso ainda não foi confirmado.' })

  world.handOffs.remove(handOff)
  if (answer === 'refused' || !handOff.isPasswordRight)
    throw new Refusal(401, { detail: 'A senha não confere.' })
  if (answer === 'outdated') throw new Refusal(409, {}, { url: 'https://parceiro.example/cadastro' })
  if (handOff.invitation) world.confirmations.remove(handOff.invitation)
  return sessionReply(world, user)
})

anyone.post('auth/reset_password', ({ world, attributes, sendMail, pageAddress }) => {
  const user = findAccount(world, attributes.email, 424)
  if (user.imported || user.handOff || !user.email) {
    throw new Refusal(400, { detail: 'A senha desta conta pertence a outra instituição.' })
  }
  const aliases = institutionsOf(world, user.id).map(({ subdomainAlias }) => subdomainAlias)
  const alias = aliases.find((alias) => alias === attributes.subdomain) ?? aliases[0]
  const { token } = world.confirmations.add({ userId: user.id, kind: 'recovery', token: randomUUID() })
  sendMail({ to: user.email, subject: 'Recupere sua senha', link: pageAddress(alias, `/recovery/${token}`) })
})

/** Where the mail of an invitation leads: the same link each time, until it is used. */
export function invitationFor(world: World, { id }: Row): string {
  const invitation =
    world.confirmations.where('userId', id).find(({ kind }) => kind === 'invitation') ??
    world.confirmations.add({ userId: id, kind: 'invitation', token: randomUUID() })
  return `/invite/${invitation.token}`
}

export function invite(world: World, email: string): string {
  return invitationFor(world, world.users.where('email', email)[0])
}

function findConfirmation(world: World, token: unknown, kind?: Confirmation['kind']) {
  const [confirmation] = world.confirmations.where('token', textOf(token))
  if (!confirmation || (kind && confirmation.kind !== kind)) throw new Refusal(404)
  return confirmation
}

anyone.get('auth/confirm_token_exists', ({ world, query }) => {
  findConfirmation(world, query.get('confirmation_token'))
})

anyone.post('auth/reset_password_confirm', ({ world, attributes }) => {
  const confirmation = findConfirmation(world, attributes.confirmationToken, 'recovery')
  const password = readPassword(attributes)
  world.confirmations.remove(confirmation)
  return sessionReply(world, world.users.update({ id: confirmation.userId }, { password }))
})

anyone.post('auth/new_user_confirm', ({ world, attributes }) => {
  const confirmation = findConfirmation(world, attributes.confirmationToken, 'invitation')
  const name = readName(attributes.name)
  const password = readPassword(attributes)
  const user = world.users.update({ id: confirmation.userId }, { name, password, confirmedAt: new Date() })
  if (institutionsOf(world, user.id).some(({ handsOff }) => handsOff)) {
    return { sso_token: startHandOff(world, user, true, confirmation), email: user.email }
  }
  world.confirmations.remove(confirmation)
  return sessionReply(world, user)
})

signedIn.get('user', ({ world, user, token }) => sessionReply(world, user, { accessToken: token }))

signedIn.put('user', ({ world, user, attributes }) => {
  const changes: Partial<User> = {}
  if ('email' in attributes) changes.email = readEmail(world, attributes.email, user)
  if ('name' in attributes) changes.name = readName(attributes.name)
  if ('thumbUrl' in attributes) changes.thumbUrl = textOf(attributes.thumbUrl) || null
  if ('password' in attributes) changes.password = readPassword(attributes)
  if (Array.isArray(attributes.excludedWidgets))
    changes.excludedWidgets = attributes.excludedWidgets.map(String)
  return reply('users', world.users.update(user, changes))
})
