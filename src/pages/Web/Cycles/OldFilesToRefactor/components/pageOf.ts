import type { ListQuery } from '@/services/listQuery'

const { compare } = new Intl.Collator('pt-BR', { sensitivity: 'base' })

/** A page of rows that are all there already, as a `ServerTable` takes it. Whatever column is sorted, names decide. */
export async function pageOf<Row>(
  rows: readonly Row[],
  { page, sort: [column] = [] }: Pick<ListQuery, 'page' | 'sort'>,
  nameOf: (row: Row) => string,
) {
  const { number = 1, size = 0 } = page ?? {}
  const direction = column?.startsWith('-') ? -1 : 1
  const sorted = column
    ? [...rows].sort((one, other) => direction * compare(nameOf(one), nameOf(other)))
    : rows
  return {
    records: (size ? sorted.slice((number - 1) * size, number * size) : sorted) as readonly object[],
    data: { meta: { total_count: rows.length } },
  }
}

/** From its third letter on a text narrows a list down. */
export const isFound = (search: string, ...names: (string | undefined)[]) =>
  search.length < 3 || names.some((name) => name?.toLowerCase().includes(search.toLowerCase()))
