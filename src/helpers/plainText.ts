/** What markup reads as, without its tags. */
export const plainText = (html: string | null) =>
  new DOMParser().parseFromString(html ?? '', 'text/html').body.textContent

/** Whether anything of it can be seen: a picture says something, too. */
export const hasContent = (html: string | null = null) =>
  /<(img|iframe)\b/.test(html ?? '') || plainText(html).trim() !== ''

const lineEnd = /<(br|\/(p|div|li|tr|td|th|h\d|pre|blockquote))\b[^>]*>/gi

/** The same, without running its lines and cells together. */
export const readLines = (html: string | null) => plainText((html ?? '').replace(lineEnd, '$&\n')).trim()
