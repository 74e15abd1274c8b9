/** "3.14": takes numbers and texts that begin with one. */
export function toFixed(value: number | string, digits = 2): string {
  return parseFloat(String(value)).toFixed(digits)
}

const units = ['byte', 'kilobyte', 'megabyte', 'gigabyte', 'terabyte']

/** "5,2 MB" */
export function writeBytes(bytes: number): string {
  const step = Math.min(Math.floor(Math.log2(Math.max(bytes, 1)) / 10), units.length - 1)
  const options = { style: 'unit', unit: units[step], maximumFractionDigits: 1 } as const
  return new Intl.NumberFormat('pt-BR', options).format(bytes / 1024 ** step)
}
