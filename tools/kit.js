import { installPackages, run } from './install.js'

// The kit page from its sources, with the sample institution behind it.
installPackages()
process.exit(run('npx', 'tsx', 'sample/start.ts', '--dev', '--kit') ? 0 : 1)
