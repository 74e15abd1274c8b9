import type { App } from 'vue'
import { settings } from './settings'

export interface CrashReporter {
  notify(error: unknown): void
  setUser(user: { id: string; name?: string; email?: string }): void
  setMetadata(company: Record<string, unknown>): void
}

const toConsole: CrashReporter = {
  notify: (error) => console.error(error),
  setUser() {},
  setMetadata() {},
}

async function createReporter(): Promise<CrashReporter> {
  const { default: Bugsnag } = await import('@bugsnag/js')
  const client = Bugsnag.createClient({
    apiKey: settings.CRASH_REPORTER_KEY,
    appVersion: settings.VERSION,
    releaseStage: 'mobile',
    enabledReleaseStages: ['production', 'staging', 'development', 'mobile'],
  })
  return {
    notify: (error) => client.notify(error instanceof Error ? error : new Error(String(error))),
    setUser: ({ id, email, name }) => client.setUser(id, email, name),
    setMetadata: (company) => client.addMetadata('company', company),
  }
}

// Loaded beside the first screen; what is said before reaches it afterwards.
const reporter = settings.CRASH_REPORTER_KEY
  ? createReporter().catch(() => toConsole)
  : Promise.resolve(toConsole)

export const crashReporter: CrashReporter = {
  notify: (error) => void reporter.then((it) => it.notify(error)),
  setUser: (user) => void reporter.then((it) => it.setUser(user)),
  setMetadata: (company) => void reporter.then((it) => it.setMetadata(company)),
}

/** Errors inside components reach the reporter and still show in the console. */
export function reportCrashes(app: App) {
  app.config.errorHandler = (error) => {
    if (settings.CRASH_REPORTER_KEY) console.error(error)
    crashReporter.notify(error)
  }
}
