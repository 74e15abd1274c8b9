import { quasar } from '@quasar/vite-plugin'
import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'
import { pageMap } from './tools/pageMap.ts'

export default defineConfig({
  plugins: [vue(), quasar(), pageMap()],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
})
