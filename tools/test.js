import { installChromium, installPackages, run } from './install.js'

installPackages()
installChromium()

const steps = [
  ['Types', 'vue-tsc', '--noEmit'],
  ['Rules', 'eslint', '.', '--max-warnings', '0'],
  ['Format', 'prettier', '--check', '--log-level', 'warn', '.'],
  ['Tests', 'vitest', 'run'],
  ['Build', 'vite', 'build', '--logLevel', 'warn'],
  ['Kit', 'vite', 'build', '-c', 'kit/vite.config.ts', '--logLevel', 'warn'],
  ['Size', 'tsx', 'tools/size.ts'],
  ['Browser', 'playwright', 'test'],
]

for (const [name, ...command] of steps) {
  console.log(`\n${name}: ${command.join(' ')}`)
  if (!run('npx', '--no-install', ...command)) process.exit(1)
}
