import type { apiClient } from '@/services/clients'
import type { ApiDocument } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { fetchInto } from './fetchInto'

type Request = Parameters<typeof apiClient.get>
type Getters<State> = { [K in keyof State & string as `get${Capitalize<K>}`]: (state: State) => State[K] }

/** What fields of the state take from an answer. */
type Fields<State, Payload> = {
  [K in keyof State]?: (document: ApiDocument, payload: Payload) => State[K] | undefined
}

/** The records of an answer, or the only one. */
export const records = (type: string) => (data: ApiDocument) => readResource<never>({ data }, type)

/** The same, whatever their type is. */
export function ownRecords(data: ApiDocument) {
  const [first] = [data.data ?? []].flat()
  return first && readResource<never>({ data }, first.type)
}

/** What an answer says beside its records, in the names of the server. */
export const meta = (document: ApiDocument) => document.meta as never

const mutations = { fill: (state: object, fields: object) => void Object.assign(state, fields) }

/** Actions that read an answer into some fields of the state. What it lacks goes back to its first value. */
const readInto =
  <State extends object>(initial: () => State) =>
  <Payload extends [payload?: unknown]>(
    request: (...payload: Payload) => Request,
    fields: Fields<State, NoInfer<Payload>[0]>,
  ) => {
    const readers = Object.entries(fields) as [keyof State, (...answer: unknown[]) => unknown][]
    const read = (...answer: [ApiDocument, ...Payload]): object =>
      Object.fromEntries(readers.map(([name, take]) => [name, take(...answer) ?? initial()[name]]))
    const fetch = fetchInto(mutations, 'fill', read, request)
    return async (...call: Parameters<typeof fetch>) => {
      const { records: filled, ...result } = await fetch(...call)
      const list: readonly object[] | undefined = Object.values(filled).find(Array.isArray)
      return { ...result, records: list }
    }
  }

/**
 * A module of figures that are only read: how its state begins, and the requests that fill it. Each field has a getter.
 *
 *     reportModule(
 *       () => ({ users: [] as UserRow[], usersMeta: {} as ListMeta }),
 *       (into) => ({
 *         fetchUsers: into(({ params }: Asked) => ['reports/users', params], {
 *           users: records('users'),
 *           usersMeta: meta,
 *         }),
 *       }),
 *     )
 *
 * An action resolves as those of `fetchInto` do; its `records` are the list among the fields.
 */
export function reportModule<State extends object, Actions extends object>(
  state: () => State,
  actions: (into: ReturnType<typeof readInto<State>>) => Actions,
) {
  const names = Object.keys(state()) as (keyof State & string)[]
  const getters = Object.fromEntries(
    names.map((name) => [`get${name[0].toUpperCase()}${name.slice(1)}`, (own: State) => own[name]]),
  ) as Getters<State>
  return { namespaced: true as const, state, getters, mutations, actions: actions(readInto(state)) }
}
