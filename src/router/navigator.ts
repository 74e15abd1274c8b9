import { ref } from 'vue'
import { START_LOCATION, type Router } from 'vue-router'
import { dropSaves, keepSaves } from '@/helpers/autosave'
import { askAnew } from '@/helpers/returns'
import { dropWork } from '@/helpers/unsavedWork'
import type { Navigator } from '@/store/navigation'
import { findDetour } from './permissionGuards'
import { choice } from './requireSession'

/** The routed page is mounted anew when this changes. */
export const pageKey = ref(0)

export function createNavigator(router: Router): Navigator {
  function go(path: string) {
    const { meta, path: former } = router.currentRoute.value
    // Nobody wants to go back to the page where they have signed in, or chosen an institution.
    const move = meta.requiresAuth && former !== choice ? router.push : router.replace
    const arrive = () => {
      // A message speaks of what is new on the page that is open.
      if (router.currentRoute.value.path === former) askAnew()
    }
    return move(path).then(arrive, () => {})
  }

  const isRefused = () => Boolean(findDetour(router.currentRoute.value))
  const goHome = () => router.replace('/').catch(() => {})

  return {
    go,

    goToSignIn() {
      const route = router.currentRoute.value
      const isStarting = route === START_LOCATION
      const { meta, path, fullPath } = isStarting ? router.resolve(router.options.history.location) : route
      const needsSession = meta.requiresAuth || path === '/sso'
      // Asked for again, the first page leads to the sign-in page and is opened after it.
      if (needsSession) go(isStarting ? fullPath : '/mobile/login')
    },

    reload() {
      const mountAnew = () => void pageKey.value++
      if (!isRefused()) return mountAnew()
      const stop = router.afterEach(() => {
        stop()
        mountAnew()
      })
      return goHome()
    },

    leaveRefused() {
      if (!isRefused()) return false
      void goHome()
      return true
    },

    startOver() {
      // Of the former user nothing can be saved or sent any more: that mustn't hold the page.
      keepSaves()
      dropSaves()
      dropWork()
      window.onbeforeunload = null
      // Whoever is signed in now didn't ask for the former user's page.
      if (router.currentRoute.value.meta.requiresAuth) history.replaceState(null, '', '#/')
      location.reload()
    },
  }
}
