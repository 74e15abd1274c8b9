import type { Router } from 'vue-router'
import { hasUnsavedWork, mayLeavePage } from '@/helpers/unsavedWork'

/**
 * Whatever leads to another address asks first when something is unsaved. Meanwhile the page stays under its own address;
 * the move begins anew once it may.
 */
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
  router.beforeEach((to, from) => {
    if (isAgreed || to.path === from.path || !hasUnsavedWork()) return
    const steps = step
    async function ask() {
      if (!(await mayLeavePage())) return
      isAgreed = true
      if (steps) router.go(steps)
      else router.push(to.fullPath).catch(() => {})
    }
    // What was typed or gone to stands in the history already: first the router takes that back.
    const isThere = router.resolve(history.location).fullPath === to.fullPath
    if (isThere) window.addEventListener('popstate', () => setTimeout(ask), { once: true })
    else void ask()
    return false
  })
  router.afterEach(end)
  router.onError(end)
}
