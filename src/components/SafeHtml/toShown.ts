import { sanitizeHtml } from '@/services/sanitize'
import { isPlayer } from '@/services/writtenAddresses'
import './richText.sass'

export { scrollTables } from './scrollTables'

/** A height would cut off what goes beyond it, or push away all that stands below the text. */
const withHeight = ':not(img, iframe):is([style*=height], [height])'

/** Of the empty lines in a row, three are shown: more would do the same. */
const emptyLine = String.raw`(?:<br>|<(?:p|div|h\d)(?: [^>]*)?>(?:\s|&nbsp;|<br>)*</(?:p|div|h\d)>)\s*`
const emptyLines = new RegExp(`((?:${emptyLine}){3})(?:${emptyLine})+`, 'g')

/**
 * Stored markup as it is shown: a frame that could pass for the app itself says where it comes from, and all but pictures is as
 * high as its text.
 */
export function toShown(html: string): string {
  const clean = sanitizeHtml(html).replace(emptyLines, '$1')
  if (!/<iframe|height/.test(clean)) return clean
  const { body } = new DOMParser().parseFromString(clean, 'text/html')
  for (const element of body.querySelectorAll<HTMLElement>(withHeight)) {
    element.removeAttribute('height')
    element.style.height = ''
    if (!element.style.length) element.removeAttribute('style')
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
