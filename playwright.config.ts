/*
 * Runs the tests under `e2e` in two projects on the same Chromium, split by file name:
 * `*.phone.test.ts` goes to the phone project with touch and a small screen, the rest to desktop.
 * On CI a forgotten `test.only` makes the run fail.
 */
import { defineConfig, devices } from '@playwright/test'
import { findQuickChromium } from './tools/install.js'

export default defineConfig({
  testDir: 'e2e',
  testMatch: '*.test.ts',
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  // What fails once is listed as flaky, what fails twice has failed.
  retries: 1,
  // Enough for a busy machine.
  timeout: 90_000,
  expect: { timeout: 15_000 },
  workers: '75%',
  reporter: 'list',
  use: {
    locale: 'pt-BR',
    timezoneId: 'America/Sao_Paulo',
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: findQuickChromium() },
  },
  projects: [
    { name: 'desktop', testIgnore: '*.phone.test.ts', use: { viewport: { width: 1440, height: 900 } } },
    {
      name: 'phone',
      testMatch: '*.phone.test.ts',
      use: {
        userAgent: devices['iPhone 13'].userAgent,
        viewport: { width: 390, height: 844 },
        isMobile: true,
        hasTouch: true,
      },
    },
  ],
})
