import { execFileSync, spawn, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, statSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

const isWindows = process.platform === 'win32'

/** Runs a command in the project's folder, with its output shown; false when it failed. */
export function run(command, ...args) {
  const { status } = spawnSync(command, args, { cwd: root, stdio: 'inherit', shell: isWindows })
  return status === 0
}

/** Runs one beside others: resolves with all that it said, and whether it succeeded. */
export function runBeside(command, ...args) {
  return new Promise((resolve) => {
    let output = ''
    const child = spawn(command, args, { cwd: root, shell: isWindows, stdio: ['ignore', 'pipe', 'pipe'] })
    for (const stream of [child.stdout, child.stderr]) {
      stream.setEncoding('utf8').on('data', (text) => (output += text))
    }
    child.on('close', (status) => resolve({ output: output.trim(), isDone: status === 0 }))
  })
}

/** The tools would fail without saying why. */
function checkNode() {
  const { engines } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
  const [major, minor] = process.versions.node.split('.').map(Number)
  // Such as "^22.13.0" or ">=24.0.0".
  const isSupported = engines.node.split(' || ').some((range) => {
    const [least, leastMinor] = range.match(/\d+/g).map(Number)
    return major === least ? minor >= leastMinor : range.startsWith('>=') && major > least
  })
  if (isSupported) return
  console.error(`Node.js ${process.versions.node} is not supported. It takes one of these: ${engines.node}`)
  process.exit(1)
}

/** Installs the packages when there are none, or when the list has changed since. */
export function installPackages() {
  checkNode()
  const installed = join(root, 'node_modules/.package-lock.json')
  const wanted = join(root, 'package-lock.json')
  if (existsSync(installed) && statSync(installed).mtimeMs >= statSync(wanted).mtimeMs) return
  console.log('Installing packages...')
  if (!run('npm', 'ci', '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error')) process.exit(1)
}

const folders = [
  ...(process.env.PATH ?? '').split(delimiter),
  '/Applications/Google Chrome.app/Contents/MacOS',
]

const findProgram = (...names) =>
  folders.flatMap((folder) => names.map((name) => join(folder, name))).find((file) => existsSync(file))

/** The browser that `CHROMIUM` names, or the first on the path. */
export const findChromium = () =>
  process.env.CHROMIUM ||
  findProgram(
    'chromium',
    'chromium-browser',
    'google-chrome',
    'google-chrome-stable',
    'chrome.exe',
    'Google Chrome',
  )

/** The same without its windows, where that is installed: the tests take half the time in it. */
export const findQuickChromium = () =>
  process.env.CHROMIUM || findProgram('chromium-headless-shell') || findChromium()

export function installChromium() {
  if (findChromium()) return
  console.log('Installing Chromium...')
  try {
    const options = {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    }
    const install = (...packages) =>
      execFileSync('apt-get', ['install', '-yq', '--no-install-recommends', ...packages], options)
    execFileSync('apt-get', ['update', '-q'], options)
    install('chromium', 'fonts-noto-color-emoji')
    try {
      install('chromium-headless-shell')
    } catch {
      console.log('The tests take longer: this system has no chromium-headless-shell.')
    }
  } catch {
    console.error('The tests need Chromium or Chrome: install it, or name its file in CHROMIUM.')
    process.exit(1)
  }
}
