import { installPackages, run } from './install.js'

// Everything that `npm start` needs, on any machine with Node: packages, the built app, and its host.
installPackages()
const isBuilt = run('npx', 'vite', 'build', '--logLevel', 'warn')
process.exit(isBuilt && run('npx', 'tsx', 'sample/start.ts') ? 0 : 1)
