import { html } from '@/helpers/html'
import { hasContent } from '@/helpers/plainText'

const names =
  /^(name|title|text|html|description|explanation(WrongAnswer)?|externalLink|templateFileUrl|mentorGuidance)$/

/** All that people have written into a record, and into whatever stands below it. */
function textsIn(record: object): string[] {
  return Object.entries(record).flatMap(([name, value]) => {
    if (value && typeof value === 'object') return textsIn(value)
    return names.test(name) && value ? [String(value).trim()] : []
  })
}

/** Whether a record that was read again has texts that come neither from before nor from here. */
export function hasNewTexts(now: object, ...known: object[]): boolean {
  const texts = textsIn(known)
  return textsIn(now).some((text) => !texts.includes(text))
}

/** For `openNewDialogInfo`: what was being typed into something that a colleague has deleted. Nothing without a text. */
export function lostTexts(edits: object) {
  const texts = textsIn([edits]).filter(hasContent)
  const quotes = texts.map((text) =>
    text.startsWith('<') ? `<blockquote>${text}</blockquote>` : html`<blockquote>${text}</blockquote>`,
  )
  const content = `<p>O que você escreveu não foi salvo. Copie o que quiser guardar:</p>${quotes.join('')}`
  return texts.length ? { title: 'Excluído por outra pessoa', content } : undefined
}

/** Nobody's work goes with what was begun here and is given up. */
export const sharedAlert = (name: string) => ({
  context: 'warning' as const,
  html: html`${name} não foi excluído: outra pessoa já escreveu nele.`,
})
