/** What markup reads as, without its tags. */
export const plainText = (html: string) => new DOMParser().parseFromString(html, 'text/html').body.textContent
