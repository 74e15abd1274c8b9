import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { basename, dirname, join } from 'node:path'
import type { Plugin } from 'vite'

const index = createRequire(import.meta.url).resolve('quasar/src/css/index.sass')
const sheets = [...readFileSync(index, 'utf8').matchAll(/^@import '(.+)'/gm)].map(([, path]) =>
  join(dirname(index), path!),
)
const load = (pattern: RegExp) =>
  sheets.filter((path) => pattern.test(path)).map((path) => `  @import '${path}'`)

/** The stylesheets of components and directives, each with the classes that it is about: `q-btn` for QBtn.sass. */
const parts = sheets
  .filter((path) => !path.startsWith(dirname(index)))
  .map((path) => {
    const classes = readFileSync(path, 'utf8').match(/(?<=^\.)q-(?!body|transition)[a-z]+(-[a-z]+)*/gm)
    if (!classes) throw new Error(`${path} styles no class of its own`)
    return { name: basename(path), mentioned: new RegExp(`\\b(${classes.join('|')})(?!-?[a-z])`) }
  })

/** The functions that the kit's stylesheets call, then the named ones in its layer. */
const inKitLayer = (names: string) => [
  ...load(/\/css\/helpers\//).map((line) => line.trim()),
  '@layer kit',
  ...load(new RegExp(`/(${names})$`)),
]

/**
 * Each component of the kit brings its own stylesheet, so a page loads the styles of what it shows and nobody keeps a
 * list. `virtual:kit.sass` is what all pages share: without the kit's many colours and shadows, which the house replaces.
 * The development server loads the kit as one script, so there it holds the styles of all components.
 */
export function kitStyles(): Plugin {
  let building = false
  return {
    name: 'kit-styles',
    enforce: 'pre',
    configResolved: ({ command }) => void (building = command === 'build'),
    resolveId: { filter: { id: /^virtual:kit\b/ }, handler: (id) => `\0${id}` },
    load: {
      filter: { id: /^\0virtual:kit\b/ },
      handler(id) {
        if (id !== '\0virtual:kit.sass') return inKitLayer(basename(id)).join('\n')
        return [
          '@layer priority, base, kit, house, helpers',
          ...inKitLayer(
            ['normalize.sass', 'mouse.sass', ...parts.filter(() => !building).map(({ name }) => name)].join(
              '|',
            ),
          ),
          '@layer helpers',
          ...load(/\/core\/(?!colors|dark|elevation|mouse)/),
        ].join('\n')
      },
    },
    transform: {
      filter: { id: /\/quasar\/(src|dist)\/.+\.js$/ },
      handler(code) {
        const own = parts.filter(({ mentioned }) => building && mentioned.test(code))
        if (!own.length) return
        const styles = ['.sass', ...own.map(({ name }) => `/${name}`)]
        return code + styles.map((name) => `\nimport 'virtual:kit${name}'`).join('')
      },
    },
  }
}
