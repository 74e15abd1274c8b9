import type { Router } from 'vue-router'

/** What lies over the page, the topmost last: each asks its host to close it. */
const layers: (() => void)[] = []

export function layOver(close: () => void): () => void {
  layers.push(close)
  return () => void layers.splice(layers.indexOf(close), 1)
}

/** A step through the history closes what lies on top, and the page stays. A step that changes only the query passes. */
export function closeLayersOnBack(router: Router) {
  let isStep = false
  // Heard before the router hears of it. An address that was typed is no step.
  router.options.history.listen((_to, _from, { delta }) => void (isStep = delta !== 0))
  router.beforeEach((to, from) => {
    const wasStep = isStep
    isStep = false
    if (!wasStep || to.path === from.path) return
    // Dialogs that are pages themselves go with their address.
    const pages = from.matched.filter(({ meta }) => meta.isDialog).length
    const close = layers.slice(pages).at(-1)
    if (!close) return
    // Once the router has gone back to the page's own address, for closing may change that.
    window.addEventListener('popstate', () => setTimeout(close), { once: true })
    return false
  })
}
