import type { Plugin } from 'vite'

/** Leaves out what the store library would tell an extension of the browser. */
export const lightStore = (): Plugin => ({
  name: 'light-store',
  apply: 'build',
  transform: {
    filter: { id: /\/vuex\.esm-bundler\.js$/ },
    handler: (code) => code.replace('this._devtools !== undefined', 'false'),
  },
})
