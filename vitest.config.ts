import { configDefaults, defineConfig, mergeConfig } from 'vitest/config'
import viteConfig from './vite.config.ts'

const plain = ['src/{helpers,domain,services}/**/*.test.ts', 'sample/**/*.test.ts', 'tools/**/*.test.ts']

export default mergeConfig(
  viteConfig,
  defineConfig({
    test: {
      exclude: [...configDefaults.exclude, 'e2e/**'],
      silent: 'passed-only',
      testTimeout: 30_000,
      projects: [
        { extends: true, test: { name: 'plain', include: plain, environment: 'node' } },
        {
          extends: true,
          // Its other form sends no files of browsers.
          resolve: { alias: { 'tus-js-client': 'tus-js-client/lib.esm/browser/index.js' } },
          test: {
            name: 'app',
            include: ['src/**/*.test.ts'],
            exclude: [...configDefaults.exclude, ...plain],
            environment: 'jsdom',
            environmentOptions: { jsdom: { url: 'http://horizonte.localhost:8080/' } },
            setupFiles: ['testing/setup.ts'],
            server: { deps: { inline: [/quasar/, /tus-js-client/] } },
          },
        },
      ],
    },
  }),
)
