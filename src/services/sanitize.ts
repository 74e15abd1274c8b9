import DOMPurify from 'dompurify'

const links = /^(https?:|mailto:|tel:|#|\/(?!\/))/i

/** The looks that the text editor gives; others could lay a text over the page around it. */
const styles = new Set(['color', 'background-color', 'text-align', 'width', 'height'])

DOMPurify.addHook('afterSanitizeAttributes', (element) => {
  if (element.tagName === 'A' && element.hasAttribute('href')) {
    if (!links.test(element.getAttribute('href')!.trim())) element.removeAttribute('href')
    element.setAttribute('rel', 'noopener noreferrer')
  }
  if (element.tagName === 'IFRAME' && !element.getAttribute('src')?.startsWith('https://')) element.remove()
  if (element instanceof HTMLElement && element.hasAttribute('style')) {
    const { style } = element
    for (const property of Array.from(style)) if (!styles.has(property)) style.removeProperty(property)
  }
})

const allowed = {
  ALLOWED_TAGS: [
    ...[
      'a',
      'b',
      'blockquote',
      'br',
      'code',
      'div',
      'em',
      'h1',
      'h2',
      'h3',
      'h4',
      'h5',
      'h6',
      'hr',
      'i',
      'iframe',
    ],
    ...['img', 'li', 'ol', 'p', 'pre', 's', 'small', 'span', 'strong', 'sub', 'sup', 'u', 'ul'],
  ],
  ALLOWED_ATTR: [
    ...['href', 'target', 'rel', 'src', 'alt', 'title', 'width', 'height', 'class', 'style'],
    ...['allow', 'allowfullscreen', 'frameborder', 'data-list'],
  ],
}

/** Markup that came from people or servers, down to formatting, pictures, links and video frames. */
export function sanitizeHtml(html: string): string {
  return DOMPurify.sanitize(html, allowed)
}
