import { test as base, expect, type Page } from '@playwright/test'
import { startSample, type Sample } from '../sample/server'
import type { Phone } from '../testing/phone'

interface World {
  /** Settings of the installation under test. */
  settings: Record<string, string>
  sample: Sample
  /** The address of a page on an institution's own host. */
  at(alias: string, path?: string): string
}

/** Every test has a sample institution of its own. */
export const test = base.extend<World>({
  settings: [{}, { option: true }],
  sample: async ({ settings }, use) => {
    const sample = await startSample({ quiet: true, settings })
    await use(sample)
    await sample.close()
  },
  at: async ({ sample }, use) =>
    use((alias, path = '/') => `http://${alias}.localhost:${sample.port}${path}`),
  baseURL: async ({ at }, use) => use(at('horizonte')),
})

export { expect }

/** The kit page, for tests of single components: `page.goto('/#/Button')`. */
export const kitTest = test.extend<object>({
  sample: async ({ settings }, use) => {
    const sample = await startSample({ quiet: true, settings, dist: 'dist-kit', page: 'kit/index.html' })
    await use(sample)
    await sample.close()
  },
})

/** From the first screen on: the identifier, then the password. */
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

/** Into the text editor with this name, as another program would copy it. */
export const paste = (page: Page, name: string, html: string) =>
  page.getByRole('textbox', { name }).evaluate((text, html) => {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/html', html)
    text.focus()
    text.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  }, html)

export const menu = (page: Page) => page.getByRole('navigation').first()

/** The areas that the frame offers. */
export const areas = (page: Page) => page.getByRole('navigation', { name: 'Áreas' }).getByRole('link')

/** Named after whoever is signed in. */
export const userMenu = (page: Page) => page.getByRole('button', { name: /perfil de|Iniciais de/ })

/** After `page.addInitScript(installPhone)` the phone stands on the window of the page. */
export const onPhone = <Result>(page: Page, use: (phone: Phone) => Result) =>
  page.evaluate(`(${use})(window.phoneShell)`) as Promise<Awaited<Result>>
