import { quasar } from '@quasar/vite-plugin'
import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'
import { iconModules } from './tools/iconModules.ts'
import { importsOnDemand } from './tools/importsOnDemand.ts'
import { kitStyles } from './tools/kitStyles.ts'
import { pageMap } from './tools/pageMap.ts'
import { paletteStyles } from './tools/paletteStyles.ts'

const path = (file: string) => fileURLToPath(new URL(file, import.meta.url))

export default defineConfig({
  plugins: [
    vue(),
    quasar({ sassVariables: path('src/css/kit.sass') }),
    kitStyles(),
    paletteStyles(),
    pageMap(),
    iconModules(),
    importsOnDemand(),
  ],
  // Pages load on demand, so the development server wouldn't know in time what they need.
  optimizeDeps: { entries: ['index.html', 'src/**/*.vue'] },
  // The SDK of the live documents is large, and loads where the installation uses it.
  build: { chunkSizeWarningLimit: 600, rolldownOptions: { checks: { bundlerTimings: false } } },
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
