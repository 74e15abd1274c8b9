import { quasar } from '@quasar/vite-plugin'
import vue from '@vitejs/plugin-vue'
import { build, type Rolldown } from 'vite'
import { expect, test, vi } from 'vitest'
import { kitStyles } from './kitStyles.ts'

const modules: Record<string, string> = {
  'first.js': `import { QInput } from 'quasar'; console.log(QInput, import('later.js'))`,
  'later.js': `import { QBtnDropdown } from 'quasar'; console.log(QBtnDropdown)`,
}

test('a page loads the styles of the components that it shows, and of what those show', async () => {
  vi.stubEnv('NODE_ENV', 'production')
  const { output } = (await build({
    configFile: false,
    logLevel: 'silent',
    plugins: [
      { name: 'pages', resolveId: (id) => (id in modules ? id : null), load: (id) => modules[id] },
      vue(),
      quasar(),
      kitStyles(),
    ],
    build: { write: false, rolldownOptions: { input: 'first.js' } },
  })) as Rolldown.RolldownOutput

  const find = (name: string) => {
    const sheet = output.find((file) => file.type === 'asset' && file.names[0] === `${name}.css`)
    const text = String((sheet as Rolldown.OutputAsset).source)
    return { text, classes: [...new Set(text.match(/(?<=\.)[a-z][\w-]*/g))] }
  }
  const first = find('first')
  expect(first.classes).toEqual(expect.arrayContaining(['q-field', 'q-icon', 'row', 'q-pa-md']))
  for (const absent of ['q-btn', 'q-menu--square', 'q-table', 'bg-deep-orange'])
    expect(first.classes).not.toContain(absent)
  // What comes later finds the order of the layers settled.
  expect(first.text.match(/@layer [^{;]+/g)!.join()).toBe(
    '@layer priority,base,@layer kit,@layer house,@layer helpers',
  )

  const later = find('later')
  expect(later.classes).toEqual(expect.arrayContaining(['q-btn-dropdown--split', 'q-btn', 'q-menu--square']))
  expect(later.classes).not.toContain('q-field')
})
