import type { SaveGroup, Typed } from '@/helpers/autosave'
import { escapeHtml, html } from '@/helpers/html'
import { path } from '@/helpers/path'
import { hasContent } from '@/helpers/plainText'
import { onReturn } from '@/helpers/returns'
import { apiClient } from '@/services/clients'
import type { DialogInfo } from './modules/dialog'
import { ask } from './send'
import { deletionAlert, isDeleted } from './sharedRecords'
import type { ModuleContext } from './typing'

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

interface Editor {
  /** Where the server has the record: "courses/7". */
  place(): string
  saves: SaveGroup
  /** Reads it again. */
  follow(): void
  close(): void
}

const editors = new Set<Editor>()

/**
 * For the editor of a record that several people share. It follows the record whenever the user comes back, and closes once a
 * colleague has deleted it: then all that was `typed` into its saves is shown, to be copied. One that was opened from another
 * editor comes first: that would take it along. Hands back what ends this.
 */
export function editTogether(editor: Editor): () => void {
  const stopFollowing = onReturn(() => {
    if ([...editors].at(-1) === editor) editor.follow()
  })
  editors.add(editor)
  return () => {
    stopFollowing()
    editors.delete(editor)
  }
}

interface Missing {
  list: 'courses' | 'cycles' | 'leveling_forms' | 'rubrics'
  id: number | string
  name: string
}

/**
 * A record wasn't found: its editor closes, and the user hears that a colleague has deleted it. What stands between us and the
 * server can answer so, too: as long as the list has the record, this rejects with the failure.
 */
export async function tellDeletion(
  { commit, dispatch, rootGetters }: Pick<ModuleContext, 'commit' | 'dispatch' | 'rootGetters'>,
  failure: unknown,
  { list, id, name }: Missing,
) {
  if (!isDeleted(failure)) throw failure
  const { data } = await ask(apiClient.get(list))
  if ([data.data ?? []].flat().some((one) => one.id === String(id))) throw failure
  const place = path`${list}/${id}`
  for (const editor of editors) {
    if (editor.place() !== place) continue
    editors.delete(editor)
    showLostTexts(
      { commit: (type, info) => commit(type, info, { root: true }), getters: rootGetters },
      ...editor.saves.typed(),
    )
    editor.saves.drop()
    editor.close()
  }
  void dispatch('newAlert', deletionAlert(name), { root: true })
}

/** Nobody's work goes with what was begun here and is given up. */
export const sharedAlert = (name: string) => ({
  context: 'warning' as const,
  html: html`${name} não foi excluído: outra pessoa já escreveu nele.`,
})
