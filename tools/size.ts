import { chromium } from '@playwright/test'
import { gzipSync } from 'node:zlib'
import { startSample } from '../sample/server'
import { findChromium } from './install.js'

const LIMIT = 145

/** What a browser loads to show the sign-in page: scripts and styles, in KB as they travel. */
async function measureSignInPage(): Promise<[string, number][]> {
  const sample = await startSample({ quiet: true })
  const browser = await chromium.launch({ executablePath: findChromium() })
  const page = await browser.newPage()
  const files: Promise<[string, number]>[] = []
  page.on('response', (response) => {
    if (!['script', 'stylesheet'].includes(response.request().resourceType())) return
    const name = new URL(response.url()).pathname.split('/').at(-1)!
    files.push(response.body().then((body) => [name, gzipSync(body).length / 1000]))
  })
  await page.goto(`http://horizonte.localhost:${sample.port}`)
  await page.getByRole('button', { name: 'Continuar' }).waitFor()
  await page.waitForLoadState('networkidle')
  const measured = await Promise.all(files)
  await browser.close()
  await sample.close()
  return measured.sort(([, one], [, other]) => other - one)
}

const files = await measureSignInPage()
const total = files.reduce((sum, [, size]) => sum + size, 0)
for (const [name, size] of files) console.log(`${size.toFixed(1).padStart(7)} KB  ${name}`)
console.log(`${total.toFixed(1).padStart(7)} KB  in all, of ${LIMIT} at most`)
process.exitCode = total > LIMIT ? 1 : 0
