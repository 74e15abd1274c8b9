/** The first letters of the first and the last word, or the first two letters of a single one. */
export function initialsOf(name: string): string {
  const words = name.trim().split(' ')
  const [first, last] = [words[0], words.at(-1)].map((word) => Array.from(word!)) as [string[], string[]]
  const letters = words.length > 1 ? [first[0], last[0]] : first.slice(0, 2)
  return letters.join('').toUpperCase() || '-'
}
