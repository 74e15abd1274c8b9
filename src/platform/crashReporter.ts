import type { App } from 'vue'
import { settings } from './settings'

interface CrashReporter {
  notify(error: unknown): void
  /** Whose reports follow; nobody's without a user. */
  setUser(user?: { id: string; name?: string; email?: string }): void
  setMetadata(company: Record<string, unknown>): void
}

/** What actions reject with is the server's answer: no error, and perhaps full of people's data. */
function toError(cause: unknown): Error {
  if (cause instanceof Error) return cause
  const { status, problem } = Object(cause)
  return new Error(problem ? `Unhandled answer of the server: ${status ?? problem}` : String(cause))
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
    // Neither what was clicked nor what the console and the page show: all of that names people.
    enabledBreadcrumbTypes: ['error', 'manual', 'process', 'state'],
    trackInlineScripts: false,
    onError: (event) => {
      // Links carry tokens: of the page's address no more goes out than the area that it belongs to.
      event.request.url = location.href.replace(/(#\/[^/?]*).*/, '$1')
      if (event.originalError instanceof Error) return
      event.errors[0].errorMessage = toError(event.originalError).message
      for (const source of ['unhandledrejection handler', 'window onerror']) event.clearMetadata(source)
    },
  })
  return {
    notify: (error) => client.notify(toError(error)),
    setUser: (user) => client.setUser(user?.id, user?.email, user?.name),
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
