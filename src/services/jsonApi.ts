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
  const add = (resource: ApiResource) => {
    const record = normalizeResource(resource)
    const records = (index[record.type] ??= {})
    records[record.id] = record
  }
  if (document.data) [document.data].flat().forEach(add)
  document.included?.forEach(add)
  return index
}

function normalizeResource({ id, type, attributes, relationships, meta }: ApiResource): NormalizedRecord {
  const record: NormalizedRecord = { id, type: nameOf(type), attributes: camelizeDeep(attributes ?? {}) }
  if (relationships) {
    record.relationships = {}
    for (const name in relationships) {
      const { data } = relationships[name]
      record.relationships[nameOf(name)] = {
        data: Array.isArray(data) ? data.map(identify) : data && identify(data),
      }
    }
  }
  if (meta) record.meta = camelizeDeep(meta)
  return record
}

const identify = ({ id, type }: ApiIdentifier): ApiIdentifier => ({ id, type: nameOf(type) })

// A document repeats a few names thousands of times.
const names = new Map<string, string>()

function nameOf(name: string): string {
  let known = names.get(name)
  if (known === undefined) names.set(name, (known = toCamelCase(name)))
  return known
}

/** Names the keys at every depth anew. */
function camelizeDeep<T>(value: T): T {
  if (value === null || typeof value !== 'object') return value
  if (Array.isArray(value)) return value.map(camelizeDeep) as T
  const named: Record<string, unknown> = {}
  for (const key in value) named[nameOf(key)] = camelizeDeep(value[key])
  return named as T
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
  const { type, attributes, relationships, meta = {} } = record
  const key = `${type}/${record.id}`
  const read: ResourceRecord = { id: Number(record.id), type }
  Object.assign(read, attributes)

  if (relationships && !visited.has(key)) {
    visited.add(key)
    const related = ({ id, type }: ApiIdentifier) => {
      const records = index[type]
      if (!records) return { id: Number(id), type }
      return denormalizeResource(records[id], index, visited) ?? null
    }
    for (const name in relationships) {
      const { data } = relationships[name]
      if (data) read[`$${name}`] = Array.isArray(data) ? data.map(related) : related(data)
    }
  }
  read.meta = meta
  return read
}
