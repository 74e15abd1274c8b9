import type { Router } from 'vue-router'
import { isCancelled } from '@/services/failures'
import { isOutage } from '@/services/http'

/** For a report on one thing. What the server doesn't have leads to the list, unless the user has left meanwhile. */
export async function loadOrLeave<Result>(router: Router, list: string, load: () => Promise<Result>) {
  const { path } = router.currentRoute.value
  try {
    return await load()
  } catch (failure) {
    const isRefused = !isOutage(Object(failure)) && !isCancelled(failure)
    if (isRefused && router.currentRoute.value.path === path) await router.replace(list)
    throw failure
  }
}
