import type { Typed } from '@/helpers/autosave'
import { escapeHtml, html } from '@/helpers/html'
import { hasContent } from '@/helpers/plainText'
import type { DialogInfo } from './modules/dialog'

/** The fields in which people write. A text in any other one is neither kept from a deletion nor shown after it. */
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

function newTexts(now: object, ...known: object[]): string[] {
  const texts = textsIn(known)
  return textsIn(now).filter((text) => !texts.includes(text))
}

/** Whether a record that was read again has texts that come neither from before nor from here. */
export const hasNewTexts = (now: object, ...known: object[]) => newTexts(now, ...known).length > 0

/** Rich texts begin and end with a tag. Whatever else was typed stands as it is. */
const toMarkup = (text: string) => (/^<.+<\/\w+>$/s.test(text) ? text : escapeHtml(text))

const lostTitle = 'Excluído por outra pessoa'

/** Shows what was being typed into something that a colleague has deleted, below what has just gone in the same way. */
export function showLostTexts(
  {
    commit,
    getters,
  }: { commit(type: 'openNewDialogInfo', info: object): void; getters: { getDialogInfo: DialogInfo } },
  ...typed: Typed[]
) {
  const texts = typed.flatMap(([now = {}, saved = {}]) => newTexts(now, saved))
  const quotes = new Set(texts.map(toMarkup).filter(hasContent))
  if (!quotes.size) return
  const { show, title, content } = getters.getDialogInfo
  const hint = '<p>O que você escreveu não foi salvo. Copie o que quiser guardar:</p>'
  const former = show && title === lostTitle ? content! : hint
  const lost = [...quotes].map((text) => `<blockquote>${text}</blockquote>`).join('')
  commit('openNewDialogInfo', { title: lostTitle, content: former + lost, holdsText: true })
}

/** Nobody's work goes with what was begun here and is given up. */
export const sharedAlert = (name: string) => ({
  context: 'warning' as const,
  html: html`${name} não foi excluído: outra pessoa já escreveu nele.`,
})
