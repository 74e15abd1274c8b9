/** Request paths with foreign values in them: path`courses/${id}` writes each value as one segment. */
export function path(parts: TemplateStringsArray, ...values: (string | number)[]): string {
  return parts.reduce((text, part, index) => text + segment(values[index - 1]) + part)
}

function segment(value: string | number): string {
  // Escaped or not, a segment of dots alone would climb the path.
  return encodeURIComponent(value).replace(/^\.{1,2}$/, '$&%20')
}
