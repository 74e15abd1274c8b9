import { ref } from 'vue'
import {
  createRouter,
  createWebHashHistory,
  isNavigationFailure,
  loadRouteLocation,
  NavigationFailureType,
  START_LOCATION,
  type RouteLocation,
  type RouteLocationNormalized,
  type RouterHistory,
} from 'vue-router'
import { toHashRoute } from '@/helpers/hashRoute'
import { isPhone } from '@/platform/device'
import { noteFirstPage } from '@/platform/modules'
import { loadAreaModules, rootStore, type AppStore } from '@/store'
import { closeLayersOnBack } from './layers'
import { askBeforeLeaving } from './leaving'
import { createNavigator } from './navigator'
import { guardPage } from './permissionGuards'
import { keepSession, requireSession } from './requireSession'
import { createRoutes } from './routes'

export { createNavigator, pageKey } from './navigator'

/** From the click on a link until the page is there, or can't be. */
export const isTravelling = ref(false)

/** The first page can't be fetched: there is none to stay on. */
export const isOutOfReach = ref(false)

export function createAppRouter(history: RouterHistory, onPhone = isPhone) {
  const router = createRouter({ history, routes: createRoutes(onPhone) })
  let newest: RouteLocation
  const arrive = (to: RouteLocation) => void (to === newest && (isTravelling.value = false))
  router.beforeEach((to) => void (newest = to))
  router.afterEach((to, _, failure) => {
    // No guard hears of a detour that leads back to the open page.
    arrive(isNavigationFailure(failure, NavigationFailureType.duplicated) ? newest : to)
    if (failure) return
    isOutOfReach.value = false
    noteFirstPage()
  })
  router.onError((_, to) => {
    arrive(to)
    isOutOfReach.value = !router.currentRoute.value.matched.length
    if (isOutOfReach.value) return
    if (rootStore.getters.isOnline) offerReload(to)
    else tellOffline()
  })
  // The router itself hears of a changed address only once there is a page: the first one would take its place.
  history.listen((to) => {
    if (router.currentRoute.value === START_LOCATION) router.replace(to).catch(() => {})
  })
  closeLayersOnBack(router)
  askBeforeLeaving(router)
  router.beforeEach(() => void (isTravelling.value = true))
  router.beforeEach(async (to) => {
    const detour = (await requireSession(to)) ?? guardPage(to)
    // A newer move ends this one by itself; the detour would overtake that.
    if (!detour || to !== newest) return
    const { path, query } = router.resolve(detour)
    // What was typed or gone back to stands in the history already: left there, it would catch whoever goes back.
    const isThere = router.resolve(history.location).fullPath === to.fullPath
    return { path, query, ...(isThere && { replace: true }) }
  })
  router.beforeResolve(keepSession)
  return router
}

/** Without a connection a start anew would find nothing, and take away what can still be used. */
function tellOffline() {
  const content = 'Conecte-se à internet para abrir esta página.'
  rootStore.commit('setDialogInfo', { show: true, title: 'Você está offline', content })
}

/** The page stays, for a new release has other files: only a start anew finds those of the page that was asked for. */
function offerReload(to: RouteLocation) {
  const callback = () => {
    window.history.pushState(null, '', `#${to.fullPath}`)
    location.reload()
  }
  rootStore.commit('openNewDialogInfo', {
    title: 'Não foi possível abrir a página.',
    content: 'Ao tentar novamente, o que ainda não foi salvo será perdido.',
    action1: { text: 'Tentar novamente', callback },
  })
}

function openHistory() {
  const address = toHashRoute(location)
  if (address) window.history.replaceState(null, '', address)
  return createWebHashHistory()
}

export const appRouter = createAppRouter(openHistory())

// A line that breaks can leave the first page without any answer. If it still comes, it is shown.
setTimeout(() => void (isOutOfReach.value = !appRouter.currentRoute.value.matched.length), 60_000)

export const navigator = createNavigator(appRouter)

/** While somebody types a password, the code of the page behind it comes: by default that with which most users begin. */
export function fetchBehindSignIn() {
  const firstPage = isPhone ? '/mobile/cycles' : '/processes/mentored'
  const { redirect } = appRouter.currentRoute.value.query
  const to = appRouter.resolve(redirect && redirect !== '/' ? String(redirect) : firstPage)
  Promise.all([loadAreaModules(), loadRouteLocation(to as RouteLocationNormalized)]).catch(() => {})
}

/** Tells the store where the user is. */
export function followRoute(store: AppStore, router = appRouter) {
  // The session may be open before the first page is.
  store.commit('setRoute', describe(router.resolve(router.options.history.location)))
  router.afterEach((to, from, failure) => {
    if (!failure) store.commit('setRoute', { ...describe(to), from: describe(from) })
  })
}

function describe({ path, fullPath, name, params, query }: RouteLocation) {
  const values = Object.entries(query).map(([key, value]) => [key, [value].flat()[0] ?? ''])
  return { path, fullPath, name: name?.toString(), params: { ...params }, query: Object.fromEntries(values) }
}
