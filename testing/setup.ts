import { config, enableAutoUnmount } from '@vue/test-utils'
import { EventSource } from 'eventsource'
import { afterAll, afterEach, vi } from 'vitest'
import { startSample } from '../sample/server'
import { storageKey } from '../src/helpers/storageKey'

/** Every test file has a sample institution of its own; the app under test finds its address in the page. */
export const sample = await startSample({ quiet: true, numeric: true })

const page = document.createElement('script')
page.id = 'settings'
page.type = 'application/json'
page.textContent = JSON.stringify({
  API_URL: `${sample.url}/api`,
  ACTION_CABLE_URL: `${sample.url}/cable`,
  DOCUMENT_VIEWER_URL: sample.url,
  IFRAMELY_URL: sample.url,
  IFRAMELY_API_KEY: 'sample',
  ...sample.media.settings,
})
document.head.append(page)

// A second, which is what it would wait, is short on a busy machine.
const { waitFor } = vi
vi.waitFor = (check, options = 10_000) => waitFor(check, options)

// Browsers have these.
globalThis.EventSource = EventSource
HTMLMediaElement.prototype.play = async () => {}
Element.prototype.scrollIntoView = () => {}
globalThis.matchMedia = () => ({ matches: false }) as MediaQueryList
globalThis.ResizeObserver = class {
  observe() {}
  unobserve() {}
  disconnect() {}
}
// What is drawn can't be tested here.
HTMLCanvasElement.prototype.getContext = () => null
Blob.prototype.arrayBuffer = function () {
  return new Promise((resolve) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as ArrayBuffer)
    reader.readAsArrayBuffer(this)
  })
}

const { Quasar } = await import('quasar')
const { installGlobals } = await import('../src/globals')
const { loadAreaModules, rootStore } = await import('../src/store')
await loadAreaModules()
await import('../src/elements/Icon/areaGlyphs')
config.global.plugins = [Quasar, rootStore, installGlobals]

/** `professor`, `admin` and the other accounts that `sample/resources/accounts.ts` lists. */
export const signIn = (login: string) =>
  rootStore.dispatch('loginUser', {
    payload: { identifier: `${login}@escola.example`, password: 'aprender123' },
    recaptchaToken: '',
  })

/** A small file for a record. Resolves with what the storage calls it. */
export async function sendFile(name: string): Promise<string> {
  await rootStore.dispatch('requestSignedUrl', name)
  return storageKey(rootStore.getters.getSmallFileUpload.signedUrl!)
}

afterEach(() => sample.reset())
afterAll(() => sample.close())
// A dialog that is closing would find no window once the tests are over.
enableAutoUnmount(afterEach)
