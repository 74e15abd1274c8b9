import { toCamelCase, toSnakeCase } from '../src/helpers/stringHelpers'
import { selectRows } from './list'
import {
  findRelation,
  relatedRows,
  relatedTable,
  splitList,
  tableOf,
  type Context,
  type Read,
} from './resource'
import type { User } from './resources/people'
import type { Row, RowOf, TableName } from './tables'

interface ReplyOptions<R> {
  /** Related records that come along without being asked for. */
  include?: string[]
  /** Attributes of this answer alone. */
  attributes?: Read<R, Record<string, unknown>>
  /** What this answer alone tells beside the attributes. */
  rowMeta?: Read<R, Record<string, unknown>>
  /** The name under which a list tells the ids on all its pages. */
  idsAs?: string
  /** The only columns that this answer tells, without anything else. */
  only?: readonly (keyof R & string)[]
  meta?: Record<string, unknown>
  status?: number
  /** Who is signed in by this answer. */
  asker?: Readonly<User>
}

export class Reply {
  constructor(
    readonly table: TableName,
    readonly data: Row | readonly Row[] | null,
    readonly options: ReplyOptions<Row>,
  ) {}
}

/** An answer with one record, or with a list: the query of the request includes, filters, sorts and pages. */
export function reply<Name extends TableName>(
  table: Name,
  data: Readonly<RowOf<Name>> | readonly Readonly<RowOf<Name>>[] | null,
  options: ReplyOptions<RowOf<Name>> = {},
): Reply {
  return new Reply(table, data as Row, options as ReplyOptions<Row>)
}

/** A name of an `include`, with those that follow it behind a dot. */
interface Branch {
  branches: Map<string, Branch>
  /** Whose relations have been followed from here: none is followed twice. */
  followed: Set<string>
}

export function writeDocument({ table, data, options }: Reply, asked: Context, address: URL) {
  const context = { ...asked, user: options.asker ?? asked.user }
  const query = address.searchParams
  const fields = readFields(query)
  const list = Array.isArray(data) ? selectRows(tableOf(context, table), data, context, address) : undefined
  const primary: Row[] = list?.rows ?? [data ?? []].flat()
  const written = new Map(primary.map((row) => [`${table}/${row.id}`, writeRecord(table, row, options)]))
  const included: object[] = []

  function writeRecord(name: TableName, row: Row, { only, attributes, rowMeta }: ReplyOptions<Row> = {}) {
    const { resource } = tableOf(context, name)
    const type = typeOf(name, row)
    const record = Object.fromEntries(
      (only ?? resource.attributes).map((key) => [key, row[key as keyof Row]]),
    )
    if (!only) Object.assign(record, evaluate(resource.computed, row))
    Object.assign(record, attributes?.(row, context))
    const wanted = fields.get(type)
    return {
      id: idOf(name, row),
      type,
      attributes: snakeDeep(wanted ? pick(record, wanted) : record),
      relationships: only ? undefined : writeRelations(name, row),
      meta:
        only || !(resource.meta ?? rowMeta)
          ? undefined
          : snakeDeep({ ...evaluate(resource.meta, row), ...rowMeta?.(row, context) }),
    }
  }

  function typeOf(name: TableName, row: Row): string {
    const { type } = tableOf(context, name).resource
    return typeof type === 'function' ? type(row, context) : (type ?? wireName(name))
  }

  function idOf(name: TableName, row: Row): string {
    return String(tableOf(context, name).resource.wireId?.(row, context) ?? row.id)
  }

  function evaluate(values: Record<string, Read<Row, unknown>> = {}, row: Row) {
    const evaluated: Record<string, unknown> = {}
    for (const key in values) evaluated[key] = values[key](row, context)
    return evaluated
  }

  /** The links are told whether or not the records come along: the app counts them. */
  function writeRelations(name: TableName, row: Row) {
    const relations = Object.entries(tableOf(context, name).resource.relations ?? {})
    if (!relations.length) return undefined
    return Object.fromEntries(
      relations.flatMap(([key, relation]) => {
        const links = relatedRows(relation, row, context)?.map((related) => ({
          id: idOf(relatedTable(relation), related),
          type: typeOf(relatedTable(relation), related),
        }))
        return links ? [[wireName(key), { data: 'many' in relation ? links : (links[0] ?? null) }]] : []
      }),
    )
  }

  function include(name: TableName, row: Row, { branches }: Branch) {
    for (const [key, branch] of branches) {
      const relation = findRelation(tableOf(context, name), key)
      const other = relatedTable(relation)
      for (const related of relatedRows(relation, row, context) ?? []) {
        const id = `${other}/${related.id}`
        if (branch.followed.has(id)) continue
        branch.followed.add(id)
        if (!written.has(id)) {
          const record = writeRecord(other, related)
          written.set(id, record)
          included.push(record)
        }
        include(other, related, branch)
      }
    }
  }

  const tree = readInclude(
    options.only ? [] : [...(options.include ?? []), ...splitList(query.get('include'))],
  )
  const records = [...written.values()]
  primary.forEach((row) => include(table, row, tree))
  return {
    data: list ? records : (records[0] ?? null),
    included: tree.branches.size ? included : undefined,
    links: list && { next: list.next },
    meta:
      (list || options.meta) &&
      snakeDeep({
        totalCount: list?.total,
        ...(options.idsAs && { [options.idsAs]: list?.ids }),
        ...options.meta,
      }),
  }
}

function readInclude(paths: string[]): Branch {
  const newBranch = (): Branch => ({ branches: new Map(), followed: new Set() })
  const root = newBranch()
  for (const path of paths) {
    let branch = root
    for (const name of path.split('.')) {
      const next = branch.branches.get(name) ?? newBranch()
      branch.branches.set(name, next)
      branch = next
    }
  }
  return root
}

/** `fields[users]=name,email`. */
function readFields(query: URLSearchParams): Map<string, string[]> {
  return new Map(
    [...query].flatMap(([key, value]) => {
      const type = /^fields\[(\w+)\]$/.exec(key)?.[1]
      return type ? [[type, splitList(value).map((name) => toCamelCase(name))]] : []
    }),
  )
}

function pick(record: Record<string, unknown>, keys: string[]) {
  return Object.fromEntries(keys.filter((key) => key in record).map((key) => [key, record[key]]))
}

// A document repeats a few names thousands of times.
const names = new Map<string, string>()

function wireName(name: string): string {
  let known = names.get(name)
  if (known === undefined) names.set(name, (known = toSnakeCase(name)))
  return known
}

function snakeDeep(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(snakeDeep)
  if (value === null || typeof value !== 'object' || value instanceof Date) return value
  const named: Record<string, unknown> = {}
  for (const key in value) named[wireName(key)] = snakeDeep(value[key as keyof typeof value])
  return named
}
