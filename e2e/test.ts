import { test as base, expect, type Locator, type Page } from '@playwright/test'
import { openSession } from '../sample/resources/signIn'
import { startSample, type Sample, type SampleOptions } from '../sample/server'
import { settings as defaults } from '../src/platform/settings'
import type { Phone } from '../testing/phone'

interface World {
  /** Settings of the installation under test. */
  settings: Record<string, string>
  sample: Sample
  /** The address of a page on an institution's own host. */
  at(alias: string, path?: string): string
}

/** That of the test at work: a worker runs one after the other. */
let current: Sample

async function runSample(options: SampleOptions, use: (sample: Sample) => Promise<void>) {
  current = await startSample({ quiet: true, ...options })
  await use(current)
  await current.close()
}

/** Every test has a sample institution of its own. */
export const test = base.extend<World>({
  settings: [{}, { option: true }],
  sample: ({ settings }, use) => runSample({ settings }, use),
  at: async ({ sample }, use) =>
    use((alias, path = '/') => `http://${alias}.localhost:${sample.port}${path}`),
  baseURL: async ({ at }, use) => use(at('horizonte')),
})

export { expect }

/** The kit page, for tests of single components: `page.goto('/#/Button')`. */
export const kitTest = test.extend<object>({
  sample: ({ settings }, use) => runSample({ settings, dist: 'dist-kit', page: 'kit/index.html' }, use),
})

/** The page at this address, where the user signed in before. It leaves the browser as `signIn` does, in half the time. */
export async function open(page: Page, login: string, address = '/') {
  const [user] = current.world.users.where('email', `${login}@escola.example`)
  const cookie = (setting: string, value: string | number) => ({
    name: `${setting}_${defaults.BUILD_TARGET}`,
    value: String(value),
    url: new URL(address, `http://horizonte.localhost:${current.port}`).origin,
  })
  await page
    .context()
    .addCookies([
      cookie(defaults.COOKIE_ACCESS_TOKEN, openSession(current.world, user)),
      cookie(defaults.COOKIE_USER_ID, user.id),
    ])
  await page.goto(address)
  const { name, email, thumbUrl } = user
  await page.evaluate(
    ([key, value]) => localStorage.setItem(key, value),
    [defaults.STORAGE_KEY_LOGIN_INFO, JSON.stringify({ name, email, thumbUrl })],
  )
}

/** For tests of signing in. From the first screen on: the identifier, then the password. */
export async function signIn(page: Page, login: string, password = 'aprender123') {
  await page.getByLabel('E-mail').fill(`${login}@escola.example`)
  await page.getByRole('button', { name: 'Continuar' }).click()
  await page.getByLabel('Senha', { exact: true }).fill(password)
  await page.getByRole('button', { name: 'Entrar', exact: true }).click()
}

/** From the list of a cycle: its mentor takes these teachers along on the phone. */
export async function takeAlong(page: Page, ...teachers: string[]) {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await press('Selecionar')
  for (const name of teachers) await page.getByRole('checkbox', { name: new RegExp(name) }).click()
  for (const name of ['Baixar', 'Continuar', 'Ok']) await press(name)
}

/** The user returns to this page from another one. */
export const comeBack = (page: Page) =>
  page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))

/** Into the text editor with this name, as another program would copy it. */
export const paste = (page: Page, name: string, html: string) =>
  page.getByRole('textbox', { name }).evaluate((text, html) => {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/html', html)
    text.focus()
    text.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  }, html)

/** The dialog on top, or that of this name. One that is closing is no longer it. */
export const dialog = (page: Page, name?: string | RegExp) =>
  page.getByRole('dialog', { name }).and(page.locator(':not([inert])')).last()

/** All, until they are gone: for counting them. */
export const dialogs = (page: Page) => page.getByRole('dialog')

/** Minutes pass in a moment, until this is there. The page needs a clock of its own first: `page.clock.install()`. */
export const skipTimeUntil = (page: Page, sight: Locator) =>
  expect(async () => {
    await page.clock.fastForward(10_000)
    await expect(sight).toBeVisible({ timeout: 200 })
  }).toPass({ intervals: [50] })

/** A button, and not its like in a dialog that is closing. */
export const act = (place: Page | Locator, name: string | RegExp) =>
  place.getByRole('button', { name, exact: true }).and(place.locator(':not([role=dialog][inert] *, [inert])'))

export const menu = (page: Page) => page.getByRole('navigation').first()

/** The areas that the frame offers. */
export const areas = (page: Page) => page.getByRole('navigation', { name: 'Áreas' }).getByRole('link')

/** Named after whoever is signed in. */
export const userMenu = (page: Page) => page.getByRole('button', { name: /perfil de|Iniciais de/ })

/** After `page.addInitScript(installPhone)` the phone stands on the window of the page. */
export const onPhone = <Result>(page: Page, use: (phone: Phone) => Result) =>
  page.evaluate(`(${use})(window.phoneShell)`) as Promise<Awaited<Result>>
