import { dropSaves } from '@/helpers/autosave'
import { sameId } from '@/helpers/ids'
import { dropWork } from '@/helpers/unsavedWork'
import { showProduct } from '@/platform/appearance'
import { crashReporter } from '@/platform/crashReporter'
import { settings } from '@/platform/settings'
import { supportChat } from '@/platform/supportChat'
import { appAbility } from '@/services/ability'
import { apiClient } from '@/services/clients'
import type { AppStore } from '.'

/** Keeps the permission rules in step with the user and the institution. */
export function syncAbilityRules(store: AppStore) {
  store.subscribe(({ type, payload }) => {
    const { rules } = store.getters.getUser
    const { id } = store.getters.getCurrentInstitution
    if (type === 'resetUser') appAbility.replaceRules([{ actions: 'read', subject: 'all' }])
    else if (type === 'setUser' || (type === 'setInstitution' && payload.id != null)) {
      appAbility.replaceRules(rules[id ?? ''] ?? [])
    }
  })
}

/** Requests go to the current institution, or to the root of the API without one. */
export function scopeRequests(store: AppStore) {
  store.subscribe(({ type }) => {
    if (type !== 'setInstitution' && type !== 'resetInstitution') return
    const { id } = store.getters.getCurrentInstitution
    apiClient.setBaseUrl(id == null ? settings.API_URL : `${settings.API_URL}/institutions/${id}`)
  })
}

/** Whoever leaves one of them leaves what follows, too. */
const owners = ['user', 'institution', 'process'] as const

/**
 * The one place that empties what belongs to a user, an institution or a process, as soon as another one takes over.
 * A module says with `belongsTo` whose data it holds.
 */
export function emptyLeftBehind(store: AppStore, empty: (owners: string[]) => void) {
  const current = () => ({
    user: store.getters.getUser.id,
    institution: store.getters.getCurrentInstitution.id,
    process: store.getters.getGrowthProcess?.id,
  })
  let former = current()
  store.subscribe(() => {
    const next = current()
    const hasLeft = (owner: keyof typeof next) => former[owner] != null && !sameId(former[owner], next[owner])
    const left = owners.findIndex(hasLeft)
    former = next
    if (left < 0) return
    // Whoever leaves a process alone still waits for other answers, and its texts still have to arrive.
    if (owners[left] !== 'process') {
      apiClient.cancelReads()
      // What wasn't saved by now would go to the wrong place.
      if ([dropSaves(), dropWork()].includes(true)) {
        void store.dispatch('newAlert', { context: 'error', html: 'As últimas alterações não foram salvas.' })
      }
    }
    empty(owners.slice(left))
  })
}

/** Shows the current institution where the store's own screens end: page title, colours, status bar, chat, reports. */
export function showInstitution(store: AppStore) {
  let product = store.getters.getCurrentProduct
  store.subscribe(({ type, payload }) => {
    if (type === 'setProduct') {
      showProduct(store.getters.getCurrentProduct, product, payload?.title)
      product = store.getters.getCurrentProduct
    }
    if (type === 'setInstitution') {
      const institution = store.getters.getCurrentInstitution
      crashReporter.setMetadata({ ...institution, id: undefined })
      supportChat.setHeader({
        backgroundColor: institution.customFeatures?.colorPrimary || '#2B8FBA',
        appName: institution.name ?? 'Morvish',
        appLogo: institution.iconUrl ?? '',
      })
    }
  })
}
