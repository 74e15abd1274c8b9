import { readFile } from 'node:fs/promises'
import type { IncomingMessage, Server, ServerResponse } from 'node:http'
import { extname, join, resolve, sep } from 'node:path'
import { endWithText } from './compression'
import { drawPortrait } from './portraits'

const root = join(import.meta.dirname, '..')

const types: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml; charset=utf-8',
  '.txt': 'text/plain; charset=utf-8',
  '.wav': 'audio/wav',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}

interface HostOptions {
  settings?: Record<string, string>
  /** The folder of the built app, seen from the project's own. */
  dist?: string
  /** Serves the app from its sources instead. */
  dev?: boolean
  /** The page that answers every path without a file. */
  page?: string
}

type Serve = (request: IncomingMessage, response: ServerResponse, path: string) => Promise<void>

/** Serves the app: its files, and for every other path its one page. */
export async function createHost(
  server: Server,
  { settings = {}, dist = 'dist', dev = false, page = 'index.html' }: HostOptions,
): Promise<{ serve: Serve; close(): Promise<void> }> {
  const pictures = join(import.meta.dirname, 'pictures')
  const app = dev
    ? await serveSources(server, page, settings)
    : serveBuild(resolve(root, dist), page, settings)

  async function serve(request: IncomingMessage, response: ServerResponse, path: string) {
    const [, portrait] = /^\/pictures\/people\/(\d+)\.svg$/.exec(path) ?? []
    const picture = portrait
      ? drawPortrait(Number(portrait))
      : path.startsWith('/pictures/') && (await readFrom(pictures, path.slice('/pictures'.length)))
    // As storages do, for pages that read documents by themselves.
    if (picture) response.setHeader('Access-Control-Allow-Origin', '*')
    if (picture) await send(request, response, extname(path), picture)
    else await app.serve(request, response, path)
  }
  return { serve, close: app.close }
}

function serveBuild(folder: string, start: string, settings: Record<string, string>) {
  return {
    async serve(request: IncomingMessage, response: ServerResponse, path: string) {
      // The name of such a file changes with its content, so a missing one is gone for good.
      const isAsset = path.startsWith('/assets/')
      const file = path !== `/${start}` && (await readFrom(folder, path))
      if (file)
        return send(
          request,
          response,
          extname(path),
          file,
          isAsset ? 'max-age=31536000, immutable' : undefined,
        )
      const page = isAsset ? undefined : await readFrom(folder, start)
      if (page) return send(request, response, '.html', withSettings(page.toString(), settings))
      response.writeHead(404, { 'Content-Type': types['.txt'] })
      response.end(isAsset ? 'Not found' : 'The app is not built yet: npm run build')
    },
    close: async () => {},
  }
}

async function serveSources(server: Server, start: string, settings: Record<string, string>) {
  const { createServer } = await import('vite')
  const vite = await createServer({
    root,
    appType: 'custom',
    server: { middlewareMode: true, hmr: { server } },
  })
  return {
    async serve(request: IncomingMessage, response: ServerResponse, path: string) {
      await new Promise<void>((next) => vite.middlewares(request, response, () => next()))
      const page = withSettings(await readFile(join(root, start), 'utf8'), settings)
      await send(request, response, '.html', await vite.transformIndexHtml(path, page))
    },
    close: () => vite.close(),
  }
}

/** A file of the folder. No path leads out of it. */
async function readFrom(folder: string, path: string): Promise<Buffer | undefined> {
  try {
    const file = join(folder, decodeURIComponent(path))
    return file.startsWith(folder + sep) ? await readFile(file) : undefined
  } catch {
    return undefined
  }
}

async function send(
  request: IncomingMessage,
  response: ServerResponse,
  extension: string,
  content: Buffer | string,
  caching = 'no-cache',
) {
  const type = types[extension] ?? 'application/octet-stream'
  response.setHeader('Content-Type', type)
  response.setHeader('Cache-Control', caching)
  if (!type.includes('charset')) return void response.end(content)
  await endWithText(request, response, content)
}

/** Writes the settings of this installation into the page, so that they need no build. */
function withSettings(page: string, settings: Record<string, string>): string {
  const text = JSON.stringify(settings).replace(/</g, '\\u003c')
  return page.replace(/(<script[^>]* id="settings"[^>]*>)[^<]*/, (_, tag: string) => tag + text)
}
