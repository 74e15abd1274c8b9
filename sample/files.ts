import { randomUUID } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { buffer } from 'node:stream/consumers'
import { extname } from 'node:path'

/** What a browser may show by itself; anything else is only handed out as a download. */
const types: Record<string, string> = {
  '.gif': 'image/gif',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.mp3': 'audio/mpeg',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.webp': 'image/webp',
}

/** The object storage beside the server: who has a signed address may put one file there, and everybody may read it. */
export function createFiles(root: string) {
  const files = new Map<string, Buffer | null>()

  async function handle(request: IncomingMessage, response: ServerResponse, url: URL) {
    response.setHeader('Access-Control-Allow-Origin', '*')
    response.setHeader('Access-Control-Allow-Methods', '*')
    response.setHeader('Access-Control-Allow-Headers', '*')
    const file = files.get(url.pathname)
    if (request.method === 'OPTIONS') return void response.writeHead(204).end()
    if (request.method === 'PUT') {
      const isWelcome = file === null && url.searchParams.has('signature') && !request.headers.authorization
      if (isWelcome) files.set(url.pathname, await buffer(request))
      return void response.writeHead(isWelcome ? 200 : 403).end()
    }
    if (!file) return void response.writeHead(404).end()
    const type = types[extname(url.pathname).toLowerCase()]
    response.setHeader('X-Content-Type-Options', 'nosniff')
    if (!type) response.setHeader('Content-Disposition', 'attachment')
    response.writeHead(200, { 'Content-Type': type ?? 'application/octet-stream' }).end(file)
  }

  return {
    handle,
    /** Of a picture or document that comes with the sample institution. */
    addressOf: (path: string) => root + path,
    /** Keeps a file of the server's own, and tells its address. */
    keep(name: string, content: Buffer): string {
      const path = `/files/${randomUUID()}/${encodeURIComponent(name)}`
      files.set(path, content)
      return root + path
    },
    /** The signed address for a file of this name. */
    reserve(name: string): string {
      const path = `/files/${randomUUID()}/${encodeURIComponent(name)}`
      files.set(path, null)
      return `${root}${path}?signature=${randomUUID()}`
    },
  }
}

export type Files = ReturnType<typeof createFiles>
