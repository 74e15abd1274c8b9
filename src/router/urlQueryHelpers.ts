import { appRouter } from '.'

/**
 * Changes the query in the address as a step of the history, without a navigation: the current route keeps its query
 * until the user goes back or forward.
 */
function changeQuery(change: (query: URLSearchParams) => void) {
  const { history } = appRouter.options
  const [path, search = ''] = history.location.split('?')
  const query = new URLSearchParams(search)
  const former = String(query)
  change(query)
  if (String(query) !== former) history.push(query.size ? `${path}?${query}` : path)
}

/** `query` is that of the current route: what it says already is not written again. */
export function setHashQueryParam(name: string, value: string | number, query?: Record<string, unknown>) {
  if (!query || parseInt(String(query[name])) === parseInt(String(value))) return
  changeQuery((pairs) => {
    const known = [...pairs.keys()].find((key) => key.toLowerCase() === name.toLowerCase())
    pairs.set(known ?? name, String(value))
  })
}

export function removeHashQueryParam(name: string) {
  changeQuery((pairs) => pairs.delete(name))
}

/** From the page's own query, before the hash. */
export function getSearchParam(name: string): string | false {
  return new URLSearchParams(location.search).get(name) ?? false
}
