import type { LevelingMod } from '@/domain/levelings'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { HttpResult } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { ask, send } from '../../send'
import { sendRemoval } from '../../sharedRecords'
import type { ModuleContext } from '../../typing'
import { saving } from './saving'
import { create, edits } from './writes'

interface Form {
  levelingFormId: number
}

type Fields = Pick<LevelingMod, 'name' | 'description'>
/** Those that were changed. */
type Changes = Partial<Fields> & { id: number }

const modsOf = ({ levelingFormId }: Form) => path`leveling_forms/${levelingFormId}/leveling_mods`

const fields = ({ name, description }: Partial<Fields>) => ({ data: { attributes: { name, description } } })

const read = (result: HttpResult) => readResource<LevelingMod>(result, 'leveling_mods')!

/** The held questionnaire follows what was written, unless it is another one by then. */
async function write(
  { commit, rootGetters }: ModuleContext,
  { levelingFormId }: Form,
  request: () => Promise<HttpResult>,
  follow: (result: HttpResult) => void,
): Promise<HttpResult> {
  const result = await saving(
    (isSaving) => commit('levelingForms/setSaving', isSaving, { root: true }),
    request,
  )
  if (rootGetters['levelingForms/get'].id === levelingFormId) {
    commit('levelingForms/updateDate', new Date(), { root: true })
    follow(result)
  }
  return result
}

/** The competencies of a questionnaire. */
export default {
  namespaced: true,
  actions: edits({
    create: (context: ModuleContext, { modData, ...form }: Form & { modData: Fields }): Promise<number> =>
      create(context, {
        place: `${modsOf(form)} ${modData.name}`,
        list: ({ $levelingMods }) => $levelingMods,
        isMade: ({ name, $questions }) => name === modData.name.trim() && !$questions.length,
        make: async () =>
          read(
            await write(
              context,
              form,
              () => ask(apiClient.post(modsOf(form), fields(modData))),
              (result) => context.commit('levelingForms/addMod', read(result), { root: true }),
            ),
          ),
      }),

    update: (context: ModuleContext, { modData, ...form }: Form & { modData: Changes }) =>
      write(
        context,
        form,
        () => ask(apiClient.put(modsOf(form) + path`/${modData.id}`, fields(modData))),
        (result) => context.commit('levelingForms/editMod', read(result), { root: true }),
      ),

    delete: (context: ModuleContext, { modId, ...form }: Form & { modId: number }) =>
      write(
        context,
        form,
        () => sendRemoval(apiClient.delete(modsOf(form) + path`/${modId}`)),
        () => context.commit('levelingForms/removeMod', modId, { root: true }),
      ),

    reorder(context: ModuleContext, { sortedIds, ...form }: Form & { sortedIds: number[] }) {
      const data = { attributes: { sorted_ids_array: sortedIds } }
      return write(
        context,
        form,
        () => send(apiClient.put(`${modsOf(form)}/reorder`, { data })),
        () => context.commit('levelingForms/setModsOrder', sortedIds, { root: true }),
      )
    },
  }),
}
