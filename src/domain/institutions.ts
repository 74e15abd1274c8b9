/*
 * Sorts institutions by name regardless of case and moves the current one to the front.
 */
import { sameId } from '@/helpers/ids'

interface Entry {
  id: number | string
  attributes: { name: string | null }
}

const nameOf = ({ attributes }: Entry) => (attributes.name ?? '').toLowerCase()

/** The current institution, then the others by name. */
export function orderInstitutions<E extends Entry>(
  list: Record<string, E>,
  currentId?: number | string | null,
): E[] {
  // `Object.values` makes a new array, so sorting leaves `list` alone. Without a match, the order
  // by name stays whole.
  const entries = Object.values(list).sort((one, other) => nameOf(one).localeCompare(nameOf(other)))
  const isCurrent = ({ id }: E) => sameId(id, currentId)
  return [...entries.filter(isCurrent), ...entries.filter((entry) => !isCurrent(entry))]
}
