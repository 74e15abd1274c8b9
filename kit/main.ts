/*
 * Builds a page that shows components outside the app, one route for each file in `entries`, with
 * the app's own store, styles and globals. A sign-in is sent and the area modules are loaded
 * first; the app mounts after both succeed, so components find a user and their modules in place.
 * If either fails, nothing is mounted.
 */
import { Quasar } from 'quasar'
import language from 'quasar/lang/pt-BR.js'
import { createApp, type Component } from 'vue'
import type { Store } from 'vuex'
import { createRouter, createWebHashHistory } from 'vue-router'
import kitIcons from '@/elements/Icon/kitIcons'
import { installGlobals } from '@/globals'
import { closeLayersOnBack } from '@/router/layers'
import { loadAreaModules, rootStore } from '@/store'
import '@/css'
import classes from './classes'
import KitCase from './KitCase.vue'
import KitPage from './KitPage.vue'

// Every file in `entries` is a page of its own.
const entries = import.meta.glob<{ default: Component }>('./entries/*.vue')
const pages = Object.entries(entries).map(([file, component]) => {
  // `./entries/Button.vue` gives the name `Button` and the path `/Button`.
  const name = file.split('/').at(-1)!.replace('.vue', '')
  return { path: `/${name}`, name, component }
})

/**
 * Any path without an entry, the bare root too, falls to the last route, which asks to choose a
 * component.
 */
const router = createRouter({
  history: createWebHashHistory(),
  routes: [...pages, { path: '/:path(.*)*', component: KitCase, props: { name: 'Escolha um componente' } }],
})

closeLayersOnBack(router)
;(rootStore as unknown as Store<unknown>).registerModule('classes', classes)

// The components read what a signed-in user would see: `?user=mentora` in front of the hash says which one.
const user = new URLSearchParams(location.search).get('user') ?? 'admin'
const payload = { identifier: `${user}@escola.example`, password: 'aprender123' }
const ready = [loadAreaModules(), rootStore.dispatch('loginUser', { payload, recaptchaToken: '' })]

void Promise.all(ready).then(() =>
  createApp(KitPage, { entries: pages.map(({ name }) => name), user })
    .use(rootStore)
    .use(router)
    .use(Quasar, { lang: language, iconSet: kitIcons })
    .use(installGlobals)
    .component('KitCase', KitCase)
    .mount('#q-app'),
)

declare module 'vue' {
  interface GlobalComponents {
    KitCase: typeof KitCase
  }
}
