import type { Component } from 'vue'

export type PageLoader = () => Promise<{ default: Component }>

/**
 * Loads a page, named by its source path, when a route first needs it. The list of all pages comes with the first one:
 * visitors need none of it.
 */
export const loadPage =
  (path: string): PageLoader =>
  async () => {
    const { default: pages } = await import('virtual:pages')
    return pages[`/src/${path}.vue`]()
  }
