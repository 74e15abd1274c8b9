/*
 * Wraps the global fetch so that lists from the server arrive changed: empty, long, slow or
 * failing. `answerLists` fixes one change for each list name; after that a GET whose path ends in
 * such a name has its real response parsed, passed through the change and wrapped in a new
 * response. Other requests and failed responses come through as they are.
 */
import type { ApiDocument, ApiResource } from '@/services/http'

export type ListName = 'cycles' | 'processes'

type Change = (
  document: ApiDocument,
  query: URLSearchParams,
) => ApiDocument | undefined | Promise<ApiDocument>

const listOf = ({ data }: ApiDocument) => [data ?? []].flat()

/** Names of 128 letters, and addresses without a place to break. */
function lengthen({ attributes, meta, ...resource }: ApiResource): ApiResource {
  const write = (fields: Record<string, unknown> = {}) =>
    Object.fromEntries(
      Object.entries(fields).map(([key, value]) => {
        // A value is repeated with its separator and cut: `Ana` becomes `Ana Ana …`, 128
        // characters long. Empty values and other keys stay.
        const gap = { name: ' ', team_path: ' / ', email: '.' }[key]
        return [key, gap && value ? `${value}${gap}`.repeat(99).slice(0, 128) : value]
      }),
    )
  return { ...resource, attributes: write(attributes), meta: write(meta) }
}

/** What the lists of the server can be like. */
export const answers = {
  'como são': (document) => document,
  vazias: () => ({ data: [], meta: { total_count: 0 } }),
  'com nomes longos': (document) => ({
    ...document,
    data: listOf(document).map(lengthen),
    included: document.included?.map(lengthen),
  }),
  'muito longas': (document, query) => {
    const records = listOf(document)
    if (!records.length) return document
    // Whoever follows processes has thousands, and nobody as many of their own.
    const total = query.get('include')?.includes('mentor') ? 5000 : 200
    const length = Number(query.get('page[size]') ?? total)
    // Pages count from 1: size 20 and number 3 give 40, so with 200 in total the ids run from 240
    // to 259.
    const first = length * (Number(query.get('page[number]') ?? 1) - 1)
    const copy = (_: unknown, index: number) => ({
      ...records[index % records.length],
      id: String(total + first + index),
    })
    return { ...document, data: Array.from({ length }, copy), meta: { total_count: total } }
  },
  lentas: (document) => new Promise((resolve) => setTimeout(resolve, 5000, document)),
  perdidas: () => undefined,
} satisfies Record<string, Change>

export type AnswerName = keyof typeof answers

/**
 * Kept before any replacement, so a second `answerLists` replaces the first instead of wrapping
 * it.
 */
const ask = globalThis.fetch

/** From now on each list is so. */
export function answerLists(names: Record<ListName, AnswerName>) {
  globalThis.fetch = async (input, init) => {
    const response = await ask(input, init)
    const { pathname, searchParams } = new URL(String(input), location.href)
    const name = names[pathname.split('/').at(-1) as ListName]
    if (init?.method !== 'GET' || !name || !response.ok) return response
    const change: Change = answers[name]
    const document = await change(await response.json(), searchParams)
    return document ? Response.json(document) : new Response(null, { status: 500 })
  }
}
