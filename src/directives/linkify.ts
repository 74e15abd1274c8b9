import { find } from 'linkifyjs'

/** Wraps the web addresses in an element's text into links, those aside that are in one already. */
export function linkifyElement(element: Element) {
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  const found: { node: Text; links: ReturnType<typeof find> }[] = []
  while (texts.nextNode()) {
    const node = texts.currentNode as Text
    const links = node.parentElement?.closest('a') ? [] : find(node.data, 'url')
    if (links.length) found.push({ node, links })
  }
  for (const { node, links } of found) {
    // From the last to the first, so the places of the others stay right.
    for (const { start, end, href } of links.reverse()) {
      const text = node.splitText(start)
      text.splitText(end - start)
      const link = document.createElement('a')
      Object.assign(link, { href, target: '_blank', rel: 'noopener noreferrer' })
      text.replaceWith(link)
      link.append(text)
    }
  }
}
