type Id = number | string | null | undefined

/** Ids are texts in the server's documents and numbers in the records read from them. */
export function sameId(one: Id, other: Id): boolean {
  return one != null && other != null && Number(one) === Number(other)
}
