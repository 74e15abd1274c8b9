import { createStore, type Module, type ModuleTree, type Store } from 'vuex'
import { apiClient, authClient } from '@/services/clients'
import { modules } from './modules'
import { followDevice } from './modules/user/session'
import { monitorFailedResponse } from './monitor'
import { emptyLeftBehind, scopeRequests, showInstitution, syncAbilityRules } from './plugins'
import type { Commit, Dispatch, OwnedModule, RootGetters } from './typing'

export interface AppStore extends Pick<Store<unknown>, 'install'> {
  readonly getters: RootGetters
  commit: Commit
  dispatch: Dispatch
  /** Sees every mutation once it is done. */
  subscribe(handler: (mutation: { type: string; payload: any }) => void): () => void // eslint-disable-line @typescript-eslint/no-explicit-any
}

type State = Record<string, Record<string, unknown>>

const isBare = (value: unknown) =>
  Array.isArray(value) ? !value.length : value?.constructor === Object && !Object.keys(value).length

/** Puts what belongs to the given owners back to its start. Nested modules belong to whom their parent belongs. */
function empty(modules: Record<string, OwnedModule>, state: State, owners: string[], inherited?: string) {
  for (const [name, module] of Object.entries(modules)) {
    const { belongsTo = inherited, state: initial, modules: children = {} } = module
    const own = state[name]
    if (belongsTo && owners.includes(belongsTo)) {
      module.stop?.()
      const start: Record<string, unknown> = { ...initial?.() }
      for (const key of Object.keys(own)) if (!(key in children) && !(key in start)) delete own[key]
      for (const [key, value] of Object.entries(start)) {
        // Whatever watches the store hears of each change, and most lists are empty anyway.
        if (!isBare(own[key]) || !isBare(value)) own[key] = value
      }
    }
    empty(children, own as State, owners, belongsTo)
  }
}

const registry: Record<string, OwnedModule> = { ...modules }

const store = createStore<State>({
  modules: modules as unknown as ModuleTree<State>,
  mutations: {
    emptyLeftBehind: (state, owners: string[]) => empty(registry, state, owners),
  },
  // Each commit then walks through all records of the store.
  strict: import.meta.env.DEV,
})
// Its watcher sees the modules that come later, too. With each of them the library would add another one.
Object.assign(store, { strict: false })

// The library's own types know no names; ours are worked out from the same registry.
export const rootStore = store as unknown as AppStore

let areas: Promise<void> | undefined

/** The pages behind the sign-in wait for the modules that they use. */
export function loadAreaModules(): Promise<void> {
  return (areas ??= import('./modules/areas').then(
    ({ areaModules }) => {
      for (const [name, module] of Object.entries(areaModules as Record<string, OwnedModule>)) {
        store.registerModule(name, module as Module<unknown, State>)
        registry[name] = module
      }
    },
    (error) => {
      areas = undefined
      throw error
    },
  ))
}

syncAbilityRules(rootStore)
showInstitution(rootStore)
scopeRequests(rootStore)
emptyLeftBehind(rootStore, (owners) => store.commit('emptyLeftBehind', owners))

for (const client of [authClient, apiClient]) client.addMonitor(monitorFailedResponse(rootStore))
// Once hidden, a page sends what its own user has typed.
apiClient.holdBackWhile(() => !document.hidden && followDevice(rootStore))

declare module 'vue' {
  interface ComponentCustomProperties {
    $store: AppStore
  }
}
