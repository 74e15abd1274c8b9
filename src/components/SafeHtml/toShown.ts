import { sanitizeHtml } from '@/services/sanitize'
import { isPlayer } from '@/services/writtenAddresses'
import './richText.sass'

/** A height would cut off what goes beyond it, or push away all that stands below the text. */
const withHeight = ['div', 'p', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'blockquote', 'pre', 'ul', 'ol', 'li']
  .map((tag) => `${tag}[style*=height]`)
  .join()

/**
 * Stored markup as it is shown: a frame that could pass for the app itself says where it comes from, and paragraphs are as
 * high as their text.
 */
export function toShown(html: string): string {
  const clean = sanitizeHtml(html)
  if (!/<iframe|height/.test(clean)) return clean
  const { body } = new DOMParser().parseFromString(clean, 'text/html')
  for (const paragraph of body.querySelectorAll<HTMLElement>(withHeight)) {
    paragraph.style.height = ''
    if (!paragraph.style.length) paragraph.removeAttribute('style')
  }
  for (const frame of body.querySelectorAll('iframe')) {
    if (isPlayer(frame.src)) continue
    const holder = document.createElement('span')
    holder.className = 'rich-text-foreign'
    frame.replaceWith(holder)
    holder.append(`Conteúdo de ${new URL(frame.src).host}`, frame)
  }
  return body.innerHTML
}
