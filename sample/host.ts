import { readFile } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { extname, join, resolve, sep } from 'node:path'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'

const compress = promisify(gzip)

const types: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml; charset=utf-8',
  '.txt': 'text/plain; charset=utf-8',
  '.wav': 'audio/wav',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}

/** Serves a folder of files. What it doesn't have it leaves to the caller. */
export function serveFolder(folder: string) {
  const root = resolve(folder)

  return async function serve(request: IncomingMessage, response: ServerResponse, path: string) {
    const file = join(root, decodePath(path))
    if (!file.startsWith(root + sep)) return false
    const content = await readFile(file).catch(() => undefined)
    if (!content) return false
    // The name of a built file changes with its content.
    const isHashed = /^\/assets\//.test(path)
    await send(
      request,
      response,
      content,
      extname(file),
      isHashed ? 'max-age=31536000, immutable' : 'no-cache',
    )
    return true
  }
}

function decodePath(path: string): string {
  try {
    return decodeURIComponent(path)
  } catch {
    return ''
  }
}

export async function send(
  request: IncomingMessage,
  response: ServerResponse,
  content: Buffer | string,
  extension: string,
  caching = 'no-cache',
) {
  const type = types[extension] ?? 'application/octet-stream'
  const headers: Record<string, string> = { 'Content-Type': type, 'Cache-Control': caching }
  const isText = type.includes('charset')
  if (isText) headers.Vary = 'Accept-Encoding'
  let body = Buffer.from(content)
  if (isText && /\bgzip\b/.test(String(request.headers['accept-encoding']))) {
    headers['Content-Encoding'] = 'gzip'
    body = await compress(body)
  }
  response.writeHead(200, { ...headers, 'Content-Length': body.length })
  response.end(request.method === 'HEAD' ? undefined : body)
}

/** Writes the settings of this installation into the page, so that they need no build. */
export function withSettings(page: string, settings: Record<string, string>): string {
  const text = JSON.stringify(settings).replace(/</g, '\\u003c')
  return page.replace(/(<script[^>]*\bid="settings"[^>]*>)[^<]*/, (_, tag: string) => tag + text)
}
