import { escapeHtml, html } from '@/helpers/html'
import { hasContent } from '@/helpers/plainText'

/** What was written on this device, and nobody else has. */
export interface UnsentText {
  /** Where it belongs, as its writer knows it: "Resposta em “Planejamento”". */
  place: string
  /** Markup, unless it `isPlain`. */
  text: string
  isPlain?: boolean
}

export const isEmpty = ({ text, isPlain }: UnsentText) => !(isPlain ? text.trim() : hasContent(text))

/** To be read and copied, each below its place. */
export const listTexts = (texts: readonly UnsentText[]): string =>
  texts
    .map(({ place, text, isPlain }) => {
      const markup = isPlain ? escapeHtml(text).replaceAll('\n', '<br>') : text
      return html`<p><br /><strong>${place}</strong></p>` + `<blockquote>${markup}</blockquote>`
    })
    .join('')
