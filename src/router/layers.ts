import type { RouteLocationNormalized, Router } from 'vue-router'
import { hasUnsavedWork } from '@/helpers/unsavedWork'
import { isPhone } from '@/platform/device'

/** What lies over the page, the topmost last: each asks its host to close it. */
const layers: (() => void)[] = []

/** Those that the query of the address opens and closes. */
const addressed = new WeakSet<() => void>()

/** A step was taken back: until the router has done so, the history stands at another page. */
let isReturning = false

export function layOver(close: () => void, isAddressed = false): () => void {
  layers.push(close)
  if (isAddressed) addressed.add(close)
  cover()
  return () => void layers.splice(layers.indexOf(close), 1)
}

/** Closes a list or a calendar, and nothing below it. The kit hears Escape at the desk alone, its host anywhere. */
function closePopup(popup: Element) {
  if (isPhone) {
    const outside = popup.querySelector('.q-dialog__backdrop') ?? document.body
    outside.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))
  }
  const escape = { key: 'Escape', keyCode: 27, bubbles: true }
  for (const type of ['keydown', 'keyup']) document.body.dispatchEvent(new KeyboardEvent(type, escape))
}

function findTop({ matched }: RouteLocationNormalized): (() => void) | undefined {
  const popup = [...document.querySelectorAll('.q-menu, .q-dialog')].at(-1)
  if (popup?.matches('.q-menu, :has(.q-select__dialog)')) return () => closePopup(popup)
  // Dialogs that are pages themselves go with their address.
  return layers.slice(matched.filter(({ meta }) => meta.isDialog).length).at(-1)
}

/**
 * A step through the history closes what lies on top, and the page stays. What follows the query goes with that, unless
 * something would be lost: then it is asked, too.
 */
export function closeLayersOnBack(router: Router) {
  let isStep = false
  let isUncovering = false
  // Heard before the router hears of it. An address that was typed is no step.
  router.options.history.listen((_to, _from, { delta }) => {
    const { state } = window.history
    isStep = delta !== 0
    isUncovering = !isStep && covered !== undefined && state?.position === covered && !state.isCover
  })
  router.beforeEach((to, from) => {
    const wasStep = isStep
    const wasUncovering = isUncovering
    isStep = isUncovering = false
    // What took the place of the covered address, as the first page does with the sign-in page, takes the lower entry, too.
    if (wasUncovering && to.fullPath !== from.fullPath) {
      return { path: from.path, query: from.query, replace: true }
    }
    if (!wasStep) return
    const close = findTop(from)
    const isFree = to.path === from.path && !hasUnsavedWork()
    if (!close || (isFree && addressed.has(close))) return
    isReturning = true
    const end = () => {
      isReturning = false
      // Once the router has gone back to the page's own address, for closing may change that.
      setTimeout(close)
    }
    window.addEventListener('popstate', end, { once: true })
    return false
  })
  leaveCover(router)
}

/** Where the page has two entries in the history, while the second one is shown. */
let covered: number | undefined

/**
 * From the first page a step back leaves the app, and no guard hears of it. So what opens there gives that page a second
 * entry, from which the step leads to the first.
 */
function cover() {
  const { state } = window.history
  if (isReturning || state?.back !== null || state.isCover) return
  window.history.pushState({ ...state, isCover: true }, '')
  covered = state.position
}

function leaveCover(router: Router) {
  const enter = (state: typeof window.history.state) =>
    void (covered = state?.isCover ? state.position : undefined)
  enter(window.history.state)
  window.addEventListener('popstate', ({ state }) => {
    const wasCovered = covered !== undefined && covered === state?.position
    enter(state)
    if (!wasCovered || covered !== undefined) return
    const close = findTop(router.currentRoute.value)
    // Whoever has closed it already wanted to leave.
    if (!close) return window.history.back()
    close()
    setTimeout(() => layers.length && cover())
  })
}
