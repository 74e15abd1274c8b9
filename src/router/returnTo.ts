import type { Router } from 'vue-router'

/** To the page below this one. Back doesn't open this one again. */
export function returnTo(router: Router, page: string): unknown {
  const { back } = window.history.state as { back: string | null }
  if (back && router.resolve(back).path === page) return router.back()
  return router.replace(page)
}
