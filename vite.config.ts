import { quasar } from '@quasar/vite-plugin'
import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'
import { iconModules } from './tools/iconModules.ts'
import { importsOnDemand } from './tools/importsOnDemand.ts'
import { kitStyles } from './tools/kitStyles.ts'
import { lightStore } from './tools/lightStore.ts'
import { pageMap } from './tools/pageMap.ts'
import { paletteStyles } from './tools/paletteStyles.ts'

/**
 * Pages share much in small pieces, and each file costs time on its way, most of all over HTTP/1.1. So what most of them need
 * travels together: the first page of a signed-in user takes a third of the files that the bundler would make of it. The
 * sign-in page gets nothing that only others need.
 */
const groups = [
  { name: 'index', tags: ['$initial' as const], priority: 5 },
  { name: 'signIn', test: /pages[\\/]Login[\\/]/, priority: 4 },
  // The link of a public cycle leads visitors to a form with lists.
  { name: 'select', test: /quasar[\\/]src[\\/]components[\\/]select[\\/]/, priority: 4 },
  { name: 'areas', test: /src[\\/]store[\\/]modules[\\/]areas/, priority: 3 },
  { name: 'frame', test: /layouts[\\/]Web[\\/]DashboardLayout[\\/]/, priority: 2 },
  {
    name: 'kit',
    test: /src[\\/](components[\\/][A-Z]|elements|helpers)|quasar[\\/]src/,
    minShareCount: 5,
    priority: 1,
  },
]

const path = (file: string) => fileURLToPath(new URL(file, import.meta.url))

export default defineConfig({
  plugins: [
    vue(),
    quasar({ sassVariables: path('src/css/kit.sass') }),
    kitStyles(),
    paletteStyles(),
    pageMap(),
    iconModules(),
    lightStore(),
    importsOnDemand(),
  ],
  // Pages load on demand, so the development server wouldn't know in time what they need.
  optimizeDeps: { entries: ['index.html', 'src/**/*.vue'] },
  // The SDK of the live documents is large, and loads where the installation uses it.
  build: {
    chunkSizeWarningLimit: 600,
    rolldownOptions: { checks: { bundlerTimings: false }, output: { codeSplitting: { groups } } },
  },
  resolve: {
    alias: [
      { find: '@', replacement: path('src') },
      // The kit brings English texts and a second set of icons, in case it is given none.
      { find: /^(\.\.\/)+lang\/en-US\.js$/, replacement: 'quasar/lang/pt-BR.js' },
      {
        find: /^(\.\.\/)+icon-set\/material-icons\.js$/,
        replacement: path('src/elements/Icon/kitIcons.ts'),
      },
      // The whole library plays streams, too, and is nearly three times as large.
      { find: /^video\.js$/, replacement: 'video.js/core.es.js' },
    ],
  },
})
