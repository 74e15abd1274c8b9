/**
 * The app's routes stand behind "#"; the links that people receive have none. Such a link is answered with its address
 * in the app, one that is fine with nothing.
 */
export function toHashRoute({ pathname, search, hash }: Pick<Location, 'pathname' | 'search' | 'hash'>) {
  const isPageItself = pathname === '/' || pathname.endsWith('.html')
  if (isPageItself) return undefined
  return hash.startsWith('#/') ? `/${hash}` : `/#${pathname}${search}`
}
