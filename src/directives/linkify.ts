import { find } from 'linkifyjs'
import { leavesSession } from '@/services/writtenAddresses'

/**
 * Wraps the web addresses in an element's text into links, those aside that are in one already.
 * Answers with what undoes it, where there was something to do.
 */
export function linkifyElement(element: Element): (() => void) | undefined {
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  const found: { node: Text; text: string; links: ReturnType<typeof find> }[] = []
  while (texts.nextNode()) {
    const node = texts.currentNode as Text
    const isLink = node.parentElement?.closest('a')
    const links = isLink ? [] : find(node.data, 'url').filter(({ href }) => !leavesSession(href))
    if (links.length) found.push({ node, text: node.data, links })
  }
  const added: ChildNode[] = []
  for (const { node, links } of found) {
    // From the last to the first, so the places of the others stay right.
    for (const { start, end, href } of links.reverse()) {
      const text = node.splitText(start)
      const rest = text.splitText(end - start)
      const link = document.createElement('a')
      Object.assign(link, { href, target: '_blank', rel: 'noopener noreferrer' })
      text.replaceWith(link)
      link.append(text)
      added.push(link, rest)
    }
  }
  if (!found.length) return undefined
  return () => {
    added.forEach((node) => node.remove())
    found.forEach(({ node, text }) => (node.data = text))
  }
}
