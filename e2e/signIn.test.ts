/*
 * Walks through signing in as a visitor does, from the first screen, a recovery link or a link of
 * another system, up to the page that opens. The `sample` fixture gives a test its own server, so
 * users, mails and recorded requests start afresh. Tests reach into `sample` for what a visitor
 * can't do: adding a recovery token, losing an answer or holding one back. An answer set with
 * `sample.next` has to be queued before the click or visit that sends the request.
 */
import { expect, open, signIn, skipTimeUntil, test, userMenu } from './test'

test('a visitor signs in and stands on the page that was asked for', async ({ page }) => {
  // The path is asked for without a hash, and the app has to carry it through the sign-in into its
  // hash route. The `$` in the check below also rules out anything left over behind it.
  await page.goto('/reports/general')
  await signIn(page, 'admin')
  await expect(page).toHaveURL(/#\/reports\/general$/)
  await expect(page.getByRole('link', { name: 'Relatórios' })).toHaveAttribute('aria-current', 'page')
})

test('who is signed in already goes straight to the page that was asked for', async ({ page }) => {
  await page.goto('/')
  await signIn(page, 'admin')
  // The click in `signIn` doesn't wait for the session. Without this check the next `goto` could
  // leave the page while the sign-in is still under way.
  await expect(page.getByRole('link', { name: 'Relatórios' })).toBeVisible()
  await page.goto('/login?redirect=/reports/general')
  await expect(page).toHaveURL(/#\/reports\/general$/)
})

test('every refusal gets its own answer', async ({ page }) => {
  await page.goto('/')
  const identify = async (login: string) => {
    await page.getByLabel('E-mail').fill(`${login}@escola.example`)
    await page.getByRole('button', { name: 'Continuar' }).click()
  }
  await identify('ninguem')
  await expect(
    page.getByText('Confira seu usuário de acesso ou contate o administrador da conta'),
  ).toBeVisible()
  for (const [login, answer] of [
    ['bloqueada', 'Sua conta está bloqueada'],
    ['convidada', 'Falta aceitar o convite'],
  ]) {
    await identify(login)
    await expect(page.getByRole('dialog')).toContainText(answer)
    await page.getByRole('dialog').getByRole('button', { name: 'Ok' }).click()
    // The next round looks for a dialog again. If this one were still closing, there could be two,
    // and the check would be ambiguous.
    await expect(page.getByRole('dialog')).toBeHidden()
  }
  await identify('professor')
  await page.getByLabel('Senha', { exact: true }).fill('errada')
  await page.getByRole('button', { name: 'Entrar', exact: true }).click()
  await expect(page.getByText('Confira sua senha de acesso')).toBeVisible()
})

for (const login of ['nova', 'semnome']) {
  test(`${login} makes a profile and goes on into the app`, async ({ page, sample }) => {
    await page.goto('/')
    await page.getByLabel('E-mail').fill(`${login}@escola.example`)
    await page.getByRole('button', { name: 'Continuar' }).click()
    if (login === 'semnome') await page.getByLabel('Nome').fill('Sônia Prado')
    // `exact` is needed because labels match by part and without regard to case: "Senha" would
    // also find "Confirme a senha".
    await page.getByLabel('Senha', { exact: true }).fill('segredo1')
    await page.getByLabel('Confirme a senha').fill('segredo1')
    // The answer to the first try is lost.
    sample.next({ method: 'PUT', path: /^\/check/ }, { lose: true })
    const send = page.getByRole('button', { name: 'Criar perfil e começar' })
    await send.click()
    await expect(page.getByText('Verifique sua conexão com a internet.')).toBeVisible()
    // Nothing is typed again, so the form has to keep its values after the failure, and the second
    // try has to succeed even if the first one already reached the server.
    await send.click()
    await expect(page.getByRole('link', { name: 'Formação', exact: true })).toBeVisible()
  })
}

test('a password whose answer was lost leads its owner in, whoever was here before', async ({
  page,
  sample,
}) => {
  const [{ id: userId }] = sample.world.users.where('email', 'professor@escola.example')
  const { token } = sample.world.confirmations.add({ userId, kind: 'recovery', token: 'esquecida' })
  // The link belongs to the teacher, but the browser holds the mentor's session. The page
  // therefore has to say who is signed in before it lets the password be changed.
  await open(page, 'mentora', `/#/recovery/${token}`)
  await expect(page.getByRole('alert')).toContainText('mentora@escola.example')
  await page.getByRole('button', { name: 'Alterar senha' }).click()
  await page.getByLabel('Digite sua nova senha').fill('outra-senha')
  await page.getByLabel('Confirme sua senha').fill('outra-senha')
  sample.next({ path: '/auth/reset_password_confirm' }, { lose: true })
  await page.getByRole('button', { name: 'Alterar minha senha' }).click()
  await expect(page.getByText('Verifique sua conexão com a internet.')).toBeVisible()
  await page.getByRole('button', { name: 'Alterar minha senha' }).click()
  await expect(page.getByText('Sua nova senha pode já estar valendo')).toBeVisible()
  // The browser must now stand on the first screen, where `signIn` begins. Getting in with the new
  // password shows that the change took hold although its answer was lost, and the menu must name
  // the owner of the link, not the mentor from before.
  await signIn(page, 'professor', 'outra-senha')
  await expect(userMenu(page)).toHaveAccessibleName(/Rafael Tavares/)
})

test('a forgotten password is replaced through the link of the mail', async ({ page, sample }) => {
  await page.goto('/')
  await page.getByLabel('E-mail').fill('professor@escola.example')
  await page.getByRole('button', { name: 'Continuar' }).click()
  await page.getByRole('button', { name: 'Esqueceu a senha?' }).click()
  await page.getByRole('button', { name: 'Recuperar minha senha' }).click()
  // `sample.mails` is a plain array and reading it doesn't wait, so the page has to report the
  // mail as sent before its link is taken.
  await expect(page.getByRole('button', { name: 'E-mail enviado com sucesso' })).toBeVisible()

  await page.goto(sample.mails[0].link)
  await page.getByLabel('Digite sua nova senha').fill('outra-senha')
  await page.getByLabel('Confirme sua senha').fill('outra-senha')
  await page.getByRole('button', { name: 'Alterar minha senha' }).click()
  await expect(page.getByRole('link', { name: 'Formação', exact: true })).toBeVisible()
})

test('a link from another system asks whoever is signed in as somebody else, and nobody besides', async ({
  page,
  sample,
}) => {
  const [teacher, mentor] = ['professor', 'mentora'].map(
    (login) => sample.world.users.where('email', `${login}@escola.example`)[0].name,
  )
  const link = sample.links.singleSignOn
  // Checks both that the app is open and whose session it is, since the link alone would look the
  // same for either user.
  const isHome = async (name: string | null) => {
    await expect(page.getByRole('link', { name: 'Formação', exact: true })).toBeVisible()
    await expect(userMenu(page)).toHaveAccessibleName(`Foto de perfil de ${name}`)
  }
  await page.goto(link)
  await isHome(mentor)

  await open(page, 'professor')
  await isHome(teacher)
  // An outdated link ends no session.
  await page.goto(`${link}-outdated`)
  await expect(page.getByText('Você já está logado.')).toBeVisible()
  await page.goto(link)
  // A locator is looked up anew at each use, so this one serves both visits to the link. `[^]*`
  // also matches line breaks between the two addresses.
  const question = page.getByRole('alert').filter({
    hasText: /Você está como\s*professor@[^]*Entrar como\s*mentora@/,
  })
  await question.getByRole('button', { name: 'Continuar como estou' }).click()
  await isHome(teacher)
  await page.goto(link)
  await question.getByRole('button', { name: 'Entrar' }).click()
  await isHome(mentor)
})

test('a slow line keeps nobody out who comes by a link', async ({ page, sample }) => {
  const inside = page.getByRole('link', { name: 'Formação', exact: true })
  // The function given to `Promise` runs at once, so `release` is already the real resolver when
  // it is returned, not the empty one it starts with.
  const holdBack = (path: string) => {
    let release = () => {}
    sample.next({ path }, { until: new Promise<void>((resolve) => (release = resolve)) })
    return release
  }
  // The request has to be out before the 15 seconds pass. Otherwise the clock could run on before
  // the page has begun to wait, and the slow line would go untested.
  const wait = async (path: string) => {
    await expect.poll(() => sample.requests.some((request) => request.path === path)).toBe(true)
    await page.clock.runFor(15_000)
  }
  // The clock goes in before the page loads, so that the timers of the app run on it from the
  // start.
  await page.clock.install()
  const tellUser = holdBack('/user')
  await page.goto(sample.links.singleSignOn)
  await wait('/user')
  tellUser()
  await expect(inside).toBeVisible()

  const [{ id: userId }] = sample.world.users.where('email', 'professor@escola.example')
  sample.world.confirmations.add({ userId, kind: 'recovery', token: 'esquecida' })
  await page.context().clearCookies()
  const institution = '/institutions/institution_by_subdomain'
  // Loading the app above may have asked for the institution already. `wait` would find that old
  // request and not wait for the new one.
  sample.requests.length = 0
  const tellInstitution = holdBack(institution)
  await page.goto('/recovery/esquecida')
  await page.getByLabel('Digite sua nova senha').fill('outra-senha')
  await page.getByLabel('Confirme sua senha').fill('outra-senha')
  await wait(institution)
  await page.getByRole('button', { name: 'Alterar minha senha' }).click()
  await expect(inside).toBeVisible()
  // Released after the app is open, which shows that getting in didn't depend on this answer.
  tellInstitution()
})

test.describe('where another system confirms the sign-in', () => {
  test.use({ settings: { INSTITUTION_DOMAIN: 'parceiro' } })

  test.beforeEach(async ({ page, at }) => {
    await page.clock.install()
    await page.goto(at('parceiro'))
  })

  for (const login of ['sincronizada', 'sememail', 'desatualizada', 'recusada']) {
    test(login, async ({ page }) => {
      // Listening starts before the clicks, so the window can't open unnoticed. Where none opens,
      // the wait is rejected when the page closes, and the `catch` keeps that from surfacing as an
      // error.
      const popup = page.waitForEvent('popup', { timeout: 0 }).catch(() => undefined)
      await page.getByLabel('Login, e-mail ou CPF').fill(login)
      await page.getByRole('button', { name: 'Continuar' }).click()
      await page.getByLabel('Senha', { exact: true }).fill('aprender123')
      await page.getByRole('button', { name: 'Entrar', exact: true }).click()
      await expect(page.getByText('Sincronizando dados...')).toBeVisible()

      if (login === 'recusada') {
        return skipTimeUntil(page, page.getByText('Confira sua senha de acesso'))
      }
      if (login === 'desatualizada') {
        await skipTimeUntil(page, page.getByRole('dialog', { name: 'Atualize seu cadastro' }))
        // The route is set on the context because one set on the page wouldn't cover the new
        // window.
        await page
          .context()
          .route('https://parceiro.example/**', (route) => route.fulfill({ body: 'Cadastro' }))
        await page.getByRole('button', { name: 'Atualizar meu cadastro' }).click()
        return expect((await popup)!.getByText('Cadastro')).toBeVisible()
      }
      // This case has one more form to fill in and then ends like `sincronizada`, inside the app.
      // The two cases above return early.
      if (login === 'sememail') {
        await skipTimeUntil(page, page.getByLabel('E-mail'))
        await page.getByLabel('E-mail').fill('nova.pessoa@parceiro.example')
        await page.getByRole('button', { name: 'Começar' }).click()
      }
      await skipTimeUntil(page, page.getByRole('link', { name: 'Formação', exact: true }))
    })
  }
})
