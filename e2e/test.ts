import { test as base, expect } from '@playwright/test'
import { startSample, type Sample } from '../sample/server'

interface World {
  /** Settings of the installation under test. */
  settings: Record<string, string>
  sample: Sample
  signIn(login: string, page?: string): Promise<void>
}

/** Every test has a sample institution of its own. */
export const test = base.extend<World>({
  settings: [{}, { option: true }],
  sample: async ({ settings }, use) => {
    const sample = await startSample({ dist: 'dist', quiet: true, settings })
    await use(sample)
    await sample.close()
  },
  baseURL: async ({ sample }, use) => use(`http://horizonte.localhost:${sample.port}`),
  signIn: async ({ page }, use) => {
    await use(async (login, place = '/') => {
      await page.goto(place)
      await page.getByLabel('E-mail').fill(`${login}@escola.example`)
      await page.getByRole('button', { name: 'Continuar' }).click()
      await page.getByLabel('Senha').fill('aprender123')
      await page.getByRole('button', { name: 'Entrar' }).click()
    })
  },
})

export { expect }
