/*
 * Turns table rows into JSON:API documents. A handler wraps its rows with `reply`, and
 * `writeDocument` later combines them with the asker's context and the request's address. Lists
 * are first filtered, sorted and cut into pages by the query; then each remaining record is
 * written, and the relations named in `include` are followed from those records. What may be
 * shown, filtered or followed comes from the `Resource` of each table, and an unknown filter,
 * field or relation ends in a `Refusal` with status 400.
 */
import { toCamelCase, toSnakeCase } from '../src/helpers/stringHelpers'
import { Refusal } from './refusal'
import type { Institution } from './resources/institutions'
import type { User } from './resources/people'
import type { Row, RowOf, Table, TableName, World } from './tables'

/** Who asks, and in which institution: what is worked out may depend on it. */
export interface Context {
  world: World
  user?: Readonly<User>
  institution?: Readonly<Institution>
}

type Read<R, Value> = (row: Readonly<R>, context: Context) => Value

/** `by` names the column that holds the other row's id: here for `one`, there for `many`. `of` works the rows out. */
export type Relation<R extends Row> =
  | { one: TableName; by: keyof R }
  | { one: TableName; of: Read<R, Row | undefined> }
  | { [Name in TableName]: { many: Name; by: keyof RowOf<Name> } }[TableName]
  | { many: TableName; of: Read<R, readonly Row[]> }

/**
 * What the server tells of a table's rows. All names are written in snake case on the way out.
 *
 *     export const courses: Resource<Course> = {
 *       attributes: ['name', 'published'],
 *       computed: { modCount: (course, { world }) => world.courseMods.where('courseId', course.id).length },
 *       relations: { author: { one: 'users', by: 'authorId' }, courseMods: { many: 'courseMods', by: 'courseId' } },
 *     }
 */
export interface Resource<R extends Row> {
  /** The name of the table, unless said otherwise. */
  type?: string | ((row: Readonly<R>) => string)
  /**
   * Column names in camel case. They are also what a filter or sort may name, next to `computed`,
   * `hidden`, `id` and the columns of `one` relations.
   */
  attributes: readonly (keyof R & string)[]
  /**
   * A value here wins over a column of the same name, both when written and when filtered.
   */
  computed?: Record<string, Read<R, unknown>>
  relations?: Record<string, Relation<R>>
  meta?: Record<string, Read<R, unknown>>
  /** What lists can be filtered and sorted by although it isn't shown. */
  hidden?: Record<string, Read<R, unknown>>
}

export interface ReplyOptions<R> {
  status?: number
  /** Related records that come along without being asked for. */
  include?: string[]
  /** Attributes of this answer alone; they replace those of the same name. */
  attributes?: Read<R, Record<string, unknown>>
  /** The only attributes that the asker may see. */
  only?: (keyof R)[]
  /**
   * Merged after `totalCount`, so a key of that name would replace the count.
   */
  meta?: Record<string, unknown>
  /** Who asks, when this answer is what signs them in. */
  asker?: Readonly<User>
  /** Further members of the document. */
  beside?: Record<string, unknown>
}

/**
 * Holds an answer until the request's address and asker are at hand. Nothing is read or written
 * out before `writeDocument`.
 */
export class Reply {
  constructor(
    readonly table: TableName,
    readonly data: Row | readonly Row[] | null,
    readonly options: ReplyOptions<Row>,
  ) {}
}

/** One record, or a list that the asker filters, sorts and pages. */
export function reply<Name extends TableName>(
  table: Name,
  data: Readonly<RowOf<Name>> | readonly Readonly<RowOf<Name>>[] | null,
  options: ReplyOptions<RowOf<Name>> = {},
): Reply {
  // The signature has already tied the row type to the table, so the casts only drop what `Reply`
  // can't express.
  return new Reply(table, data as Row, options as ReplyOptions<Row>)
}

interface Branch {
  /** The records whose relations have been followed here, so that none is followed twice. */
  seen: Set<string>
  /**
   * Keyed by the relation's name as asked: `a.b,a.c` gives one branch `a` with `b` and `c` below
   * it.
   */
  branches: Map<string, Branch>
}

/** The document of an answer. `address` is that of the request; the next page's is made of it. */
export function writeDocument({ table, data, options }: Reply, asked: Context, address: URL) {
  // In an answer that signs somebody in, computed values have to see the new user and not the one
  // the request came with.
  const context = { ...asked, user: options.asker ?? asked.user }
  const query = address.searchParams
  const tableOf = (name: TableName) => context.world[name] as unknown as Table<Row>
  const fields = readFields(query)
  const tree = readInclude([...(options.include ?? []), ...split(query.get('include'))])
  const included = new Map<string, object>()

  // An empty array is still a list and is answered with `[]`. A single record skips filters,
  // sorting and paging.
  const list = Array.isArray(data) ? selectPage(tableOf(table), data, context, address) : undefined
  const primary = list?.rows ?? (data ? [data as Row] : [])
  // Taken after paging, so a record that fell on another page can still be included.
  const primaryKeys = new Set(primary.map((row) => keyOf(table, row)))

  function writeRecord(name: TableName, row: Row, extra: ReplyOptions<Row> = {}) {
    const { resource } = tableOf(name)
    const type = typeOf(tableOf(name), row)
    const attributes: Record<string, unknown> = {}
    // With `only`, computed values, relations and the resource's usual attributes are all left
    // out; `extra.attributes` is still added and replaces equal names.
    for (const key of extra.only ?? resource.attributes) attributes[key] = row[key as keyof Row]
    if (!extra.only) Object.assign(attributes, evaluate(resource.computed, row, context))
    Object.assign(attributes, extra.attributes?.(row, context))
    // Looked up by the written type, which may differ from the table's name. It narrows the
    // attributes, not the relations.
    const wanted = fields.get(type)
    const relations = Object.entries(resource.relations ?? {}).map(([key, relation]) => {
      const identifiers = relatedRows(relation, row, context).map((related) => ({
        id: String(related.id),
        type: typeOf(tableOf(relatedTable(relation)), related),
      }))
      // A `many` without rows gives `[]`, a `one` without its row gives `null`.
      return [toSnakeCase(key), { data: 'many' in relation ? identifiers : (identifiers[0] ?? null) }]
    })
    return {
      id: String(row.id),
      type,
      attributes: snakeDeep(wanted ? pick(attributes, wanted) : attributes),
      relationships: relations.length && !extra.only ? Object.fromEntries(relations) : undefined,
      meta: resource.meta && snakeDeep(evaluate(resource.meta, row, context)),
    }
  }

  // Each step goes one level down the tree of asked relations, so rows that point at each other
  // can't make it run forever.
  function follow(name: TableName, row: Row, { branches }: Branch) {
    for (const [key, branch] of branches) {
      const relation = findRelation(tableOf(name), key)
      const other = relatedTable(relation)
      for (const related of relatedRows(relation, row, context)) {
        const id = keyOf(other, related)
        if (branch.seen.has(id)) continue
        branch.seen.add(id)
        // A record already in the document isn't written twice, but it is still followed, since
        // this branch may lead to others from it.
        if (!primaryKeys.has(id) && !included.has(id)) included.set(id, writeRecord(other, related))
        follow(other, related, branch)
      }
    }
  }

  // The reply's `only` and `attributes` apply to these records alone; included ones are written
  // without them.
  const records = primary.map((row) => writeRecord(table, row, options))
  primary.forEach((row) => follow(table, row, tree))
  // `included` is an empty list when relations were asked for but led nowhere, and is left out
  // when none were asked for.
  return {
    data: list ? records : (records[0] ?? null),
    included: included.size || tree.branches.size ? [...included.values()] : undefined,
    links: list && { next: list.next },
    meta: list || options.meta ? snakeDeep({ totalCount: list?.total, ...options.meta }) : undefined,
    ...options.beside,
  }
}

/**
 * Ids are unique only within a table, and the written type may vary by row, so the table's name
 * makes the key.
 */
const keyOf = (table: TableName, { id }: Row) => `${table}/${id}`

function typeOf({ name, resource: { type } }: Table<Row>, row: Row): string {
  return typeof type === 'function' ? type(row) : (type ?? toSnakeCase(name))
}

function findRelation({ name, resource }: Table<Row>, key: string): Relation<Row> {
  const relation = resource.relations?.[toCamelCase(key)]
  if (!relation) throw new Refusal(400, { detail: `"${name}" não tem a relação "${key}".` })
  return relation
}

const relatedTable = (relation: Relation<Row>) => ('one' in relation ? relation.one : relation.many)

/**
 * Always gives a list, empty where nothing is found. `one` finds the row whose id is in this row's
 * `by` column; `many` finds the rows whose `by` column holds this row's id.
 */
function relatedRows(relation: Relation<Row>, row: Row, context: Context): readonly Row[] {
  if ('of' in relation) return [relation.of(row, context) ?? []].flat()
  const table = context.world[relatedTable(relation)] as unknown as Table<Row>
  if ('many' in relation) return table.where(relation.by as keyof Row, row.id)
  return [table.find(row[relation.by]) ?? []].flat()
}

function evaluate(values: Record<string, Read<Row, unknown>> = {}, row: Row, context: Context) {
  return Object.fromEntries(Object.entries(values).map(([key, read]) => [key, read(row, context)]))
}

function pick(attributes: Record<string, unknown>, keys: string[]) {
  return Object.fromEntries(keys.filter((key) => key in attributes).map((key) => [key, attributes[key]]))
}

/**
 * Dates are passed on whole, because `Object.entries` would turn them into empty objects.
 */
function snakeDeep(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(snakeDeep)
  if (value === null || typeof value !== 'object' || value instanceof Date) return value
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [toSnakeCase(key), snakeDeep(item)]))
}

/** `a,b.c` without blanks and empty parts. */
function split(text: string | null): string[] {
  return (text ?? '')
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean)
}

function readInclude(paths: string[]): Branch {
  const root: Branch = { seen: new Set(), branches: new Map() }
  for (const path of paths) {
    let branch = root
    for (const name of path.split('.')) {
      const next = branch.branches.get(name) ?? { seen: new Set(), branches: new Map() }
      branch.branches.set(name, next)
      branch = next
    }
  }
  return root
}

/**
 * `fields[users]=name,confirmed_at` becomes `users` with `name` and `confirmedAt`. When a type is
 * named twice, the last one counts.
 */
function readFields(query: URLSearchParams): Map<string, string[]> {
  const fields = new Map<string, string[]>()
  for (const [key, value] of query) {
    const type = /^fields\[(\w+)\]$/.exec(key)?.[1]
    if (type)
      fields.set(
        type,
        split(value).map((name) => toCamelCase(name)),
      )
  }
  return fields
}

const PAGE_SIZE = 20

function selectPage(table: Table<Row>, all: readonly Row[], context: Context, address: URL) {
  const query = address.searchParams
  // Parameters that are no filters drop out here. Tests are built before any row is looked at, so
  // a wrong field is refused even on an empty table.
  const tests = [...query].flatMap(([key, value]) => readFilter(table, key, value, context) ?? [])
  const rows = sortRows(
    table,
    all.filter((row) => tests.every((test) => test(row))),
    split(query.get('sort')),
    context,
  )
  const total = rows.length
  // Without a page parameter the whole list is sent.
  if (!query.has('page[number]') && !query.has('page[size]')) return { rows, total, next: null }

  // Missing, zero or unreadable numbers fall back to the default, and negative ones are raised to
  // 1.
  const number = Math.max(1, Number(query.get('page[number]')) || 1)
  const size = Math.max(1, Number(query.get('page[size]')) || PAGE_SIZE)
  const next = new URL(address)
  next.searchParams.set('page[number]', String(number + 1))
  next.searchParams.set('page[size]', String(size))
  // With 45 rows and size 20, page 2 holds rows 20 to 39 and links to page 3, as 40 < 45. Page 3
  // holds the last five and has no next. `searchParams` writes blanks as `+`, while a real plus is
  // `%2B` and stays.
  return {
    rows: rows.slice((number - 1) * size, number * size),
    total,
    next: number * size < total ? next.href.replace(/\+/g, '%20') : null,
  }
}

type Test = (row: Row) => boolean

/** `filter[name,author.name][like]`: one of the fields has to fit. */
function readFilter(table: Table<Row>, key: string, value: string, context: Context): Test | undefined {
  const [, names, operator] = /^filter\[([^\]]+)\]\[(\w+)\]$/.exec(key) ?? []
  if (!names) return undefined
  const readers = split(names).map((name) => readerOf(table, name, context))
  const has = (fits: (value: unknown) => boolean) => (row: Row) =>
    readers.some((read) => read(row).some((item) => item !== null && item !== undefined && fits(item)))
  // Negates the whole test and not each value: a row passes only if none of its values fits, so
  // rows without a value pass too.
  const hasNot = (fits: (value: unknown) => boolean) => {
    const test = has(fits)
    return (row: Row) => !test(row)
  }
  const wanted = new Set(split(value))

  switch (operator) {
    case 'eq':
      return has((item) => String(item) === value)
    case 'ne':
      return hasNot((item) => String(item) === value)
    case 'in':
      return has((item) => wanted.has(String(item)))
    case 'nin':
      return hasNot((item) => wanted.has(String(item)))
    case 'notnull':
      return has(() => true)
    case 'isnull':
      return hasNot(() => true)
    // The text of the query is read in the type of each item, so `10` is greater than the number 9
    // although it sorts before it as text.
    case 'ge':
      return has((item) => comparable(item) >= comparable(value, item))
    case 'le':
      return has((item) => comparable(item) <= comparable(value, item))
    case 'like': {
      const fits = pattern(value)
      return has((item) => fits(plain(item)))
    }
    default:
      throw new Refusal(400, { detail: `O filtro "${operator}" não existe.` })
  }
}

/** Reads the values that a dotted path leads to: several where a relation has many records. */
function readerOf(table: Table<Row>, path: string, context: Context): (row: Row) => unknown[] {
  const [name, ...rest] = path.split('.')
  const { resource } = table
  if (rest.length) {
    const relation = findRelation(table, name)
    const other = context.world[relatedTable(relation)] as unknown as Table<Row>
    // Built once per filter or sort and not per row, so a wrong name deep in the path is refused
    // at once.
    const read = readerOf(other, rest.join('.'), context)
    return (row) => relatedRows(relation, row, context).flatMap(read)
  }
  const key = toCamelCase(name)
  const read = resource.computed?.[key] ?? resource.hidden?.[key]
  if (read) return (row) => [read(row, context)].flat()
  // Ids kept in columns for `one` relations can be filtered by, such as `author_id`, although they
  // aren't among the attributes.
  const columns = Object.values(resource.relations ?? {}).flatMap((relation) =>
    'one' in relation && 'by' in relation ? [relation.by as string] : [],
  )
  if (![...resource.attributes, ...columns, 'id'].includes(key)) {
    throw new Refusal(400, { detail: `"${table.name}" não tem o campo "${name}".` })
  }
  return (row) => [row[key as keyof Row]]
}

/** A date is compared as a date, a number as a number, all else as text. */
function comparable(value: unknown, like: unknown = value): number | string {
  if (like instanceof Date) return new Date(value as string | Date).getTime()
  return typeof like === 'number' ? Number(value) : String(value)
}

/**
 * Splits letters from their accents and drops these, so `João` and `joao` compare as equal.
 */
const plain = (value: unknown) => String(value).normalize('NFD').replace(/\p{M}/gu, '').toLowerCase()

/** `%` stands for any text. */
function pattern(text: string): (value: string) => boolean {
  const [first, ...rest] = plain(text).split('%')
  const last = rest.pop()
  // Without a `%` the whole text has to match.
  if (last === undefined) return (value) => value === first
  return (value) => {
    if (!value.startsWith(first)) return false
    let at = first.length
    for (const part of rest) {
      const found = value.indexOf(part, at)
      if (found < 0) return false
      at = found + part.length
    }
    // The end must not overlap what was matched before: `ab%ba` doesn't fit `aba`, because 3 - 2 =
    // 1 is less than the 2 letters already used.
    return value.length - last.length >= at && value.endsWith(last)
  }
}

/**
 * Sorts `Aula 2` before `Aula 10` and treats case and accents as equal.
 */
const { compare } = new Intl.Collator('pt-BR', { numeric: true, sensitivity: 'base' })

/** Rows without a value come last, in either direction. */
function sortRows(table: Table<Row>, rows: Row[], fields: string[], context: Context): Row[] {
  if (!fields.length) return rows
  const orders = fields.map((field) => ({
    read: readerOf(table, field.replace(/^-/, ''), context),
    direction: field.startsWith('-') ? -1 : 1,
  }))
  // Keys are read once per row and not at each comparison. Of several values only the first
  // counts.
  const keyed = rows.map((row) => ({ row, keys: orders.map(({ read }) => read(row)[0] ?? null) }))
  keyed.sort((a, b) => {
    for (const [index, { direction }] of orders.entries()) {
      const [left, right] = [a.keys[index], b.keys[index]]
      if (left === null || right === null) {
        // Returned without `direction`, which is what keeps empty values at the end in descending
        // order too.
        if (left !== right) return left === null ? 1 : -1
        continue
      }
      const [x, y] = [comparable(left), comparable(right)]
      // Numbers and dates are subtracted, anything else is compared as text. A tie moves on to the
      // next field, and rows equal in all fields keep their order.
      const order = typeof x === 'number' && typeof y === 'number' ? x - y : compare(String(x), String(y))
      if (order) return order * direction
    }
    return 0
  })
  return keyed.map(({ row }) => row)
}
