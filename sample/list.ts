import { toCamelCase } from '../src/helpers/stringHelpers'
import { Refusal } from './refusal'
import { findRelation, relatedRows, relatedTable, splitList, tableOf, type Context } from './resource'
import type { Row, Table } from './tables'

const PAGE_SIZE = 20

type Test = (row: Row) => boolean

/** What the query of a request leaves of a list: filtered, sorted, and one page of it when it asks for pages. */
export function selectRows(table: Table<Row>, all: readonly Row[], context: Context, address: URL) {
  const query = address.searchParams
  const tests = [...query].flatMap(([key, value]) => readFilter(table, key, value, context) ?? [])
  const found = all.filter((row) => tests.every((test) => test(row)))
  const rows = sortRows(table, found, splitList(query.get('sort')), context)
  const total = rows.length
  const ids = rows.map(({ id }) => id)
  if (!query.has('page[number]') && !query.has('page[size]')) return { rows, total, ids, next: null }

  const number = Math.max(1, Number(query.get('page[number]')) || 1)
  const size = Math.max(1, Number(query.get('page[size]')) || PAGE_SIZE)
  const next = new URL(address)
  next.searchParams.set('page[number]', String(number + 1))
  next.searchParams.set('page[size]', String(size))
  return {
    rows: rows.slice((number - 1) * size, number * size),
    total,
    ids,
    next: number * size < total ? next.href.replace(/\+/g, '%20') : null,
  }
}

/** `filter[name,author.name][like]=%ana%`: one of the fields has to fit. */
function readFilter(table: Table<Row>, key: string, value: string, context: Context): Test | undefined {
  const [, names, operator] = /^filter\[([^\]]+)\]\[(\w+)\]$/.exec(key) ?? []
  if (!names) return undefined
  const readers = splitList(names).map((name) => readerOf(table, name, context))
  const has =
    (fits: (value: unknown) => boolean): Test =>
    (row) =>
      readers.some((read) => read(row).some((item) => item !== null && item !== undefined && fits(item)))
  const not =
    (test: Test): Test =>
    (row) =>
      !test(row)
  const isWanted = (list: string[]) => has((item) => list.includes(String(item)))

  switch (operator) {
    case 'eq':
      return isWanted([value])
    case 'ne':
      return not(isWanted([value]))
    case 'in':
      return isWanted(splitList(value))
    case 'nin':
      return not(isWanted(splitList(value)))
    case 'notnull':
      return has(() => true)
    case 'isnull':
      return not(has(() => true))
    case 'ge':
      return has((item) => comparable(item) >= comparable(value, item))
    case 'le':
      return has((item) => comparable(item) <= comparable(value, item))
    case 'like': {
      const fits = readPattern(value)
      return has((item) => fits(plain(item)))
    }
    default:
      throw new Refusal(400, { detail: `O filtro "${operator}" não existe.` })
  }
}

/** Reads the values that a dotted path leads to: several where a relation has many records. */
function readerOf(table: Table<Row>, path: string, context: Context): (row: Row) => unknown[] {
  const [name, ...rest] = path.split('.')
  const { attributes, computed, hidden, relations = {} } = table.resource
  if (rest.length) {
    const relation = findRelation(table, name)
    const read = readerOf(tableOf(context, relatedTable(relation)), rest.join('.'), context)
    return (row) => (relatedRows(relation, row, context) ?? []).flatMap(read)
  }
  const key = toCamelCase(name)
  const read = computed?.[key] ?? hidden?.[key]
  if (read) return (row) => [read(row, context)].flat()

  const columns = Object.values(relations).flatMap((relation) =>
    'one' in relation && 'by' in relation ? [relation.by as string] : [],
  )
  if (!['id', ...attributes, ...columns].includes(key)) {
    throw new Refusal(400, { detail: `"${table.name}" não tem o campo "${name}".` })
  }
  return (row) => [row[key as keyof Row]]
}

/** Dates are compared as dates and numbers as numbers, all else as text. */
function comparable(value: unknown, like: unknown = value): number | string {
  if (like instanceof Date) return new Date(value as string | Date).getTime()
  return typeof like === 'number' ? Number(value) : String(value)
}

/** Without case and accents. */
const plain = (value: unknown) => String(value).normalize('NFD').replace(/\p{M}/gu, '').toLowerCase()

/** `%` stands for any text. */
function readPattern(pattern: string): (text: string) => boolean {
  const [start, ...parts] = plain(pattern).split('%')
  const end = parts.pop()
  if (end === undefined) return (text) => text === start
  return (text) => {
    let at = text.startsWith(start) ? start.length : Infinity
    for (const part of parts) {
      // An empty part would be found behind the end.
      const found = at === Infinity ? -1 : text.indexOf(part, at)
      at = found < 0 ? Infinity : found + part.length
    }
    return text.endsWith(end) && at <= text.length - end.length
  }
}

const { compare } = new Intl.Collator('pt-BR', { numeric: true, sensitivity: 'base' })

/** Rows without a value come last in either direction. The names of what is worked out can begin with "_". */
function sortRows(table: Table<Row>, rows: Row[], fields: string[], context: Context): Row[] {
  if (!fields.length) return rows
  const orders = fields.map((field) => ({
    read: readerOf(table, field.replace(/^-?_?/, ''), context),
    direction: field.startsWith('-') ? -1 : 1,
  }))
  const keyed = rows.map((row) => ({ row, keys: orders.map(({ read }) => read(row)[0] ?? null) }))
  keyed.sort((a, b) => {
    for (const [index, { direction }] of orders.entries()) {
      const order = compareKeys(a.keys[index], b.keys[index], direction)
      if (order) return order
    }
    return 0
  })
  return keyed.map(({ row }) => row)
}

function compareKeys(a: unknown, b: unknown, direction: number): number {
  if (a === null || b === null) return Number(a === null) - Number(b === null)
  const [left, right] = [comparable(a), comparable(b)]
  const isNumeric = typeof left === 'number' && typeof right === 'number'
  return direction * (isNumeric ? left - right : compare(String(left), String(right)))
}
