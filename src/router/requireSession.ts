import { watch } from 'vue'
import { loadRouteLocation, type RouteLocationNormalized, type RouteLocationRaw } from 'vue-router'
import { loadAreaModules, rootStore } from '@/store'

const PATIENCE = 45_000

const { getters } = rootStore

/** Whoever waits looks at the store again: it may also have taken too long. */
function until(condition: () => boolean): Promise<void> {
  return new Promise((resolve) => {
    const stop = watch(condition, () => finish())
    const timer = setTimeout(finish, PATIENCE)
    function finish() {
      stop()
      clearTimeout(timer)
      resolve()
    }
  })
}

const choice = '/institution/selection'

/** Protected pages open for users who are signed in and have chosen an institution. */
export async function requireSession(to: RouteLocationNormalized): Promise<RouteLocationRaw | undefined> {
  if (!to.meta.requiresAuth) return undefined
  const isChoice = to.path === choice
  if (getters.shouldAwaitSingleSignOn && !isChoice) {
    // Meanwhile the page's code is on its way.
    loadRouteLocation(to).catch(() => {})
    await until(() => !getters.shouldAwaitSingleSignOn)
  }
  if (!getters.isLoggedIn) return { path: '/login', query: { redirect: to.fullPath } }
  if (getters.getCurrentInstitution.id == null && !isChoice) return choice
  await loadAreaModules()
}
