/** From 0x80 on, where the font's encoding differs from that of the file. */
const signs = '€\0‚ƒ„…†‡ˆ‰Š‹Œ\0Ž\0\0‘’“”•–—˜™š›œ\0žŸ'

const encode = (text: string) =>
  text
    .replace(/[^\0-\xff]/gu, (sign) =>
      signs.includes(sign) ? String.fromCharCode(0x80 + signs.indexOf(sign)) : '?',
    )
    .replace(/[\\()]/g, '\\$&')

/** What fits side by side, and one below the other. */
const fold = (line: string) => line.match(/.{1,90}(\s|$)|.{90}/g) ?? ['']
const ROWS = 36

/** Pages with a title and lines of text: enough to see what a file would tell. */
export function writePdf(title: string, lines: string[]): Buffer {
  const rows = lines.flatMap((line) => line.split('\n')).flatMap(fold)
  const pages = Array.from({ length: Math.ceil(rows.length / ROWS) }, (_, index) =>
    [
      'BT /F1 18 Tf 56 780 Td 20 TL',
      `(${index ? '' : encode(title)}) Tj T* /F1 11 Tf`,
      ...rows.slice(index * ROWS, (index + 1) * ROWS).map((row) => `T* (${encode(row)}) Tj`),
      'ET',
    ].join('\n'),
  )
  const kids = pages.map((_, index) => `${4 + 2 * index} 0 R`)
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Kids [${kids.join(' ')}] /Count ${kids.length} >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
    ...pages.flatMap((content, index) => [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents ${5 + 2 * index} 0 R /Resources << /Font << /F1 3 0 R >> >> >>`,
      `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    ]),
  ]
  let text = '%PDF-1.4\n'
  const places = objects.map((object, index) => {
    const place = text.length
    text += `${index + 1} 0 obj\n${object}\nendobj\n`
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const end = `trailer\n<< /Size ${places.length + 1} /Root 1 0 R >>\nstartxref\n${text.length}\n%%EOF\n`
  return Buffer.from(
    `${text}xref\n0 ${places.length + 1}\n0000000000 65535 f \n${places.join('')}${end}`,
    'latin1',
  )
}
