import { toCamelCase } from '@/helpers/stringHelpers'
import type { ApiDocument, ApiIdentifier, ApiResource } from './http'

export interface NormalizedRecord<Attributes = Record<string, unknown>> {
  id: string
  type: string
  attributes: Attributes
  relationships?: Record<string, { data?: ApiIdentifier | ApiIdentifier[] | null }>
  meta?: Record<string, unknown>
}

/** Every resource of a document, by type and id. */
export type NormalizedIndex = Record<string, Record<string, NormalizedRecord> | undefined>

/** What pages work with: attributes, related records under `$` keys, and `meta`. */
export interface ResourceRecord {
  id: number
  type: string
  meta?: Record<string, unknown>
  [key: string]: unknown
}

export function normalizeDocument(document: ApiDocument): NormalizedIndex {
  const index: NormalizedIndex = {}
  for (const resource of [document.data ?? [], document.included ?? []].flat()) {
    const record = normalizeResource(resource)
    const records = (index[record.type] ??= {})
    records[record.id] = record
  }
  return index
}

function normalizeResource({ id, type, attributes, relationships, meta }: ApiResource): NormalizedRecord {
  const record: NormalizedRecord = { id, type: toCamelCase(type), attributes: camelizeDeep(attributes ?? {}) }
  if (relationships) record.relationships = camelizeDeep(relationships, true)
  if (meta) record.meta = camelizeDeep(meta)
  return record
}

/** Names the keys at every depth anew; in relationships the types as well. */
function camelizeDeep<T>(value: T, types = false): T {
  if (Array.isArray(value)) return value.map((item) => camelizeDeep(item, types)) as T
  if (value === null || typeof value !== 'object') return value
  return Object.fromEntries(
    Object.entries(value).map(([key, item]) => [
      toCamelCase(key),
      types && key === 'type' ? toCamelCase(item) : camelizeDeep(item, types),
    ]),
  ) as T
}

/**
 * Reads the primary data of an answer: one record, a list of them, or nothing.
 * `readResource<Course[]>(result, 'courses')` tells what the caller knows of its shape.
 */
export function readResource<T = ResourceRecord | ResourceRecord[]>(
  { data: document }: { data?: ApiDocument },
  type: string,
): T | undefined {
  if (!document?.data) return undefined
  const index = normalizeDocument(document)
  const records = index[toCamelCase(type)] ?? {}
  const read = ({ id }: ApiResource) => denormalizeResource(records[id], index) ?? null
  return (Array.isArray(document.data) ? document.data.map(read) : (read(document.data) ?? undefined)) as
    T | undefined
}

/**
 * Builds a record with its related records inside. Each is opened once while a top-level record is read:
 * wherever it is met again it comes without its own relations, so circles end.
 */
export function denormalizeResource(
  record: NormalizedRecord | undefined,
  index: NormalizedIndex,
  visited = new Set<string>(),
): ResourceRecord | undefined {
  if (!record) return undefined
  const { id, type, attributes, relationships, meta = {} } = record
  const key = `${type}/${id}`
  const isSeen = visited.has(key)
  const relations: Record<string, unknown> = {}

  if (relationships && !isSeen) {
    visited.add(key)
    const related = (to: ApiIdentifier) => {
      const records = index[to.type]
      if (!records) return { id: Number(to.id), type: to.type }
      return denormalizeResource(records[to.id], index, visited) ?? null
    }
    for (const [name, { data }] of Object.entries(relationships)) {
      if (data) relations[`$${name}`] = Array.isArray(data) ? data.map(related) : related(data)
    }
  }
  return { id: Number(id), type, ...attributes, ...relations, meta }
}
