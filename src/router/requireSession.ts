import { watch } from 'vue'
import { loadRouteLocation, type RouteLocationNormalized, type RouteLocationRaw } from 'vue-router'
import { loadAreaModules, rootStore } from '@/store'
import { findDetour } from './permissionGuards'

const PATIENCE = 45_000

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

export const choice = '/institution/selection'

const isBeingChecked = () => rootStore.getters.shouldAwaitSingleSignOn
const isVisitor = () => rootStore.getters.getUser.id === null && !isBeingChecked()
const signInFor = (to: RouteLocationNormalized) => ({ path: '/login', query: { redirect: to.fullPath } })

/** Protected pages open for users who are signed in and have chosen an institution, and in that one. */
export async function requireSession(to: RouteLocationNormalized): Promise<RouteLocationRaw | undefined> {
  if (to.meta.signsOut) {
    await rootStore.dispatch('logoutUser')
    return '/login'
  }
  if (!to.meta.requiresAuth) return undefined
  const isChoice = to.path === choice
  if (isBeingChecked() && !isChoice) {
    // Meanwhile the code of the page is on its way.
    Promise.all([loadAreaModules(), loadRouteLocation(to)]).catch(() => {})
    await until(() => !isBeingChecked())
  }
  // Another page of this browser may have signed somebody in.
  if (isVisitor()) await rootStore.dispatch('initializeSession')
  if (isVisitor()) return signInFor(to)
  await rootStore.dispatch('takeOffInstitution')
  if (rootStore.getters.getOwnInstitutionId === null && !isChoice) {
    return { path: choice, query: { redirect: to.fullPath } }
  }
  // The store of the area and the code of the page come side by side.
  if (!findDetour(to)) loadRouteLocation(to).catch(() => {})
  await loadAreaModules()
}

/** The session can end while the code of the page is on its way. */
export function keepSession(to: RouteLocationNormalized): RouteLocationRaw | undefined {
  return to.meta.requiresAuth && isVisitor() ? signInFor(to) : undefined
}
