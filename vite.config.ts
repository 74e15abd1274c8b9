import { quasar } from '@quasar/vite-plugin'
import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'

export default defineConfig({
  plugins: [vue(), quasar()],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
})
