import { existsSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'

const root = new URL('..', import.meta.url)
const table = fileURLToPath(new URL('src/router/routes.ts', root))

/**
 * `virtual:pages`: the loaders of the files that the route table names. A pattern over the whole folder would make a
 * script of its own of every dialog and card beside the pages, and pass over a name that is mistyped.
 */
export const pageMap = (): Plugin => ({
  name: 'page-map',
  resolveId: { filter: { id: /^virtual:pages$/ }, handler: (id) => `\0${id}` },
  load: {
    filter: { id: /^\0virtual:pages$/ },
    handler() {
      this.addWatchFile(table)
      const paths = readFileSync(table, 'utf8').match(/(?<=')(pages|layouts)\/[^']+(?=')/g) ?? []
      const files = [...new Set(paths)].map((path) => `/src/${path}.vue`)
      const missing = files.filter((file) => !existsSync(new URL(`.${file}`, root)))
      if (missing.length)
        this.error(`src/router/routes.ts names files that aren't there: ${missing.join(', ')}`)
      return `export default import.meta.glob(${JSON.stringify(files)})`
    },
  },
})
