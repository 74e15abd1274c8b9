import type { Plugin } from 'vite'

const imports = /import \{([^}]+)\} from '(@quasar\/extras\/material-icons[\w-]*)'/g
const marker = '\0icon:'

/**
 * The icon package is one module, and a module can't be split: each icon that any page shows would come with the first
 * screen. In the build each is a module of its own, so it comes with the pages that show it.
 */
export const iconModules = (): Plugin => ({
  name: 'icon-modules',
  apply: 'build',
  enforce: 'pre',
  resolveId: { filter: { id: /^virtual:icon:/ }, handler: (id) => id.replace('virtual:icon:', marker) },
  load: {
    filter: { id: /^\0icon:/ },
    async handler(id) {
      const [, set, name] = id.slice(marker.length).match(/(.+)\/(\w+)$/)!
      const icons: Record<string, string> = await import(set)
      return `export const ${name} = ${JSON.stringify(icons[name])}`
    },
  },
  transform: {
    filter: { id: /\/src\/.+\.(ts|vue)$/, code: /@quasar\/extras\/material-icons/ },
    handler: (code) =>
      code.replace(imports, (_, names: string, set: string) =>
        names
          .split(',')
          .map((name) => name.trim())
          .filter(Boolean)
          .map((name) => `import { ${name} } from 'virtual:icon:${set}/${name}'`)
          .join('\n'),
      ),
  },
})
