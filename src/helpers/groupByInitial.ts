const initials = [...'0123456789AÁÂBCDEÉÊFGHIÍJKLMNOPQRSTUÚVWXYZ']

/** "Á" for "ágata"; "-" where there is no text. */
export function initialOf(text: string): string {
  const [first = '-'] = text
  return first.toUpperCase()
}

/**
 * The items under the initials of their names, in the order of the alphabet and, below each, in their own. Initials that
 * the alphabet lacks come after it, as they are met.
 */
export function groupByInitial<Item extends { name: string }>(items: Iterable<Item>): Map<string, Item[]> {
  const groups = new Map<string, Item[]>(initials.map((initial) => [initial, []]))
  for (const item of items) {
    const initial = initialOf(item.name)
    const group = groups.get(initial)
    if (group) group.push(item)
    else groups.set(initial, [item])
  }
  return new Map([...groups].filter(([, group]) => group.length))
}
