import { escapeHtml } from './html'

const paragraphs = (html = '') =>
  [...new DOMParser().parseFromString(html, 'text/html').body.childNodes]
    .map((node) => (node instanceof Element ? node.outerHTML : escapeHtml(node.textContent)))
    .filter((paragraph) => paragraph.trim())

/** Puts below a text what has come into another version of it since: neither author loses anything. */
export function joinTexts(text: string, versions: { before?: string; now?: string }): string {
  const known = new Set([...paragraphs(text), ...paragraphs(versions.before)])
  return (
    text +
    paragraphs(versions.now)
      .filter((paragraph) => !known.has(paragraph))
      .join('')
  )
}
