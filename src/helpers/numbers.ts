/** "3.14": takes numbers and texts that begin with one. */
export function toFixed(value: number | string, digits = 2): string {
  return parseFloat(String(value)).toFixed(digits)
}
