const fetches = new Map<string, Promise<void>>()
const failed = new Set<string>()

async function fetchFile(address: string): Promise<void> {
  // The page itself has brought it.
  if (document.querySelector(`:is(link[href="${address}"], script[src="${address}"])`)) return
  if (address.endsWith('.css')) return addLink(address, { rel: 'stylesheet' })
  if (!failed.has(address)) return addLink(address, { rel: 'preload', as: 'script', crossOrigin: '' })
  // Such a link isn't followed a second time either.
  const response = await fetch(address)
  if (!response.ok) throw new Error(`Out of reach: ${address}`)
  await response.blob()
}

function addLink(address: string, kind: Partial<HTMLLinkElement>): Promise<void> {
  return new Promise((resolve, reject) => {
    const link = Object.assign(document.createElement('link'), kind, { href: address })
    link.onload = () => resolve()
    link.onerror = () => {
      link.remove()
      failed.add(address)
      reject(new Error(`Out of reach: ${address}`))
    }
    document.head.append(link)
  })
}

/**
 * Takes the place of the bundler's own way to import what comes on demand. Browsers never ask again for a module that was
 * out of reach once, until the page is loaded anew. So one is imported when it and all that it needs have come: whoever
 * failed can try again.
 */
export async function importWhenThere<Module>(
  load: () => Promise<Module>,
  files: string[] = [],
): Promise<Module> {
  await Promise.all(
    files.map((file) => {
      const address = import.meta.env.BASE_URL + file
      const fetched = fetches.get(address) ?? fetchFile(address)
      fetches.set(address, fetched)
      fetched.catch(() => fetches.delete(address))
      return fetched
    }),
  )
  return load()
}
