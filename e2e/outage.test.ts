import { expect, open, test } from './test'

test('a slow server holds no page back', async ({ page }) => {
  await open(page, 'professor')
  await page.getByRole('link', { name: 'Formação', exact: true }).waitFor()
  await page.route('**/api/**', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 2000))
    await route.continue().catch(() => {})
  })
  const course = page.getByRole('link', { name: 'Cursos' })
  const time = await course.evaluate(async (link: HTMLElement) => {
    const start = performance.now()
    link.click()
    while (!document.querySelector('a[href="#/courses"][aria-current]')) {
      await new Promise(requestAnimationFrame)
    }
    return performance.now() - start
  })
  expect(time).toBeLessThan(1000)
})

test('with the server out of reach a reload brings the user back from the device', async ({
  page,
  sample,
}) => {
  await open(page, 'professor')
  await page.getByRole('link', { name: 'Formação', exact: true }).waitFor()
  await page.route('**/api/**', (route) => route.abort())
  await page.reload()
  await expect(page.getByText('Carregando dados locais devido à instabilidade na conexão.')).toBeVisible()
  await expect(page.getByRole('link', { name: 'Formação', exact: true })).toBeVisible()

  await page.unroute('**/api/**')
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(page.getByRole('button', { name: /Notificações/ })).toContainText('12')
  sample.notify('professor')
  await expect(page.getByRole('region', { name: 'Nova notificação' })).toBeVisible()
})

test('a first page that is out of reach says so, and can be asked for again', async ({ page }) => {
  await open(page, 'admin')
  await page.getByRole('link', { name: 'Formação', exact: true }).waitFor()
  // A new release has taken the place of the one that this page belongs to.
  await page.route(/areas-.*\.js/, (route) => route.abort())
  await page.goto('/user/profile')
  await expect(page.getByText('Não foi possível abrir a página.')).toBeVisible()
  await page.unroute(/areas-.*\.js/)
  await page.getByRole('button', { name: 'Tentar novamente' }).click()
  await expect(page.getByRole('link', { name: 'Formação', exact: true })).toBeVisible()
})

test('an app whose first script is out of reach says so', async ({ page }) => {
  await page.route(/index-.*\.js/, (route) => route.abort())
  await page.goto('/')
  await expect(page.getByText('Não foi possível abrir a página.')).toBeVisible()
  await page.unroute(/index-.*\.js/)
  await page.getByRole('button', { name: 'Tentar novamente' }).click()
  await expect(page.getByLabel('E-mail')).toBeVisible()
})

for (const [script, wait] of [
  [/index-.*\.js/, '#q-app:empty'],
  [/signIn-.*\.js/, '.q-spinner'],
] as const) {
  test(`whoever waits for ${script} in vain reads so after a minute, and it can still come`, async ({
    page,
  }) => {
    let arrive = () => {}
    const held = new Promise<void>((resolve) => (arrive = resolve))
    await page.clock.install()
    await page.route(script, async (route) => {
      await held
      await route.continue()
    })
    await page.goto('/', { waitUntil: 'commit' })
    await page.locator(wait).first().waitFor()
    await page.clock.runFor(60_000)
    await expect(page.getByText('Não foi possível abrir a página.')).toBeVisible()
    arrive()
    await expect(page.getByLabel('E-mail')).toBeVisible()
  })
}

test('what was typed survives a lost connection', async ({ page }) => {
  await page.goto('/')
  await page.getByLabel('E-mail').fill('professor@escola.example')
  await page.route('**/api/**', (route) => route.abort())
  await page.getByRole('button', { name: 'Continuar' }).click()
  await expect(page.getByText('Verifique sua conexão com a internet.')).toBeVisible()
  await page.unroute('**/api/**')
  await page.getByRole('button', { name: 'Continuar' }).click()
  await expect(page.getByLabel('Senha', { exact: true })).toBeVisible()
})

test.describe('the sign-in page of Colégio Aurora', () => {
  test.use({ settings: { INSTITUTION_DOMAIN: 'aurora' } })

  test('waits ten seconds for the institution, which then changes nothing that was typed', async ({
    page,
    at,
  }) => {
    let answer = () => {}
    const held = new Promise<void>((resolve) => (answer = resolve))
    await page.clock.install()
    await page.route('**/institution_by_subdomain*', async (route) => {
      await held
      await route.continue()
    })
    await page.goto(at('aurora'))
    await page.getByLabel('Carregando').last().waitFor()
    await page.clock.runFor(10_000)
    await page.getByLabel('Login, e-mail ou CPF').pressSequentially('diretora')
    answer()
    await expect(page.getByAltText('Colégio Aurora')).toBeVisible()
    await page.keyboard.type('@escola.example')
    await expect(page.getByLabel('E-mail')).toHaveValue('diretora@escola.example')
  })
})

test('a page whose code is gone with an old release opens after a start anew', async ({ page, at }) => {
  await open(page, 'admin', at('horizonte', '/#/processes/scales'))
  await page.getByRole('button', { name: 'Adicionar escala' }).waitFor()
  await page.route(/assets\/.*\.js/, (route) => route.fulfill({ status: 404 }))
  await page.getByRole('link', { name: 'Grupos e Usuários' }).click()
  const retry = page.getByRole('button', { name: 'Tentar novamente' })
  await retry.waitFor()
  await page.unrouteAll()
  await retry.click()
  await expect(page.getByRole('button', { name: 'Criar novo usuário' })).toBeVisible()
})

test('a stage whose code is gone with an old release offers a start anew', async ({ page }) => {
  await open(page, 'professor', '/#/cycle/1')
  const stage = page.getByRole('button', { name: 'Nivelamento' })
  await stage.waitFor()
  // Many hosts answer with the page of the app for what isn't there.
  await page.route(/assets\/.*\.js/, (route) => route.fulfill({ contentType: 'text/html', body: '' }))
  await stage.click()
  const retry = page.getByRole('button', { name: 'Tentar novamente' })
  await retry.waitFor()
  await page.unrouteAll()
  await retry.click()
  await expect(page.getByRole('heading', { name: 'Avaliação Final' })).toBeVisible()
})

test('a video that is chosen after a new release offers a start anew', async ({ page }) => {
  await open(page, 'professor', '/#/user/gallery')
  const add = page.getByRole('button', { name: 'Adicionar vídeo' })
  await add.waitFor()
  // The row itself can be there already.
  await page.route(/assets\/multipartUpload.*\.js/, (route) => route.fulfill({ status: 404 }))
  const chooser = page.waitForEvent('filechooser')
  await add.click()
  await (await chooser).setFiles({ name: 'aula.mp4', mimeType: 'video/mp4', buffer: Buffer.alloc(1000) })
  const panel = page.getByRole('dialog', { name: 'Envio de vídeos' })
  await expect(panel.getByRole('button', { name: 'Tentar novamente' })).toBeVisible()
})

test('what comes on demand comes at the second try when the line failed at the first', async ({ page }) => {
  await open(page, 'professor', '/#/user/gallery')
  const player = /library-.*\.js/
  await page.route(player, (route) => route.abort())
  await page.getByRole('button', { name: 'Assistir a Frações com pizza' }).click()
  await expect(page.getByText('Não foi possível carregar o vídeo.')).toBeVisible()
  await page.unroute(player)
  await page.getByRole('button', { name: 'Tentar novamente' }).click()
  await expect(page.locator('video')).toBeVisible()
})

test('a text that waits for the connection outlasts its page', async ({ page, context }) => {
  await open(page, 'professor', '/#/cycle/6')
  await expect(page.getByRole('button', { name: 'Concluir etapa' })).toBeVisible()
  await context.setOffline(true)
  await page.getByRole('textbox').first().fill('A turma participou.')
  const address = page.url()
  const next = await context.newPage()
  // No question keeps it open.
  await Promise.all([page.waitForEvent('close'), page.close({ runBeforeUnload: true })])
  await context.setOffline(false)
  await next.goto(address)
  await expect(next.getByRole('textbox').first()).toHaveText('A turma participou.')
  await expect(next.getByText(/Salvo em/)).toBeVisible()
})
