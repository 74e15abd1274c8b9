import { escapeHtml } from './html'

const paragraphs = (html = '') =>
  [...new DOMParser().parseFromString(html, 'text/html').body.childNodes]
    .map((node) => (node instanceof Element ? node.outerHTML : escapeHtml(node.textContent)))
    .filter((paragraph) => paragraph.trim())

/** Each with the break that sets it off. */
const lines = (text = '') =>
  text
    .split('\n')
    .filter((line) => line.trim())
    .map((line) => `\n${line}`)

export interface Versions {
  /** Those that the text has taken in, or left out, already. */
  before: (string | undefined)[]
  now?: string
}

const joinBy =
  (split: (text?: string) => string[]) =>
  (text: string, { before, now }: Versions): string => {
    const known = new Set([text, ...before].flatMap((version) => split(version)))
    const added = split(now).filter((part) => !known.has(part))
    return text + added.join('')
  }

/** Puts below a text what has come into another version of it since: neither author loses anything. */
export const joinTexts = joinBy(paragraphs)

/** The same for texts without markup. */
export const joinLines = joinBy(lines)
