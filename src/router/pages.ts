import type { Component } from 'vue'

// The build writes the pages of the route table in here: every other file beside them belongs to one of them.
declare const ROUTED_PAGES: string[]

const pages = import.meta.glob<{ default: Component }>(ROUTED_PAGES)

/** Loads a page, named by its source path, when a route first needs it. One that isn't built gives notice of it. */
export function loadPage(path: string): () => Promise<{ default: Component }> {
  return pages[`/src/${path}.vue`] ?? (() => import('../pages/NotBuilt.vue'))
}
