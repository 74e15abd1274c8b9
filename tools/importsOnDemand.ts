import type { Plugin } from 'vite'

/** Has the build import what comes on demand by `importWhenThere`. */
export const importsOnDemand = (): Plugin => ({
  name: 'imports-on-demand',
  apply: 'build',
  enforce: 'pre',
  load: {
    filter: { id: /^\0vite\/preload-helper\.js$/ },
    handler: () => `export { importWhenThere as __vitePreload } from '/src/platform/modules.ts'`,
  },
})
