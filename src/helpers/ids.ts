type Id = number | string | null | undefined

/** Ids are texts in the server's documents and numbers in the records read from them. */
export function sameId(one: Id, other: Id): boolean {
  return one != null && other != null && Number(one) === Number(other)
}

/** Adds a record that was made. A list read in the meantime may hold it already. */
export const addRecord = <T extends { id: number | string }>(records: readonly T[], record: T): T[] => [
  ...records.filter(({ id }) => id !== record.id),
  record,
]

/** In the order in which they were made. */
export const byId = <T extends { id: number }>(records: readonly T[]): T[] =>
  [...records].sort((one, other) => one.id - other.id)
