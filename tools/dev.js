import { installPackages, run } from './install.js'

// The app from its sources, with the sample institution behind it. `--kit` serves the kit page in its place.
installPackages()
process.exit(run('npx', 'tsx', 'sample/start.ts', '--dev', ...process.argv.slice(2)) ? 0 : 1)
