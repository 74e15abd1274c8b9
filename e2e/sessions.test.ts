import { act, areas, comeBack, dialog, expect, open, signIn, test, userMenu } from './test'

const ofAurora = ['Formação', 'Relatórios', 'Grupos e Usuários']
const ofHorizonte = ['Formação', 'Cursos', 'Canais']

test('the way back from another site leads into the session that is open now', async ({
  page,
  context,
  sample,
  at,
}) => {
  await page.goto('/')
  await signIn(page, 'professor')
  await expect(userMenu(page)).toBeVisible()
  await page.reload()
  await expect(userMenu(page)).toBeVisible()
  await page.goto(at('aurora', '/pictures/aurora-icon.svg'))
  const other = await context.newPage()
  await other.goto('/logout')
  await other.getByRole('button', { name: 'Entrar com outra conta' }).click()
  await signIn(other, 'mentora')
  await expect(userMenu(other)).toBeVisible()
  await page.goBack()
  const [{ name }] = sample.world.users.where('email', 'mentora@escola.example')
  await expect(userMenu(page)).toHaveAccessibleName(`Foto de perfil de ${name}`)
})

test('a page that was left open makes way for whoever has signed in since', async ({ page, context }) => {
  await page.goto('/#/settings/users')
  await signIn(page, 'admin')
  await expect(page).toHaveURL(/settings\/users$/)
  await expect(userMenu(page)).toBeVisible()
  // A day has passed.
  await context.clearCookies()
  const other = await context.newPage()
  await other.goto('/')
  await other.getByRole('button', { name: 'Entrar com outra conta' }).click()
  await signIn(other, 'professor')
  await expect(userMenu(other)).toBeVisible()
  await comeBack(page)
  await expect(page).toHaveURL(/processes\/mentored$/)
  await expect(userMenu(page)).toBeVisible()
  await expect(page.getByText(/permissões/)).toHaveCount(0)
})

test('a sign-in page that was left open leads on once somebody has signed in elsewhere', async ({
  page,
  context,
}) => {
  await page.goto('/#/user/profile')
  await expect(page.getByLabel('E-mail')).toBeVisible()
  const other = await context.newPage()
  await other.goto('/')
  await signIn(other, 'professor')
  await expect(userMenu(other)).toBeVisible()
  await comeBack(page)
  await expect(page).toHaveURL(/user\/profile$/)
  await expect(userMenu(page)).toBeVisible()
})

test('who changes the institution before an answer is there hears of no lost connection', async ({
  page,
  sample,
  at,
}) => {
  await page.goto(at('app', '/#/processes/scales'))
  await signIn(page, 'rede')
  sample.next({ path: /institutions\/2\/scales$/ }, { delay: 3000 })
  await page.getByRole('button', { name: 'Colégio Aurora' }).click()
  await expect.poll(() => sample.requests.some(({ path }) => path === '/institutions/2/scales')).toBe(true)
  await userMenu(page).click()
  await page.getByText('Escola Horizonte').click()
  await expect(areas(page)).toHaveText(ofHorizonte)
  const asked = sample.requests.length
  await areas(page).first().click()
  await page.reload()
  await expect(areas(page)).toHaveText(ofHorizonte)
  await expect(page.getByText(/conexão/)).toHaveCount(0)
  expect(sample.requests.slice(asked).filter(({ path }) => path.startsWith('/institutions/2'))).toEqual([])
})

test('links of another institution open at any time, and leave the own one as it was', async ({
  page,
  sample,
}) => {
  const links = async () => {
    await page.goto(sample.links.invitation)
    await page.getByRole('button', { name: 'Aceitar convite' }).click()
    await expect(page.getByLabel('Seu nome')).toBeVisible()
    await page.goto(sample.links.publicCycle)
    await expect(page.getByLabel('Seu cpf')).toBeVisible()
    await page.goto(sample.mails[0].link)
    await page.getByRole('button', { name: 'Alterar senha' }).click()
    await expect(page.getByLabel('Digite sua nova senha')).toBeVisible()
  }
  await page.goto('/')
  await page.getByLabel('E-mail').fill('mentora@escola.example')
  await page.getByRole('button', { name: 'Continuar' }).click()
  await page.getByRole('button', { name: 'Esqueceu a senha?' }).click()
  await page.getByRole('button', { name: 'Recuperar minha senha' }).click()
  await expect.poll(() => sample.mails.length).toBe(1)

  await page.goto('/')
  await page.reload()
  await page.getByRole('button', { name: 'Entrar com outra conta' }).click()
  await signIn(page, 'rede')
  const choice = page.getByRole('button', { name: 'Colégio Aurora' })
  await expect(choice).toBeVisible()
  const address = page.url()
  await links()
  await page.goto(address)
  await choice.click()
  await expect(areas(page)).toHaveText(ofAurora)

  await links()
  const asked = sample.requests.length
  await page.evaluate(() => void (location.hash = '#/processes/scales'))
  await expect(areas(page)).toHaveText(ofAurora)
  await expect(page.getByRole('button', { name: /Adicionar escala|Criar escala/ })).toBeVisible()
  expect(sample.requests.slice(asked).map(({ path }) => path)).toContain('/institutions/2/scales')
})

test('an invitation that was open before somebody signed in asks them, too', async ({
  page,
  context,
  sample,
}) => {
  await page.goto(sample.links.invitation)
  await expect(page.getByLabel('Seu nome')).toBeVisible()
  await open(await context.newPage(), 'professor')
  await comeBack(page)
  await expect(page.getByRole('alert')).toContainText('professor@escola.example')
})

test('a link opens the institution that it names, all else the one used last, and what is shared leads back there', async ({
  page,
  context,
  at,
}) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.goto(at('aurora', '/#/processes/scales'))
  await signIn(page, 'rede')
  await expect(page).toHaveURL(/#\/processes\/scales$/)
  await expect(areas(page)).toHaveText(ofAurora)
  await userMenu(page).click()
  await page.getByText('Escola Horizonte').click()
  await expect(areas(page)).toHaveText(ofHorizonte)

  const openedByApp = context.waitForEvent('page')
  await areas(page)
    .last()
    .click({ modifiers: ['ControlOrMeta'] })
  await expect(areas(await openedByApp)).toHaveText(ofHorizonte)
  for (const [path, found] of [
    ['/', ofHorizonte],
    ['/#/processes/scales', ofAurora],
  ] as const) {
    const other = await context.newPage()
    await other.goto(at('aurora', path))
    await expect(areas(other)).toHaveText(found)
  }

  await page.reload()
  await expect(areas(page)).toHaveText(ofHorizonte)
  await page.evaluate(() => void (location.hash = '#/channels/sala-de-aula-viva'))
  await page
    .getByRole('button', { name: /Chamada cantada/ })
    .first()
    .click()
  await page.getByRole('button', { name: 'Compartilhar' }).first().click()
  await expect(page.getByText('Link do vídeo copiado com sucesso.')).toBeVisible()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toContain(at('horizonte', '/channels/'))
})

test('whoever signs out takes along what was kept for another domain', async ({ page, context }) => {
  await page.goto('/')
  await signIn(page, 'professor')
  await expect(userMenu(page)).toBeVisible()
  // As before the installation changed its setting.
  await page.evaluate(() => {
    for (const cookie of document.cookie.split('; '))
      document.cookie = `${cookie}; path=/; domain=${location.hostname}`
  })
  await userMenu(page).click()
  await page.getByText('Sair', { exact: true }).click()
  await expect(page).toHaveURL(/#\/login$/)
  expect(await context.cookies()).toEqual([])
})

test('a text that could not be saved holds no page of a user who has left', async ({
  page,
  context,
  sample,
  at,
}) => {
  await open(page, 'rede', at('aurora', '/#/settings/groups'))
  await page.getByRole('button', { name: 'Organizar minha conta' }).click()
  await page
    .getByRole('button', { name: /^Adicionar equipe/ })
    .first()
    .click()
  sample.next({ method: 'PUT', path: /groups\/\d+$/ }, { status: 503 })
  await page.getByLabel('Nome da equipe').pressSequentially('Turma da noite')
  await expect(page.getByText('Erro ao editar equipe.')).toBeVisible()
  page.on('dialog', (question) => question.dismiss())
  await (await context.newPage()).goto(at('aurora', '/#/logout'))
  await expect(page).toHaveURL(/#\/login/)
})

test.describe('institutions below one domain', () => {
  test.use({ settings: { COOKIES_DOMAIN: 'rede.localhost' } })

  test('"Sair" in one of them is heard by the pages of the others', async ({ page, context, at }) => {
    await page.goto(at('horizonte.rede', '/#/processes/scales'))
    await signIn(page, 'rede')
    await expect(areas(page)).toHaveText(ofHorizonte)
    const other = await context.newPage()
    await other.goto(at('aurora.rede', '/#/settings/users'))
    await expect(areas(other)).toHaveText(ofAurora)
    await userMenu(page).click()
    await page.getByText('Sair', { exact: true }).click()
    await expect(page).toHaveURL(/#\/login$/)
    await comeBack(other)
    await expect(other.getByText('Sua sessão terminou.')).toBeVisible()
    await expect(other).toHaveURL(/#\/login$/)
  })

  test('one that is opened while the server is out of reach ends no session', async ({
    page,
    context,
    at,
  }) => {
    await page.goto(at('aurora.rede', '/#/processes/scales'))
    await signIn(page, 'rede')
    await act(page, 'Criar escala').click()
    const name = dialog(page).getByRole('textbox').first()
    await name.fill('Escala nova')
    const other = await context.newPage()
    await other.route('**/api/**', (route) => route.fulfill({ status: 502 }))
    await other.goto(at('horizonte.rede', '/#/channels'))
    await expect(other).toHaveURL(/#\/login/)
    await comeBack(page)
    await other.unroute('**/api/**')
    await other.evaluate(() => dispatchEvent(new Event('online')))
    await expect(areas(other)).toHaveText(ofHorizonte)
    await expect(other).toHaveURL(/#\/channels$/)
    await expect(name).toHaveValue('Escala nova')
  })
})

test('an address that was copied after a change of institution opens the new one', async ({
  page,
  context,
  at,
}) => {
  const open = async (address: string) => {
    const other = await context.newPage()
    await other.goto(address)
    return other
  }
  await page.goto(at('horizonte', '/#/processes/scales'))
  await signIn(page, 'rede')
  await expect(areas(page)).toHaveText(ofHorizonte)
  await areas(page).last().click()
  await expect(page).toHaveURL(/channels$/)
  const former = page.url()
  await userMenu(page).click()
  await page.getByText('Colégio Aurora').click()
  await expect(areas(page)).toHaveText(ofAurora)
  await areas(page).last().click()
  await expect(page).toHaveURL(/settings\/users$/)
  const copied = page.url()
  await expect(areas(await open(former))).toHaveText(ofHorizonte)
  await expect(areas(await open(copied))).toHaveText(ofAurora)

  // To a page from before the change.
  await page.goBack()
  await page.goBack()
  await expect(page).toHaveURL(at('horizonte', '/?institution=2#/processes/all'))
  // In the same tab.
  await page.goto(former)
  await expect(areas(page)).toHaveText(ofHorizonte)
  // Nobody's institution.
  await page.goto(at('horizonte', '/?institution=constructor#/channels'))
  await expect(areas(page)).toHaveText(ofHorizonte)

  // A bookmark, on another day.
  await context.clearCookies()
  const later = await open(copied)
  await later.getByRole('button', { name: 'Entrar com outra conta' }).click()
  await signIn(later, 'rede')
  await expect(areas(later)).toHaveText(ofAurora)
  await expect(later).toHaveURL(/settings\/users$/)
})
