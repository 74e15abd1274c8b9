interface Positioned {
  readonly id: number
  readonly position: number
}

export const byPosition = <T extends Pick<Positioned, 'position'>>(records: readonly T[]): T[] =>
  [...records].sort((one, other) => one.position - other.position)

/** In the order of these ids, and numbered from 1. Whatever else there is stays behind them. */
export function reorder<T extends Positioned>(records: readonly T[], ids: readonly number[]): T[] {
  const places = new Map(ids.map((id, index) => [id, index]))
  const placeOf = ({ id }: T) => places.get(id) ?? ids.length
  return [...records]
    .sort((one, other) => placeOf(one) - placeOf(other))
    .map((record, index) => ({ ...record, position: index + 1 }))
}
