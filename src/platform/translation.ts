const isTranslation = (node?: Node | null): node is HTMLElement => node?.nodeName === 'FONT'

/**
 * Browsers translate a page by putting elements in the place of its texts. The app goes on writing into those, and looks for the
 * place of what comes beside them. So each of them stays, emptied, before its translation. Once the app has written into it, or
 * has moved it or taken it away, the translation goes, and the browser makes a new one of what is there.
 */
export function followTranslation() {
  const originals = new WeakMap<Node, string>()
  /** Another text's translation only stands beside what the app takes away. */
  const isUnclaimed = (node?: Node | null): node is HTMLElement =>
    isTranslation(node) && !originals.has(node.previousSibling!)
  const observer = new MutationObserver((records) => {
    for (const { target, addedNodes, removedNodes, previousSibling, nextSibling } of records) {
      if (isTranslation(target.nextSibling) && originals.delete(target)) target.nextSibling.remove()
      for (const text of removedNodes) {
        if (!(text instanceof Text)) continue
        const original = originals.get(text)
        const translation = [...addedNodes, previousSibling, nextSibling].find(isUnclaimed)
        if (original !== undefined) {
          originals.delete(text)
          text.data ||= original
          if (isTranslation(nextSibling)) nextSibling.remove()
        } else if (translation && !text.parentNode) {
          originals.set(text, text.data)
          text.data = ''
          translation.before(text)
          observer.observe(text, { characterData: true })
        }
      }
    }
    // Those are its own.
    observer.takeRecords()
  })
  observer.observe(document.body, { childList: true, subtree: true })
}
