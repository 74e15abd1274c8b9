import type { RubricQuestion } from '@/domain/rubrics'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { readResource } from '@/services/jsonApi'
import { sendRemoval } from '../../sharedRecords'
import { ask } from '../../send'
import type { ModuleContext } from '../../typing'
import { createBelow, editBelow } from './writes'

type Texts = { text?: string }
type Place<Key extends string> = { rubricId: number | string } & Record<Key, number>

/** Checklists and selection lists differ in their names alone. */
interface Names<Key> {
  folder: 'checklists' | 'selection_lists'
  list: 'checklists' | 'selectionLists'
  /** The argument with the question's id. */
  key: Key
  add: 'rubrics/addChecklist' | 'rubrics/addSelectionList'
  rename: 'rubrics/updateChecklistTitle' | 'rubrics/updateSelectionListTitle'
  remove: 'rubrics/removeChecklist' | 'rubrics/removeSelectionList'
}

export function questionModule<Key extends string>({ folder, list, key, add, rename, remove }: Names<Key>) {
  const address = (place: Place<Key>) => path`rubrics/${place.rubricId}/${folder}/${place[key]}`

  return {
    namespaced: true as const,
    actions: {
      create: (context: ModuleContext, { rubricId, params }: { rubricId: number | string; params: Texts }) =>
        createBelow(context, {
          rubricId,
          address: path`rubrics/${rubricId}/${folder}`,
          text: params.text,
          list: (rubric) => rubric[list],
          request: () =>
            ask(apiClient.post(path`rubrics/${rubricId}/${folder}`, { data: { attributes: params } })),
          show: (result) =>
            context.commit(add, readResource<RubricQuestion>(result, 'questions')!, { root: true }),
        }),

      update: (context: ModuleContext, { params, ...place }: Place<Key> & { params: Texts }) =>
        editBelow(
          context,
          place.rubricId,
          () => ask(apiClient.patch(address(place as never), { data: { attributes: params } })),
          (result) => {
            const { text } = readResource<RubricQuestion>(result, 'questions')!
            context.commit(rename, { [key]: place[key as never], text } as never, { root: true })
          },
        ),

      delete: (context: ModuleContext, place: Place<Key>) =>
        editBelow(
          context,
          place.rubricId,
          () => sendRemoval(apiClient.delete(address(place))),
          () => context.commit(remove, place[key], { root: true }),
        ),
    },
  }
}
