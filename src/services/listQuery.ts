import type { Query, QueryValue } from './http'

type Operator = 'eq' | 'ne' | 'like' | 'in' | 'nin' | 'isnull' | 'notnull' | 'ge' | 'le'

export interface ListQuery {
  /** `{ 'name,email': { like: '%ana%' } }` */
  filter?: Record<string, Partial<Record<Operator, QueryValue>>>
  /** Attributes, a leading "-" for the descending order. */
  sort?: string[]
  page?: { number?: number; size?: number }
  /** The attributes wanted of each type; all when a type isn't named. */
  fields?: Record<string, string[]>
  include?: string[]
}

/** The query of a list, in the server's writing. */
export function listQuery({ filter, sort, page, fields, include }: ListQuery): Query {
  return {
    filter: filter && mapValues(filter, (tests) => mapValues(tests, join)),
    sort: join(sort),
    page,
    fields: fields && mapValues(fields, join),
    include: join(include),
  }
}

function join(value: QueryValue): QueryValue {
  if (!Array.isArray(value)) return value
  return value.length ? value.join(',') : undefined
}

function mapValues<T, R>(record: Record<string, T>, change: (value: T) => R): Record<string, R> {
  return Object.fromEntries(Object.entries(record).map(([key, value]) => [key, change(value)]))
}
