/*
 * Writes a small build into a fresh temporary folder, starts one sample server on it and checks
 * over HTTP what comes back for pages, built files, document views and API lists. Every test
 * shares that server. Paths are asked for through `get`, which hands back status, caching and text
 * together, while the compression test uses fetch with a signed-in token.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { request } from 'node:http'
import { afterAll, expect, test } from 'vitest'
import { startSample } from './server'
import { signIn } from './testClient'

const folder = mkdtempSync(join(tmpdir(), 'host-'))
const dist = join(folder, 'dist')
mkdirSync(join(dist, 'assets'), { recursive: true })
// It lies beside `dist`, one step above what is served, so `/../secret.txt` would reach it if a
// path could climb.
writeFileSync(join(folder, 'secret.txt'), 'secret')
writeFileSync(join(dist, 'assets/app.js'), 'run()')
writeFileSync(join(dist, 'index.html'), '<script type="application/json" id="settings">{}</script>')
/**
 * Written raw, `</script>` would end the settings element early, and `$&` would turn into the
 * matched tag if the replacement were a string and not a function.
 */
const settings = { PRODUCT_TITLE: '</script><b>$&' }
const sample = await startSample({ quiet: true, dist, settings })

afterAll(async () => {
  await sample.close()
  // The server reads its files from this folder, so it is closed first.
  rmSync(folder, { recursive: true })
})

/** Unlike fetch, it sends the path as it is. */
const get = (path: string) =>
  new Promise<{ status?: number; caching?: string; text: string }>((resolve) => {
    request(`${sample.url}/`, { path }, async (response) => {
      const chunks = await response.toArray()
      const caching = response.headers['cache-control']
      resolve({ status: response.statusCode, caching, text: Buffer.concat(chunks).toString() })
    }).end()
  })

test('every page of the app is the one page, with the settings of this installation', async () => {
  for (const path of ['/', '/index.html', '/recovery/abc', '/channels/x?videoId=9']) {
    const { text, caching } = await get(path)
    // The match runs to the last closing tag, so a raw `<` in a setting would land in `json` and
    // fail the check below.
    const [, json] = /id="settings">(.*)<\/script>$/.exec(text)!
    expect(JSON.parse(json)).toMatchObject(settings)
    expect([json.includes('<'), caching]).toEqual([false, 'no-cache'])
  }
})

test('built files are kept for good, missing ones are not mistaken for pages', async () => {
  expect(await get('/assets/app.js')).toMatchObject({ text: 'run()', caching: 'max-age=31536000, immutable' })
  expect((await get('/assets/old.js')).status).toBe(404)
})

// `%2f` and `%2e` become `/` and `.` only when the path is decoded. A lone `%` can't be decoded,
// which `readFrom` treats as a missing file.
test.each(['/../secret.txt', '/..%2fsecret.txt', '/assets/..%2f..%2fsecret.txt', '/%2e%2e/secret.txt', '/%'])(
  '%s leads nowhere else',
  async (path) => {
    expect((await get(path)).text).not.toContain('secret')
  },
)

test('documents are shown by their names, and addresses that run something are not', async () => {
  const view = (address: string) => get(`/gview?url=${encodeURIComponent(address)}&embedded=true`)
  const { text } = await view('http://a.example/plano%20<b>.pdf?a=1&b="2"')
  expect(text).toContain('plano &lt;b&gt;.pdf</h1>')
  expect(text).toContain('href="http://a.example/plano%20&lt;b&gt;.pdf?a=1&amp;b=&quot;2&quot;"')
  expect((await view('javascript:alert(1)')).status).toBe(400)
})

test('long answers of the API are compressed, short ones are not', async () => {
  const { token } = await signIn(sample, 'admin')
  const encodingOf = async (path: string) => {
    const headers = { Authorization: `Bearer ${token}` }
    const response = await fetch(`${sample.url}/api/institutions/1/${path}`, { headers })
    expect(await response.json()).toHaveProperty('data')
    return response.headers.get('content-encoding')
  }
  expect([await encodingOf('users'), await encodingOf('groups?filter[name][eq]=Nada')]).toEqual([
    'gzip',
    null,
  ])
})
