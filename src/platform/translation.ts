/**
 * Browsers translate a page by putting elements in the place of its texts. What the app writes into such a text later would
 * never be seen: the text takes its place again, and the browser translates it anew.
 */
export function followTranslation() {
  const places = new WeakMap<Node, ChildNode>()
  const observer = new MutationObserver((records) => {
    for (const { type, target, addedNodes, removedNodes, previousSibling, nextSibling } of records) {
      if (type === 'characterData' && !target.parentNode) places.get(target)?.replaceWith(target)
      for (const text of removedNodes) {
        const place = [...addedNodes, previousSibling, nextSibling].find((node) => node?.nodeName === 'FONT')
        if (!place || !(text instanceof Text) || text.parentNode) continue
        places.set(text, place as ChildNode)
        observer.observe(text, { characterData: true })
      }
    }
  })
  observer.observe(document.body, { childList: true, subtree: true })
}
