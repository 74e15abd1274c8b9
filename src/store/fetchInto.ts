import { latest, type Latest } from '@/helpers/latest'
import { apiClient } from '@/services/clients'
import type { ApiDocument, Query } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { ask } from './send'

interface Committing {
  commit(mutation: never, payload: never): void
}

/** What a mutation puts into the state. */
type Stored<Mutation> = Mutation extends (state: never, payload: infer Records) => unknown ? Records : never

/** What `apiClient.get` takes: the path, then a query. */
type Request = Parameters<typeof apiClient.get>

/**
 * The action that most modules need: it reads records of the server, or a single one, into the module's state through
 * one of the module's mutations. Its payload is the query of the request, or what the module makes a request of:
 *
 *     const actions = {
 *       fetchAll: fetchInto(mutations, 'setCourses', 'courses'),
 *       fetch: fetchInto(mutations, 'setCourse', 'courses', (id: number) => [path`courses/${id}`]),
 *     }
 *
 *     await dispatch('courses/fetchAll', listQuery({ sort: ['name'] }))
 *     await dispatch('courses/fetch', 7)
 *
 * In place of the records' type a function can read the answer: `(document) => document.data`.
 * When requests overlap, the newest fills the state. Each resolves with its own `records`, stored or not.
 *
 * A record that is edited meanwhile, or closed, has its own `latest()`, as the last argument: the module tells it of each
 * `change()`, and of the end by `drop()`.
 */
export function fetchInto<
  Mutations extends object,
  Mutation extends keyof Mutations & string,
  Payload extends [payload?: unknown] = [query?: Query],
>(
  _: Mutations,
  mutation: Mutation,
  type: string | NoInfer<(document: ApiDocument, ...payload: Payload) => unknown>,
  request: (...payload: Payload) => Request = (...[query]) => [type as string, query as Query],
  requests: Latest = latest(),
) {
  return async ({ commit }: Committing, ...payload: Payload) => {
    const [result, isNewest] = await requests.read(() => ask(apiClient.get(...request(...payload))))
    const read = typeof type === 'string' ? () => readResource(result, type) : type
    const records = read(result.data, ...payload) as Stored<Mutations[Mutation]>
    if (isNewest) commit(mutation as never, records as never)
    return { ...result, records }
  }
}
