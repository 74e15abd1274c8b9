const fetches = new Map<string, Promise<unknown>>()
let isFirstPageThere = false

/** A line that breaks can leave a request without any answer. */
const PATIENCE = 60_000

export const noteFirstPage = () => void (isFirstPageThere = true)

function addLink(address: string, rel: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const link = Object.assign(document.createElement('link'), { rel, href: address })
    link.onload = () => resolve()
    link.onerror = () => {
      link.remove()
      reject(new Error(`Out of reach: ${address}`))
    }
    document.head.append(link)
  })
}

async function fetchScript(address: string): Promise<void> {
  const response = await fetch(address, { signal: AbortSignal.timeout(PATIENCE) })
  // Some hosts answer with the page of the app for what a new release has taken away.
  const isScript = response.headers.get('Content-Type')?.includes('javascript')
  if (!response.ok || !isScript) throw new Error(`Out of reach: ${address}`)
  // Once it is read, the browser has it at hand.
  await response.arrayBuffer()
}

function fetchFile(address: string): Promise<void> | undefined {
  // The page itself has brought it.
  if (document.querySelector(`:is(link[href="${address}"], script[src="${address}"])`)) return
  if (address.endsWith('.css')) return addLink(address, 'stylesheet')
  if (isFirstPageThere) return fetchScript(address)
  // Nobody has to wait for these: whoever can't open the first page loads it anew.
  addLink(address, 'modulepreload').catch(() => {})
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
      if (!fetches.has(address)) fetches.set(address, Promise.resolve(fetchFile(address)))
      const fetched = fetches.get(address)!
      fetched.catch(() => fetches.delete(address))
      return fetched
    }),
  )
  return load()
}
