import { defineConfig, mergeConfig } from 'vite'
import app from '../vite.config.ts'

export default mergeConfig(
  app,
  defineConfig({
    build: {
      outDir: 'dist-kit',
      // Here all modules of the store come with the page.
      rolldownOptions: {
        input: 'kit/index.html',
        checks: { ineffectiveDynamicImport: false },
        // What travels together in the app would bring its router along, which hears each step back, too.
        output: { codeSplitting: true },
      },
    },
  }),
)
