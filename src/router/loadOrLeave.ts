import type { Router } from 'vue-router'
import { isCancelled } from '@/services/failures'
import { isOutage } from '@/services/http'
import { rootStore } from '@/store'

/**
 * For a page about one thing. One that is gone, or closed to the user, leads to the list, unless the user has left
 * meanwhile.
 */
export async function loadOrLeave<Result>(router: Router, list: string, load: () => Promise<Result>) {
  const { fullPath } = router.currentRoute.value
  try {
    return await load()
  } catch (failure) {
    const isRefused = !isOutage(Object(failure)) && !isCancelled(failure)
    if (isRefused && router.currentRoute.value.fullPath === fullPath) {
      const html = 'Esta página não está mais disponível.'
      void rootStore.dispatch('newAlert', { context: 'warning', html })
      await router.replace(list)
    }
    throw failure
  }
}
