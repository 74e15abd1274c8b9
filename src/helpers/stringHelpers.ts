export function toCamelCase(text: string, separator = '_'): string {
  const [first, ...rest] = text.split(separator)
  return first + rest.map((part) => part.charAt(0).toUpperCase() + part.slice(1).toLowerCase()).join('')
}

export function toSnakeCase(text: string): string {
  if (!/[A-Z]/.test(text)) return text
  return text.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`).replace(/^_/, '')
}

/** A record as the server takes its attributes. */
export function snakeKeys(record: object): Record<string, unknown> {
  return Object.fromEntries(Object.entries(record).map(([key, value]) => [toSnakeCase(key), value]))
}

export function capitalizeFirst(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1)
}

/** Of the line breaks in a row, three at most: a comment can't push away those below it. */
export const withFewBreaks = (text: string): string =>
  text.replace(/\s+/g, (blank) => {
    const lines = blank.split('\n')
    return lines.length > 4 ? `\n\n\n${lines.at(-1)}` : blank
  })

/**
 * Reads the query of an address. Values keep the escapes of characters that have a meaning in addresses
 * ("%2C", "%26"): whoever sends such a value on decodes it first.
 */
export function parseQueryString(text: string): Record<string, string> {
  const decoded = decodeURI(text)
  const query = decoded.slice(decoded.indexOf('?') + 1)
  return Object.fromEntries(
    query.split('&').map((pair) => {
      const [key, value = ''] = pair.split('=')
      return [decodeURIComponent(key), value]
    }),
  )
}

function getPluralSuffix(count: number): string {
  return count > 1 ? 's' : ''
}

/** "curso", "cursos" */
export function pluralize(word: string, count: number): string {
  return word + getPluralSuffix(count)
}
