/** What markup reads as, without its tags. */
export const plainText = (html: string | null) =>
  new DOMParser().parseFromString(html ?? '', 'text/html').body.textContent
