import pages from 'virtual:pages'
import type { Component } from 'vue'

/** Until it is, menus and tabs leave it out. */
export const isBuilt = (path: string): boolean => `/src/${path}.vue` in pages

/** Loads a page, named by its source path, when a route first needs it. One that isn't built gives notice of it. */
export function loadPage(path: string): () => Promise<{ default: Component }> {
  return pages[`/src/${path}.vue`] ?? (() => import('../pages/NotBuilt.vue'))
}
