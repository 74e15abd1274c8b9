import type { Router } from 'vue-router'

/**
 * Takes what the way to this page has brought along beside the address: `$router.push({ path, state: { name: value } })`.
 * A reload finds it no more.
 */
export function takeCarried({ options: { history } }: Router, name: string): unknown {
  const { [name]: value } = history.state
  if (value !== undefined) history.replace(history.location, { ...history.state, [name]: undefined })
  return value
}
