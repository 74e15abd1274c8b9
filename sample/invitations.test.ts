/*
 * Plays out against a running sample server who gains and who loses access when invitations,
 * claimed addresses, new passwords and blocks meet. The tests act through clients that carry a
 * session token each, and read mails, users and roles straight from the server's memory to pick up
 * links and ids. The server is shared and reset before each test, so `sample.mails[0]` is the
 * first mail that the test itself caused. The order of calls matters, since a link or session is
 * often taken before the step that should end it.
 */
import { afterAll, beforeEach, describe, expect, test } from 'vitest'
import { startSample } from './server'
import { clientOf, signIn } from './testClient'

const sample = await startSample({ quiet: true })
const visitor = clientOf(sample)
const HORIZONTE = 'institutions/1'
const IPE = 'institutions/6'

beforeEach(() => sample.reset())
afterAll(() => sample.close())

type Client = typeof visitor

/** What administrators send isn't in the form of a record. */
async function post(client: Client, path: string, body: object) {
  const headers = { Authorization: `Bearer ${client.token}` }
  const response = await fetch(`${sample.url}/api/${path}`, {
    method: 'POST',
    headers,
    body: JSON.stringify(body),
  })
  return response.status
}

const invite = (client: Client, institution: string, email: string, role = 'viewer') =>
  post(client, `${institution}/users`, { users: [email], role })
/**
 * Looks the id up in memory and not over the API. It throws when no user has the address, so the
 * invitation has to come first.
 */
const idOf = (email: string) => sample.world.users.where('email', email)[0].id
/**
 * Gives the link as text or the refusing status as a number, so one `expect` can check either
 * outcome.
 */
const linkFor = async (client: Client, institution: string, email: string) => {
  const { status, body } = await client.get(`${institution}/users/${idOf(email)}/confirmation_link`)
  return status === 200 ? String(body.link) : status
}

async function accept(link: string) {
  // The token is the last part of the link's path.
  const profile = { confirmation_token: link.split('/').at(-1), name: 'Clara', password: 'segredo1' }
  const { status, body } = await visitor.call('POST', 'auth/new_user_confirm', profile)
  // Where another system confirms the sign-in, there is no session yet.
  return body.data ? clientOf(sample, String(body.data.attributes.access_token)) : status
}

const statusOf = async (client: Client, path: string) => (await client.get(path)).status

describe('an invitation', () => {
  const email = 'nova.pessoa@escola.example'

  test('that two institutions have sent reaches the person alone, and leads into both', async () => {
    const [admin, secretary] = [await signIn(sample, 'admin'), await signIn(sample, 'secretaria')]
    await invite(admin, HORIZONTE, email, 'admin')
    // The link is copied while only one institution has invited, because after the second
    // invitation neither administrator is shown one.
    const copied = await linkFor(admin, HORIZONTE, email)
    expect(copied).toMatch(/^http/)

    await invite(secretary, IPE, email)
    expect(await linkFor(secretary, IPE, email)).toBe(422)
    expect(await linkFor(admin, HORIZONTE, email)).toBe(422)
    // The link copied earlier is dead too: otherwise the first administrator could still accept in
    // the person's place.
    expect(await accept(String(copied))).toBe(404)
    // Sending the mail again stays allowed, since it reaches only the address itself. It is the
    // third mail in the list below, after one for each invitation.
    expect(await statusOf(secretary, `${IPE}/users/${idOf(email)}/mail_confirm_token`)).toBe(204)
    expect(sample.mails.map(({ to }) => to)).toEqual([email, email, email])

    // The link of the first mail still works after two more were sent, and accepting it once opens
    // both institutions.
    const person = (await accept(sample.mails[0].link)) as Client
    expect(await statusOf(person, HORIZONTE)).toBe(200)
    expect(await statusOf(person, IPE)).toBe(200)
    // The invitation is used up by now, so the link of another mail finds nothing.
    expect(await accept(sample.mails[1].link)).toBe(404)
  })

  test('still leads into one institution after the other has taken its own back', async () => {
    const [admin, secretary] = [await signIn(sample, 'admin'), await signIn(sample, 'secretaria')]
    await invite(secretary, IPE, email)
    await invite(admin, HORIZONTE, email)
    await secretary.call('DELETE', `${IPE}/users/destroy?users=${idOf(email)}`)
    expect(await statusOf(visitor, `check/users/${email}`)).toBe(422)
    // Only one institution is left, yet its administrator still isn't shown the link. The person
    // has to take it from the mail.
    expect(await linkFor(admin, HORIZONTE, email)).toBe(422)
    const person = (await accept(sample.mails.at(-1)!.link)) as Client
    expect(await statusOf(person, HORIZONTE)).toBe(200)
  })

  test('ends with the account', async () => {
    const admin = await signIn(sample, 'admin')
    await invite(admin, HORIZONTE, email)
    // The token is asked about before and after the removal, so the 404 at the end can only come
    // from the account being gone.
    const check = `auth/confirm_token_exists?confirmation_token=${sample.mails[0].link.split('/').at(-1)}`
    expect(await statusOf(visitor, check)).toBe(204)
    await admin.call('DELETE', `${HORIZONTE}/users/destroy?users=${idOf(email)}`)
    expect(await statusOf(visitor, check)).toBe(404)
  })

  test('that its administrator has accepted gives her nothing that others offer to the address', async () => {
    const [admin, secretary] = [await signIn(sample, 'admin'), await signIn(sample, 'secretaria')]
    await invite(secretary, IPE, email)
    // With a single invitation the secretary is shown the link and can accept it herself, so this
    // session proves nothing about who reads the mail.
    const stranger = (await accept(String(await linkFor(secretary, IPE, email)))) as Client
    await invite(admin, HORIZONTE, email, 'admin')
    expect(await statusOf(stranger, HORIZONTE)).toBe(403)
  })
})

describe('a role for an address that somebody claims', () => {
  const profile = { name: 'Estranha', password: 'segredo1' }

  // Each case has a title, an address and a way to claim that address without opening a mail. The
  // claim returns the session that the claimant holds afterwards.
  test.each<[string, string, (email: string) => Promise<Client>]>([
    [
      'by joining the community',
      'diretora.nova@escola.example',
      async (email) => {
        const path = 'institutions/69/self_signed_users'
        const { body } = await visitor.call('POST', path, { ...profile, email })
        return clientOf(sample, String(body.data.attributes.access_token))
      },
    ],
    [
      'by giving an address to an account that has none',
      'diretora.nova@escola.example',
      async (email) => {
        const [user] = sample.world.users.where('login', 'sememail')
        // The session is put into the table directly, as this account has no address to sign in
        // with.
        const { token } = sample.world.sessions.add({ userId: user.id, token: 'sem-email' })
        const stranger = clientOf(sample, token)
        expect((await stranger.call('PUT', 'user', { email })).status).toBe(200)
        // Giving the same address again is accepted, but a different one is refused once an
        // address has been given.
        expect((await stranger.call('PUT', 'user', { email })).status).toBe(200)
        expect((await stranger.call('PUT', 'user', { email: `x${email}` })).status).toBe(422)
        return stranger
      },
    ],
    [
      'by a first profile',
      'nova@escola.example',
      async (email) => {
        await visitor.call('PUT', `check/users/${email}`, profile)
        const { body } = await visitor.call('POST', 'auth/login', { ...profile, identifier: email })
        return clientOf(sample, String(body.data.attributes.access_token))
      },
    ],
  ])('%s waits for the owner of the mail', async (_, email, claim) => {
    const stranger = await claim(email)
    const secretary = await signIn(sample, 'secretaria')
    await invite(secretary, IPE, email, 'admin')
    const person = `${IPE}/users/${idOf(email)}`
    expect(await statusOf(stranger, IPE)).toBe(403)
    // Lifting a block must not serve as a way round the confirmation.
    expect((await secretary.call('PUT', person, { blocked: false })).status).toBe(422)
    // `ne` drops a user as soon as one of the roles reads `false`, and the exact result below also
    // shows that nobody else is listed as pending.
    const { body } = await secretary.list(
      `${IPE}/users?filter[confirmed_at][isnull]=&filter[roles.active][ne]=false`,
    )
    expect(body.data.map(({ attributes }) => [attributes.email, attributes.status])).toEqual([
      [email, 'pending'],
    ])

    // The last mail is that of the invitation. Accepting it sets a new name and password and ends
    // the claimant's session, while the role goes to the same account.
    await accept(sample.mails.at(-1)!.link)
    expect(await statusOf(stranger, 'user')).toBe(401)
    const { roles } = sample.world
    // The claim may have brought a role elsewhere, as joining institution 69 does, so the roles
    // are narrowed to the institution that invited.
    const [role] = roles.where('userId', idOf(email)).filter(({ institutionId }) => institutionId === 6)
    expect(role).toMatchObject({ name: 'admin', active: true })
  })

  test('is not won by guessing the code of the mail', async () => {
    const email = 'diretora.nova@escola.example'
    const { body } = await visitor.call('POST', 'institutions/69/self_signed_users', { ...profile, email })
    const stranger = clientOf(sample, String(body.data.attributes.access_token))
    const type = async (code: string) =>
      (await stranger.call('POST', 'auth/numeric_user_confirm', { confirmation_token: code })).status
    // Read anew at each call, because sending the code again puts a newer mail at the end.
    const codeOf = () => sample.mails.at(-1)!.subject.split(' ')[0]
    for (let guess = 0; guess < 10; guess++) expect(await type(`guess ${guess}`)).toBe(422)
    // After ten wrong guesses even the right code is refused. Only the code of a new mail works
    // again.
    expect(await type(codeOf())).toBe(422)
    await stranger.get('auth/resend_numeric_user_confirm')
    expect(await type(codeOf())).toBe(204)
  })

  test('begins at once where the address is known to be theirs', async () => {
    await invite(await signIn(sample, 'secretaria'), IPE, 'professor@escola.example')
    expect(await statusOf(await signIn(sample, 'professor'), IPE)).toBe(200)
    expect(sample.mails).toEqual([])
  })
})

test('a new password ends all but the session in which it was changed, and older links, and is told by mail', async () => {
  const [own, other] = [await signIn(sample, 'professor'), await signIn(sample, 'professor')]
  // This link is asked for before the password changes, so that the change has an older link to
  // end.
  await visitor.call('POST', 'auth/reset_password', { email: 'professor@escola.example' })
  await own.call('PUT', 'user', { password: 'outra-senha', password_confirmation: 'outra-senha' })
  expect([await statusOf(own, 'user'), await statusOf(other, 'user')]).toEqual([200, 401])
  expect(sample.mails.at(-1)).toMatchObject({
    to: 'professor@escola.example',
    subject: 'Sua senha foi alterada',
  })
  const change = { confirmation_token: sample.mails[0].link.split('/').at(-1), password: 'segredo1' }
  expect((await visitor.call('POST', 'auth/reset_password_confirm', change)).status).toBe(404)

  await visitor.call('POST', 'auth/reset_password', { email: 'professor@escola.example' })
  const again = { ...change, confirmation_token: sample.mails.at(-1)!.link.split('/').at(-1) }
  expect((await visitor.call('POST', 'auth/reset_password_confirm', again)).status).toBe(200)
  // A password set through a mailed link spares no session, not even the one that survived the
  // change above.
  expect(await statusOf(own, 'user')).toBe(401)
})

test('who is blocked gets in by no recovery link', async () => {
  await visitor.call('POST', 'auth/reset_password', { email: 'professor@escola.example' })
  const admin = await signIn(sample, 'admin')
  // The block comes after the link was mailed, so the link has to be checked again when it is
  // used.
  await admin.call('PUT', `${HORIZONTE}/users/${idOf('professor@escola.example')}`, { blocked: true })
  const change = { confirmation_token: sample.mails[0].link.split('/').at(-1), password: 'segredo1' }
  expect((await visitor.call('POST', 'auth/reset_password_confirm', change)).status).toBe(404)
})

test('notifications are told as long as the session lasts', async () => {
  const [own, other] = [await signIn(sample, 'professor'), await signIn(sample, 'professor')]
  const follow = async (client: Client) => {
    const { body } = await client.call('POST', 'firebase/token')
    return fetch(`${sample.url}/documents?token=${String(body.token)}`)
  }
  const stream = await follow(other)
  await own.call('PUT', 'user', { password: 'outra-senha' })
  sample.notify('professor', { payload: { videoName: 'Depois da troca' } })
  // `text()` settles only when the stream ends, so this line also shows that the server closes it
  // with the session. A stream left open would hang here.
  expect(await stream.text()).not.toContain('Depois da troca')
  const again = await follow(own)
  expect(again.status).toBe(200)
  await again.body!.cancel()
})

test('administrators can neither block nor remove nor demote themselves', async () => {
  const admin = await signIn(sample, 'admin')
  const own = idOf('admin@escola.example')
  const other = idOf('editora@escola.example')
  expect((await admin.call('PUT', `${HORIZONTE}/users/${own}`, { blocked: true })).status).toBe(422)
  // One forbidden id refuses the whole list: the editor named beside the administrator keeps her
  // role, as the last check shows.
  expect((await admin.call('DELETE', `${HORIZONTE}/users/destroy?users=${other},${own}`)).status).toBe(422)
  const change = { users: [other, own], role_name: 'viewer' }
  expect(await post(admin, `${HORIZONTE}/users/assign_role`, change)).toBe(422)
  const roles = [own, other].map((id) => sample.world.roles.where('userId', id)[0])
  expect(roles).toMatchObject([{ name: 'admin', active: true }, { name: 'editor' }])
})
