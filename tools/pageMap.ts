import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'

const table = fileURLToPath(new URL('../src/router/routes.ts', import.meta.url))

/**
 * Fills the lazy page map with the files that the route table names. A pattern would make a script of its own of
 * every dialog and card beside the pages.
 */
export function pageMap(): Plugin {
  return {
    name: 'page-map',
    enforce: 'pre',
    transform: {
      filter: { id: /\/src\/router\/pages\.ts$/ },
      handler(code) {
        this.addWatchFile(table)
        const paths = readFileSync(table, 'utf8').match(/(?<=')(pages|layouts)\/[^']+(?=')/g) ?? []
        const files = [...new Set(paths)].map((path) => `/src/${path}.vue`)
        return code.replace('(ROUTED_PAGES)', `(${JSON.stringify(files)})`)
      },
    },
  }
}
