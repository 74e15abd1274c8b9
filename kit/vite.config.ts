import { defineConfig, mergeConfig } from 'vite'
import app from '../vite.config.ts'

export default mergeConfig(
  app,
  defineConfig({ build: { outDir: 'dist-kit', rolldownOptions: { input: 'kit/index.html' } } }),
)
