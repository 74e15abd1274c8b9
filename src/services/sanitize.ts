import DOMPurify from 'dompurify'
import { frameSandbox, leavesSession, toFrameAddress } from './writtenAddresses'

/** Footnotes of pasted texts have addresses such as `#_ftn1`, which would be taken for a page of the app. */
const links = /^(https?:|mailto:|tel:|#\/|\/(?!\/))/i

/** Vector pictures are documents of their own, and no editor writes them. */
const pictures = /^(?!data:)|^data:image\/(png|jpe?g|gif|webp|bmp|avif);base64,/i

/** The looks that the text editor gives; others could lay a text over the page around it. */
const styles = /^(color|background-color|text-align|vertical-align|width|height|border(-.+)?)$/
const classes = /^(ql|text)-/

/** Lengths that push away what stands below the text: three digits, or another unit than that of the screen or of print. */
const spaces = /^(border-.*(width|spacing)|vertical-align)$/
const isFar = /\d{3}|\d(?![\d.p]|$)/

/** What a video player may use. A frame can't ask for the camera in the name of the page around it. */
const frameFeatures =
  /^\s*(accelerometer|autoplay|clipboard-write|encrypted-media|fullscreen|gyroscope|picture-in-picture|web-share)?\s*$/

DOMPurify.addHook('afterSanitizeAttributes', (element) => {
  const get = (name: string) => element.getAttribute(name)?.trim() ?? ''
  const drop = (name: string) => element.removeAttribute(name)

  if (element.tagName === 'A' && element.hasAttribute('href')) {
    if (!links.test(get('href')) || leavesSession(get('href'))) drop('href')
    element.setAttribute('rel', 'noopener noreferrer')
    // A foreign page in the place of the app could pose as it.
    const { host } = element as HTMLAnchorElement
    if (host && host !== location.host) element.setAttribute('target', '_blank')
  }
  if (element.tagName === 'IMG' && !pictures.test(get('src'))) drop('src')
  if (element.tagName === 'IFRAME') {
    const address = toFrameAddress(get('src'))
    if (!address) return element.remove()
    element.setAttribute('src', address)
    if (
      !get('allow')
        .split(';')
        .every((feature) => frameFeatures.test(feature))
    )
      drop('allow')
    element.setAttribute('sandbox', frameSandbox)
  }
  const foreign = Array.from(element.classList).filter((name) => !classes.test(name))
  if (foreign.length) element.classList.remove(...foreign)
  if (element.classList.length === 0) drop('class')
  if (element instanceof HTMLElement && element.hasAttribute('style')) {
    const { style } = element
    for (const property of Array.from(style)) {
      const isHostile = spaces.test(property) && isFar.test(style.getPropertyValue(property))
      if (isHostile || !styles.test(property)) style.removeProperty(property)
    }
    // A picture from elsewhere tells its host who reads.
    if (style.cssText.includes('border-image')) style.removeProperty('border-image')
    if (style.length === 0) drop('style')
  }
})

const allowed = {
  ALLOWED_TAGS: (
    'a b blockquote br code del div em h1 h2 h3 h4 h5 h6 hr i iframe img ins li ol p pre s small span strike strong ' +
    'sub sup u ul caption col colgroup table tbody td tfoot th thead tr'
  ).split(' '),
  ALLOWED_ATTR: (
    'href target rel src alt title width height class style start spellcheck allow allowfullscreen frameborder ' +
    'align border colspan rowspan scope span data-list data-checked data-row'
  ).split(' '),
  ALLOW_DATA_ATTR: false,
}

/** Markup that came from people or servers, down to formatting, pictures, links, tables and video frames. */
export function sanitizeHtml(html: string): string {
  return DOMPurify.sanitize(html, allowed)
}
