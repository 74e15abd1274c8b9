import { latest } from '@/helpers/latest'
import { apiClient } from '@/services/clients'
import type { HttpResult, Query } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { send } from './send'

interface Committing {
  commit(mutation: never, payload: never): void
}

/**
 * The action that most modules need: it reads a list of the server into the module's state, through one of the
 * module's mutations.
 *
 *     const actions = {
 *       fetchAll: fetchInto(mutations, 'setCourses', 'courses'),
 *       fetchMods: fetchInto(mutations, 'setMods', 'course_mods', ({ id }: { id: number }) => path`courses/${id}/course_mods`),
 *     }
 *
 * Its caller may add a query: `fetchMods({ id: 7, params: listQuery({ sort: ['position'] }) })`.
 * When requests overlap, the newest fills the list.
 */
export function fetchInto<Mutations extends object, Place extends object = object>(
  _: Mutations,
  mutation: keyof Mutations & string,
  type: string,
  place: (argument: Place) => string = () => type,
) {
  const requests = latest()
  return async ({ commit }: Committing, argument = {} as Place & { params?: Query }): Promise<HttpResult> => {
    const isNewest = requests.begin()
    const result = await send(apiClient.get(place(argument), argument.params))
    if (isNewest()) commit(mutation as never, (readResource(result, type) ?? []) as never)
    return result
  }
}
