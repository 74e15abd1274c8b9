import { Quasar } from 'quasar'
import language from 'quasar/lang/pt-BR.js'
import { createApp } from 'vue'
import AppRoot from './AppRoot.vue'
import './css'
import kitIcons from './elements/Icon/kitIcons'
import { installGlobals } from './globals'
import { settleSaves } from './helpers/autosave'
import { moveFromRenamedAlias } from './platform/aliases'
import { showProduct } from './platform/appearance'
import { tokenCookie } from './platform/cookies'
import { reportCrashes } from './platform/crashReporter'
import { followTranslation } from './platform/translation'
import { appRouter, followRoute, navigator as routeNavigator } from './router'
import { rootStore } from './store'
import { followDevice, signInAnswers } from './store/modules/user/session'
import { navigateWith, navigation } from './store/navigation'

function start() {
  moveFromRenamedAlias()

  // What the later rooms hand to the earlier ones.
  navigateWith(routeNavigator)
  followRoute(rootStore)

  const app = createApp(AppRoot)
    .use(rootStore)
    .use(appRouter)
    .use(Quasar, { lang: language, iconSet: kitIcons })
    .use(installGlobals)
  reportCrashes(app)

  const product = rootStore.getters.getCurrentProduct
  showProduct(product, product)

  const followConnection = () => rootStore.commit('setOnline', navigator.onLine)
  followConnection()
  window.addEventListener('offline', followConnection)
  window.addEventListener('online', () => {
    followConnection()
    void settleSaves()
    // Whoever is typing into its form can be somebody else.
    const typed = (document.activeElement as HTMLInputElement | null)?.value
    if (!typed) void rootStore.dispatch('leaveSignIn')
    const { getUser, isNotificationLoaded } = rootStore.getters
    if (getUser.id !== null && !isNotificationLoaded) void rootStore.dispatch('followNotifications')
  })
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) void settleSaves()
    else if (!followDevice(rootStore)) void rootStore.dispatch('leaveSignIn')
  })

  // Another page of this browser has signed the user out, or the browser brings back a page of somebody who has left.
  window.addEventListener('storage', ({ key, newValue }) => {
    const { id } = rootStore.getters.getUser
    if (id !== null && key === signInAnswers.key(id) && newValue === null) navigation.startOver()
  })
  window.addEventListener('pageshow', ({ persisted }) => {
    if (persisted) followDevice(rootStore)
  })

  // A single sign-on link decides whose session it is: another one that the device still holds stays closed.
  const { path, query } = appRouter.resolve(appRouter.options.history.location)
  const isForeignLink = path === '/sso' && query.token !== tokenCookie.get()
  if (!isForeignLink) void rootStore.dispatch('initializeSession')

  followTranslation()
  app.mount('#q-app')
}

/** Within a foreign page, that one would choose who signs in here, or out. Portals that embed the app keep a way in. */
function offerWindow() {
  const link = document.createElement('a')
  Object.assign(link, { href: location.href, target: '_blank', rel: 'noreferrer' })
  link.textContent = 'Abrir em uma nova janela'
  const root = document.querySelector('#q-app')!
  root.className = 'app-wait'
  root.append(link)
}

if (window.top === window) start()
else offerWindow()
