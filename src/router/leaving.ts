import type { RouteLocationNormalized, Router } from 'vue-router'
import { hasUnsavedWork, mayLeavePage } from '@/helpers/unsavedWork'

function isSamePage(to: RouteLocationNormalized, from: RouteLocationNormalized): boolean {
  // What lies over it has a meta of its own, and goes.
  const { staysFor } = from.matched.at(-1)?.meta ?? {}
  const stays = staysFor && staysFor === to.meta.staysFor && to.params[staysFor] === from.params[staysFor]
  return to.path === from.path || Boolean(stays)
}

/** Whatever leads to another address asks first when something is unsaved. Meanwhile the page keeps its own. */
export function askBeforeLeaving(router: Router) {
  const { history } = router.options
  /** The address may lead on to another one: that is the same move. */
  let isAgreed = false
  /** How far the move goes through the history; an address that was typed is no step. */
  let step = 0
  const end = () => {
    isAgreed = false
    step = 0
  }
  history.listen((_to, _from, { delta }) => void (step = delta))
  router.beforeEach(async (to, from) => {
    if (isAgreed || isSamePage(to, from) || !hasUnsavedWork()) return
    const steps = step
    const ask = async () => (isAgreed = await mayLeavePage())
    // A link can wait: its address comes with its page.
    if (router.resolve(history.location).fullPath !== to.fullPath) return ask()
    // What was typed or gone to is there already. The router takes it back, and the move begins anew once it may.
    const leave = async () => {
      if (!(await ask())) return
      if (steps) router.go(steps)
      else router.push(to.fullPath).catch(() => {})
    }
    window.addEventListener('popstate', () => setTimeout(leave), { once: true })
    return false
  })
  router.afterEach(end)
  router.onError(end)
}
