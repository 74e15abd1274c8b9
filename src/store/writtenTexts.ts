import type { Store } from 'vuex'
import { html } from '@/helpers/html'
import { hasContent } from '@/helpers/plainText'
import type { DialogInfo } from './modules/dialog'

const names =
  /^(name|title|text|html|description|explanation(WrongAnswer)?|externalLink|templateFileUrl|mentorGuidance|question|gestorOrientationText)$/

/** All that people have written into a record, and into whatever stands below it. */
function textsIn(record: object): string[] {
  return Object.entries(record).flatMap(([name, value]) => {
    if (value && typeof value === 'object') return textsIn(value)
    const isText = names.test(name) || (Array.isArray(record) && typeof value === 'string')
    return isText && value ? [String(value).trim()] : []
  })
}

/** Whether a record that was read again has texts that come neither from before nor from here. */
export function hasNewTexts(now: object, ...known: object[]): boolean {
  const texts = textsIn(known)
  return textsIn(now).some((text) => !texts.includes(text))
}

const lostTitle = 'Excluído por outra pessoa'

/** Shows what was being typed into something that a colleague has deleted, below what has just gone in the same way. */
export function showLostTexts(
  { getters, commit }: Pick<Store<unknown>, 'getters' | 'commit'>,
  edits: object,
) {
  const { show, title, content } = getters.getDialogInfo as DialogInfo
  const former = show && title === lostTitle ? content! : ''
  const quotes = textsIn([edits])
    .filter(hasContent)
    .map((text) =>
      text.startsWith('<') ? `<blockquote>${text}</blockquote>` : html`<blockquote>${text}</blockquote>`,
    )
    .filter((quote) => !former.includes(quote))
  const hint = '<p>O que você escreveu não foi salvo. Copie o que quiser guardar:</p>'
  if (quotes.length)
    commit('openNewDialogInfo', { title: lostTitle, content: (former || hint) + quotes.join('') })
}

/** Nobody's work goes with what was begun here and is given up. */
export const sharedAlert = (name: string) => ({
  context: 'warning' as const,
  html: html`${name} não foi excluído: outra pessoa já escreveu nele.`,
})
