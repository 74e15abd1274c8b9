import type { SaveGroup } from '@/helpers/autosave'
import { path } from '@/helpers/path'
import { onReturn } from '@/helpers/returns'
import { apiClient } from '@/services/clients'
import { ask } from './send'
import { deletionAlert, isDeleted } from './sharedRecords'
import type { ModuleContext } from './typing'
import { showLostTexts } from './writtenTexts'

type List = 'courses' | 'cycles' | 'leveling_forms' | 'rubrics'

interface Editor {
  /** Where the server has the record: "courses/7". */
  place(): `${List}/${string}`
  saves: SaveGroup
  /** Reads it again. */
  follow(): void
  close(): void
}

const editors = new Set<Editor>()

/**
 * For the editor of a record that several people share. It follows the record whenever the user comes back, and closes once a
 * colleague has deleted it: then all that was `typed` into its saves is shown, to be copied. One that was opened from another
 * editor comes first: that would take it along. So begin this as the editor opens, not as its closed dialog is made. Hands back
 * what ends it.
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
  list: List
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
