import type { App, ObjectDirective } from 'vue'

/** Puts the cursor into the first input of an element as soon as it is shown, unless its value is false. */
const vFocus: ObjectDirective<HTMLElement, boolean | undefined> = {
  mounted(element, { value }) {
    const input = value !== false && element.querySelector('input')
    if (!input) return
    input.setAttribute('autofocus', 'true')
    setTimeout(() => {
      input.focus()
      input.click()
    })
  },
}

const unlinking = new WeakMap<HTMLElement, () => void>()

async function linkify(element: HTMLElement) {
  const { linkifyElement } = await import('./linkify')
  const unlink = linkifyElement(element)
  if (unlink) unlinking.set(element, unlink)
}

/** Turns the web addresses in an element's text into links. */
const vLinkified: ObjectDirective<HTMLElement, void> = {
  mounted: linkify,
  beforeUpdate(element, _, { children }, former) {
    // The framework writes into its own text nodes, and finds them whole.
    if (children === former.children) return
    unlinking.get(element)?.()
    unlinking.delete(element)
  },
  updated: linkify,
}

interface Copying {
  text: string
  onSuccess?: () => void
  onError?: (error: unknown) => void
}
const copying = new WeakMap<HTMLElement, Copying>()

/** `v-clipboard:copy="text"` copies on a click; `:success` and `:error` take handlers. */
const vClipboard: ObjectDirective<HTMLElement, unknown, string, 'copy' | 'success' | 'error'> = {
  mounted(element, binding) {
    if (!copying.has(element)) {
      copying.set(element, { text: '' })
      element.addEventListener('click', () => void copy(copying.get(element)!))
    }
    take(element, binding)
  },
  updated: (element, binding) => take(element, binding),
}

function take(element: HTMLElement, { arg, value }: { arg?: string; value: unknown }) {
  const entry = copying.get(element)!
  if (arg === 'copy') entry.text = String(value)
  if (arg === 'success') entry.onSuccess = value as Copying['onSuccess']
  if (arg === 'error') entry.onError = value as Copying['onError']
}

async function copy({ text, onSuccess, onError }: Copying) {
  try {
    await navigator.clipboard.writeText(text)
    onSuccess?.()
  } catch (error) {
    onError?.(error)
  }
}

/** Cuts a text after the given number of lines. */
const vLineClamp: ObjectDirective<HTMLElement, number | string> = {
  mounted: (element, { value }) => clamp(element, value),
  updated: (element, { value }) => clamp(element, value),
}

function clamp({ style }: HTMLElement, lines: number | string) {
  Object.assign(style, { display: '-webkit-box', webkitBoxOrient: 'vertical', overflow: 'hidden' })
  style.webkitLineClamp = String(lines)
}

export function installDirectives(app: App) {
  app.directive('focus', vFocus)
  app.directive('linkified', vLinkified)
  app.directive('clipboard', vClipboard)
  app.directive('line-clamp', vLineClamp)
}

declare module 'vue' {
  interface GlobalDirectives {
    vFocus: typeof vFocus
    vLinkified: typeof vLinkified
    vClipboard: typeof vClipboard
    vLineClamp: typeof vLineClamp
  }
}
