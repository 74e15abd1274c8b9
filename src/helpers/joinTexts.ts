import { escapeHtml } from './html'

const paragraphs = (html = '') =>
  [...new DOMParser().parseFromString(html, 'text/html').body.childNodes]
    .map((node) => (node instanceof Element ? node.outerHTML : escapeHtml(node.textContent)))
    .filter((paragraph) => paragraph.trim())

/** A server may store the markup of a paragraph a little differently: its words and pictures tell which one it is. */
function wordsOf(paragraph: string): string {
  const { body } = new DOMParser().parseFromString(paragraph, 'text/html')
  const sources = [...body.querySelectorAll('[src]')].map((element) => element.getAttribute('src'))
  return [body.textContent.replace(/\s+/g, ' ').trim(), ...sources].join('\n')
}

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
  (split: (text?: string) => string[], nameOf = (part: string) => part) =>
  (text: string, { before, now }: Versions): string => {
    const known = new Set([text, ...before].flatMap((version) => split(version).map(nameOf)))
    const added = split(now).filter((part) => nameOf(part) && !known.has(nameOf(part)))
    return text + added.join('')
  }

/** Puts below a text what has come into another version of it since: neither author loses anything. */
export const joinTexts = joinBy(paragraphs, wordsOf)

/** The same for texts without markup. */
export const joinLines = joinBy(lines)
