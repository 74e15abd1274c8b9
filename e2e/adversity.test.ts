import type { Page } from '@playwright/test'
import { expect, signIn, test, userMenu } from './test'

/** Errors that nothing in the page has caught. */
function hearErrors(page: Page) {
  const errors: Error[] = []
  page.on('pageerror', (error) => errors.push(error))
  return errors
}

test.describe('with outside services', () => {
  test.use({
    settings: {
      CRASH_REPORTER_KEY: '0123456789abcdef0123456789abcdef',
      CAPTCHA_SITE_KEY: 'captcha',
      SUPPORT_CHAT_TOKEN: 'chat',
      SUPPORT_CHAT_HOST: 'https://chat.example',
    },
  })

  test.beforeEach(({ context }) => context.route(/^https:/, (route) => route.abort()))

  test('that are out of reach, the app works on', async ({ page }) => {
    const errors = hearErrors(page)
    await page.goto('/')
    await signIn(page, 'professor')
    await expect(page.getByRole('link', { name: 'Formação', exact: true })).toBeVisible()
    await page.goto('/logout')
    await expect(page.getByLabel('Senha', { exact: true })).toBeVisible()
    await expect(page.getByText('Ajuda')).toBeHidden()
    expect(errors).toEqual([])
  })

  test('a crash report names the user, and holds neither tokens nor what others have written', async ({
    page,
    context,
  }) => {
    const report = page.waitForRequest(/^https:\/\/notify\./)
    const answer = { ok: false, status: 422, problem: 'CLIENT_ERROR', data: { name: 'Ana Souza' } }
    await page.goto('/')
    await signIn(page, 'professor')
    await page.getByRole('link', { name: 'Formação', exact: true }).click()
    await page.evaluate((answer) => {
      location.hash = '#/recovery/the-token-of-a-link'
      console.warn(answer)
      void Promise.reject(answer)
    }, answer)
    const text = (await report).postData()!
    expect(text).toContain('professor@escola.example')
    expect(text).toContain('/#/recovery"')
    expect(text).toContain('Unhandled answer of the server: 422')
    const [token] = (await context.cookies()).filter(({ name }) => name.startsWith('morvish_token'))
    const secrets = ['the-token-of-a-link', token.value, 'Ana Souza', 'Formação']
    for (const secret of secrets) expect(text).not.toContain(secret)
  })

  test('the support chat knows who asks, and where, until the user signs out', async ({ page, context }) => {
    const asked: [string, unknown][] = []
    await page.exposeFunction('tell', (name: string, value: unknown) => void asked.push([name, value]))
    // A widget that answers to every name.
    const widget = `
      let isOpen = false
      supportChatWidget = new Proxy({}, { get: (_, name) => (value) => {
        if (name === 'isOpen') return isOpen
        if (name === 'open' || name === 'close') isOpen = name === 'open'
        void tell(name, value)
      } })`
    await context.route('https://chat.example/js/widget.js', (route) => route.fulfill({ body: widget }))
    const lastOf = (name: string) => asked.filter(([each]) => each === name).at(-1)?.[1]
    /** Its colours change by themselves. */
    const greeting = () =>
      JSON.stringify(
        asked.filter(([name, value]) => name === 'setConfig' && 'content' in Object(value)).at(-1),
      )

    await page.goto('/')
    await signIn(page, 'rede')
    await page.getByRole('button', { name: 'Escola Horizonte' }).click()
    await expect.poll(() => lastOf('setUserProperties')).toMatchObject({ institution: 'Escola Horizonte' })
    expect(lastOf('setExternalId')).toBe('rede@escola.example')
    expect(lastOf('init')).toMatchObject({ config: { headerProperty: { appName: 'Escola Horizonte' } } })
    expect(greeting()).toContain('Olá Joana Figueiredo, em que posso ajudar?')
    await page.getByRole('button', { name: 'Precisa de ajuda?' }).click()
    await expect.poll(() => asked.at(-1)![0]).toBe('open')
    await userMenu(page).click()
    await page.getByText('Colégio Aurora').click()
    await expect.poll(() => lastOf('setUserProperties')).toMatchObject({ institution: 'Colégio Aurora' })

    await page.evaluate(() => void (location.hash = '#/logout'))
    await expect.poll(() => asked.map(([name]) => name)).toContain('clearUser')
    expect(asked.map(([name]) => name)).toContain('close')
    expect(greeting()).toContain('Procure sua resposta em nosso FAQ')
  })
  test('a support chat that comes after the user has left learns nothing of them', async ({
    page,
    context,
  }) => {
    const asked: string[] = []
    await page.exposeFunction('tell', (name: string) => void asked.push(name))
    const widget = `supportChatWidget = new Proxy({}, { get: (_, name) => () => void tell(name) })`
    let answer = () => {}
    const until = new Promise<void>((resolve) => (answer = resolve))
    await context.route('https://chat.example/js/widget.js', async (route) => {
      await until
      await route.fulfill({ body: widget })
    })
    await page.goto('/', { waitUntil: 'commit' })
    await signIn(page, 'professor')
    await expect(userMenu(page)).toBeVisible()
    await page.evaluate(() => void (location.hash = '#/logout'))
    await expect(page.getByLabel('Senha', { exact: true })).toBeVisible()
    answer()
    await expect.poll(() => asked).toContain('init')
    expect(asked).not.toContain('setExternalId')
    expect(asked).not.toContain('setUserProperties')
  })
})

const refusals = {
  'a locked storage': () =>
    void Object.defineProperty(window, 'localStorage', {
      get() {
        throw new DOMException('locked', 'SecurityError')
      },
    }),
  'a full storage': () => {
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError')
    }
  },
  'a browser without cookies': () =>
    void Object.defineProperty(document, 'cookie', { get: () => '', set() {} }),
}

for (const [name, refuse] of Object.entries(refusals)) {
  test(`${name} keeps nobody out`, async ({ page }) => {
    const errors = hearErrors(page)
    await page.addInitScript(refuse)
    await page.goto('/')
    await signIn(page, 'professor')
    await page.getByRole('link', { name: 'Cursos' }).click()
    await expect(page).toHaveURL(/#\/courses/)
    await page.goto('/#/logout')
    await expect(page.getByLabel(/E-mail|Senha/).first()).toBeVisible()
    expect(errors).toEqual([])
  })
}
