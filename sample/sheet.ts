/**
 * A table as a file for spreadsheets. People choose their names, and those of courses: no text makes cells of its own or
 * turns those behind it round, and none is a formula.
 */
export function sheetOf(rows: readonly unknown[][]): Buffer {
  const write = (cell: unknown) =>
    typeof cell === 'string'
      ? cell.replace(/[\p{Cc}\p{Zl}\p{Zp}\p{Bidi_Control}]+/gu, ' ').replace(/^(?=\s*[=+\-@"])/, "'")
      : String(cell ?? '')
  return Buffer.from(rows.map((row) => row.map(write).join('\t')).join('\n'))
}
