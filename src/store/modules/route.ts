interface Route {
  path: string
  fullPath: string
  name?: string
  params: Record<string, string | string[]>
  query: Record<string, string | undefined>
  /** The route before this one. */
  from?: Omit<Route, 'from'>
}

const start = (): Route => ({ path: '/', fullPath: '/', params: {}, query: {} })

/** Follows the router. */
export default {
  state: start,

  getters: {
    getRoute: (state: Route): Route => state,
  },

  mutations: {
    setRoute: (state: Route, route: Route) => void Object.assign(state, route),
  },
}
