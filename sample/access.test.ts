/*
 * Checks over HTTP who may do what on the sample server: rights in an institution, the ways into
 * an account, and the planned answers tests can queue. One server serves the whole file, and its
 * data is reset before each test, so tests may change records freely but depend on the seeded
 * logins. Requests come from a visitor without a session or from `signIn`; some tests also read or
 * alter `sample.world` directly.
 */
import { afterAll, beforeEach, describe, expect, test } from 'vitest'
import { startSample } from './server'
import { clientOf, signIn } from './testClient'

const sample = await startSample({ quiet: true })
const visitor = clientOf(sample)

beforeEach(() => sample.reset())
afterAll(() => sample.close())

describe('the institution', () => {
  test.each([
    [undefined, 'GET', 1, 401],
    ['professor', 'GET', 1, 200],
    ['professor', 'GET', 2, 403],
    ['professor', 'PUT', 1, 403],
    ['editora', 'PUT', 1, 403],
    ['admin', 'PUT', 1, 200],
    ['admin', 'PUT', 2, 403],
    ['rede', 'PUT', 1, 403],
    ['rede', 'PUT', 2, 200],
    ['admin', 'GET', 99, 404],
  ])('%s may %s number %i: %i', async (login, method, id, status) => {
    // A row without a login goes through the visitor, who gets 401. With one, the same login
    // passes in one institution and fails in the other: `admin` may PUT 1 but not 2, `rede` the
    // reverse.
    const { call } = login ? await signIn(sample, login) : visitor
    expect(
      (await call(method, `institutions/${id}`, method === 'PUT' ? { name: 'Outra' } : undefined)).status,
    ).toBe(status)
  })

  test('its alias changes by a request of its own, to a free one', async () => {
    const { call } = await signIn(sample, 'admin')
    const form = { subdomainAlias: 'nova-escola', city: 'Olinda', id: 9 }
    const { body } = await call('PUT', 'institutions/1', form, 'institutions')
    // The city is stored, while the id and the alias sent along with it leave the record as it
    // was.
    expect(body.data).toMatchObject({ id: '1', attributes: { city: 'Olinda', subdomain_alias: 'horizonte' } })

    const rename = (alias: string) => call('PUT', 'institutions/1', { subdomain_alias: alias }, 'institution')
    expect((await rename('aurora')).body.errors[0].code).toBe('taken')
    expect((await rename('nova-escola')).status).toBe(200)
    const lookUp = await visitor.get('institutions/institution_by_subdomain?value=nova-escola')
    expect(lookUp.body.data.attributes).toHaveProperty('name', 'Escola Horizonte')
    expect(lookUp.body.data.attributes).not.toHaveProperty('adm_email')
  })
})

describe('accounts', () => {
  test('a first password is made once, by nobody who has one', async () => {
    const profile = { name: 'Nova', password: 'segredo1', password_confirmation: 'segredo1' }
    const make = (login: string) => visitor.call('PUT', `check/users/${login}@escola.example`, profile)
    expect((await make('semnome')).body.data.attributes.name).toBe('Nova')
    // `semnome` got a password one line above, so the second attempt is refused like that of
    // `admin`.
    const again = await Promise.all(['semnome', 'admin', 'convidada', 'bloqueada'].map(make))
    expect(again.map(({ status }) => status)).toEqual([403, 403, 422, 403])
  })

  test('a recovery link serves once', async () => {
    await visitor.call('POST', 'auth/reset_password', { email: 'rede@escola.example', subdomain: 'aurora' })
    const [{ to, link }] = sample.mails
    expect([to, new URL(link).host]).toEqual(['rede@escola.example', `aurora.localhost:${sample.port}`])
    const change = { confirmation_token: link.split('/').at(-1), password: 'outra-senha' }
    const confirm = () => visitor.call('POST', 'auth/reset_password_confirm', change)
    // Asking whether the token exists doesn't use it up: the first confirmation below still
    // succeeds, the second gets 404.
    expect(
      (await visitor.get(`auth/confirm_token_exists?confirmation_token=${change.confirmation_token}`)).status,
    ).toBe(204)
    expect((await confirm()).body.data.attributes).toHaveProperty('access_token')
    expect((await confirm()).status).toBe(404)
  })

  test('an invitation opens a session, and resets no password', async () => {
    const [guest] = sample.world.users.where('email', 'convidada@escola.example')
    sample.world.confirmations.add({ userId: guest.id, kind: 'invitation', token: 'convite' })
    const profile = { confirmation_token: 'convite', name: 'Clara', password: 'segredo1' }
    // The reset endpoint refuses the invitation's token without spending it, as the next request
    // still signs up with it.
    expect((await visitor.call('POST', 'auth/reset_password_confirm', profile)).status).toBe(404)
    const { body } = await visitor.call('POST', 'auth/new_user_confirm', profile)
    expect(body.data.attributes).toMatchObject({ name: 'Clara', status: 'active' })
  })

  test('an e-mail belongs to one account, a device to its owner', async () => {
    const [admin, professor] = [await signIn(sample, 'admin'), await signIn(sample, 'professor')]
    // The capital letter doesn't make it another address: it still counts as taken. The name sent
    // along isn't saved either.
    const { body } = await professor.call('PUT', 'user', { email: 'Admin@escola.example', name: 'X' })
    expect(body.errors[0]).toMatchObject({ code: 'taken', source: { pointer: '/data/attributes/email' } })
    expect(sample.world.users.get(6).name).toBe('Rafael Tavares')

    const device = await professor.call('POST', 'devices', {
      token: 'abc',
      platform: 'ios',
      product: 'pelmaranvos',
    })
    const path = `devices/${device.body.data.id}`
    expect((await admin.call('DELETE', path)).status).toBe(404)
    expect((await professor.call('DELETE', path)).status).toBe(204)
  })

  test('a blocked account loses its open session', async () => {
    const professor = await signIn(sample, 'professor')
    const [role] = sample.world.roles.where('userId', 6)
    // The token stays the same; the session ends because the user's role is switched off.
    sample.world.roles.update(role, { active: false })
    const { status, body } = await professor.get('user')
    expect([status, body.actions]).toEqual([401, ['LOGOUT_USER']])
  })

  test.each([
    ['sincronizada', [404, 404, 200]],
    ['desatualizada', [409, 401]],
    ['recusada', [401, 401]],
  ])('%s waits for the system of her institution', async (identifier, statuses) => {
    const { body } = await visitor.call('POST', 'auth/login', { identifier, password: 'aprender123' })
    const answers: number[] = []
    // Asks one after the other, since the answer depends on how often it was asked: `sincronizada`
    // gets 404 twice and then 200.
    for (let question = 0; question < statuses.length; question++) {
      answers.push((await visitor.call('POST', 'auth/login_confirm', { sso_token: body.sso_token })).status)
    }
    expect(answers).toEqual(statuses)
  })
})

test('planned answers come once and in the place of the usual ones', async () => {
  sample.next({ method: 'GET', path: '/user' }, { drop: true })
  sample.next({ path: /^\/us/ }, { status: 503 })
  sample.next({ path: '/user' }, { delay: 20 })
  await expect(visitor.get('user')).rejects.toThrow()
  // The two calls run in order: the second request takes the 503, the third waits 20 ms and gets
  // the usual 401. The dropped one is recorded too.
  expect([(await visitor.get('user')).status, (await visitor.get('user')).status]).toEqual([503, 401])
  expect(sample.requests.map(({ path }) => path)).toEqual(['/user', '/user', '/user'])
})
