import { installChromium, installPackages, run, runBeside } from './install.js'

installPackages()
installChromium()

/** None of them needs another one. */
const first = [
  ['Types', 'vue-tsc', '--noEmit'],
  ['Rules', 'eslint', '.', '--max-warnings', '0'],
  ['Format', 'prettier', '--check', '--log-level', 'warn', '.'],
  ['Tests', 'vitest', 'run'],
  ['Build', 'vite', 'build', '--logLevel', 'warn'],
  ['Kit', 'vite', 'build', '-c', 'kit/vite.config.ts', '--logLevel', 'warn'],
]

/** With what was built. */
const then = [
  ['Size', 'tsx', 'tools/size.ts'],
  ['Browser', 'playwright', 'test'],
]

console.log(`Side by side: ${first.map(([name]) => name).join(', ')}`)
const results = first.map(async ([name, ...command]) => {
  const start = Date.now()
  const { output, isDone } = await runBeside('npx', '--no-install', ...command)
  const seconds = Math.round((Date.now() - start) / 1000)
  // Of a success the last lines are enough: they have the totals.
  const text = isDone ? output.split(/\n\s*\n/).at(-1) : output
  console.log(
    `\n${name}: ${command.join(' ')}, ${isDone ? 'done' : 'FAILED'} after ${seconds} s\n${text}`.trimEnd(),
  )
  return isDone
})
if ((await Promise.all(results)).includes(false)) process.exit(1)

for (const [name, ...command] of then) {
  console.log(`\n${name}: ${command.join(' ')}`)
  if (!run('npx', '--no-install', ...command)) process.exit(1)
}
