import { sanitizeHtml } from '@/services/sanitize'
import { isPlayer } from '@/services/writtenAddresses'
import './richText.sass'

/** Stored markup as it is shown: a frame that could pass for the app itself says where it comes from. */
export function toShown(html: string): string {
  const clean = sanitizeHtml(html)
  if (!clean.includes('<iframe')) return clean
  const { body } = new DOMParser().parseFromString(clean, 'text/html')
  for (const frame of body.querySelectorAll('iframe')) {
    if (isPlayer(frame.src)) continue
    const holder = document.createElement('span')
    holder.className = 'rich-text-foreign'
    frame.replaceWith(holder)
    holder.append(`Conteúdo de ${new URL(frame.src).host}`, frame)
  }
  return body.innerHTML
}
