import { randomUUID } from 'node:crypto'
import { createReadStream, existsSync, statSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { extname, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { setTimeout as wait } from 'node:timers/promises'
import { createPlans } from '../plans'
import { createDepot, type Body, type Kept } from './depot'
import { StorageError, storageSettings } from './signature'
import { drawStill } from './stills'
import { createStorage, writeError, type Answer } from './storage'

export { sign } from './signature'

interface MediaRequest {
  method: string
  /** With its query: `/storage/videos/…/aula.mp4?partNumber=2&uploadId=…`. */
  path: string
  /** It was carried out. */
  isDone?: boolean
}

const TRANSCODING_TIME = 5000
const clips = join(import.meta.dirname, 'clips')
const types: Record<string, string> = { '.webm': 'video/webm', '.ogg': 'video/ogg', '.ogv': 'video/ogg' }

/**
 * What lies beside the API: the storage to which videos are sent, and the host that takes and plays them. Browsers open
 * few connections to one name, so each has its own.
 */
export function createMedia(addressOf: (host: string) => string) {
  const depot = createDepot()
  const plans = createPlans()
  const requests: MediaRequest[] = []
  const objects = new Map<string, Kept>()
  /** What the video host takes piece by piece, with the length that is to come. */
  const pieces = new Map<string, { kept: Kept; length: number }>()
  const storage = createStorage(depot, objects)
  const bucket = `/storage/${storageSettings.S3_BUCKET}`

  async function handle(request: IncomingMessage, response: ServerResponse, url: URL) {
    response.setHeader('Access-Control-Allow-Origin', '*')
    response.setHeader('Access-Control-Allow-Methods', 'GET, HEAD, POST, PUT, PATCH, DELETE')
    response.setHeader(
      'Access-Control-Allow-Headers',
      request.headers['access-control-request-headers'] ?? '*',
    )
    response.setHeader('Access-Control-Expose-Headers', 'Upload-Offset, Upload-Length, Tus-Resumable')
    if (request.method === 'OPTIONS') return void response.writeHead(204).end()
    const path = decodeURIComponent(url.pathname)
    const [, root, ...rest] = path.split('/')
    if (root === 'watch') return play(request, response, rest)

    const asked: MediaRequest = { method: request.method!, path: path + url.search }
    requests.push(asked)
    const { status, body, delay, drop, lose } = plans.take(asked)
    if (delay) await wait(delay)
    try {
      const answer = status
        ? await refuse(request, status, body)
        : root === 'tus'
          ? await takePiece(request, rest.join('/'), drop ? cut(request) : request)
          : await storage.carryOut(request, url, rest.slice(1).join('/'), drop ? cut(request) : request)
      asked.isDone = !status
      if (drop || lose) return void response.destroy()
      response.writeHead(answer.status ?? 200, answer.headers).end(answer.body)
    } catch (error) {
      if (request.destroyed && !request.complete) return void response.destroy()
      if (!(error instanceof StorageError)) throw error
      const { status, headers, body } = writeError(error)
      request.resume()
      response.writeHead(status!, headers).end(body)
    }
  }

  async function takePiece(request: IncomingMessage, name: string, body: Body): Promise<Answer> {
    const piece = pieces.get(name)
    if (!piece) return { status: 404 }
    const { kept, length } = piece
    const state = () => ({
      'Tus-Resumable': '1.0.0',
      'Upload-Offset': String(kept.size),
      'Upload-Length': String(length),
    })
    if (request.method === 'HEAD') return { headers: state() }
    if (Number(request.headers['upload-offset']) !== kept.size) return { status: 409 }
    await depot.append(kept, body)
    if (kept.size === length) objects.set(name, kept)
    return { status: 204, headers: state() }
  }

  /** In ranges, or a player couldn't jump. */
  async function play({ headers }: IncomingMessage, response: ServerResponse, path: string[]) {
    const name = path.join('/')
    const [, subject, clip, preview] = /^lessons\/(\w+)(?:\.svg|\/([\w-]+\.mp4)(\.gif)?)$/.exec(name) ?? []
    if (subject && (!clip || preview)) {
      response.writeHead(200, { 'Content-Type': 'image/svg+xml; charset=utf-8' })
      return void response.end(drawStill(subject, Boolean(preview)))
    }
    const file = clip ? join(clips, clip) : objects.get(name)?.file
    if (!file || !existsSync(file)) return void response.writeHead(404).end()
    const { size } = statSync(file)
    const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(headers.range ?? '') ?? []
    const start = from ? Number(from) : to ? Math.max(0, size - Number(to)) : 0
    const end = from && to ? Math.min(Number(to), size - 1) : size - 1
    response.setHeader('Accept-Ranges', 'bytes')
    response.setHeader('Content-Type', types[extname(name).toLowerCase()] ?? 'video/mp4')
    response.setHeader('X-Content-Type-Options', 'nosniff')
    if (start > end) {
      return void response.writeHead(416, { 'Content-Range': `bytes */${size}` }).end()
    }
    if (headers.range) response.setHeader('Content-Range', `bytes ${start}-${end}/${size}`)
    response.writeHead(headers.range ? 206 : 200, { 'Content-Length': end - start + 1 })
    // Players break off as soon as they have enough.
    await pipeline(createReadStream(file, { start, end }), response).catch(() => {})
  }

  const media = {
    handle,
    requests: requests as readonly MediaRequest[],
    /** Plans the answer to the next request that matches. `drop` breaks off in the middle of what is sent. */
    next: plans.add,
    /** How long it takes until a registered video can be watched, in milliseconds. */
    transcodingTime: TRANSCODING_TIME,
    /** How the app finds the storage. */
    settings: { ...storageSettings, S3_URL: `${addressOf('storage')}/storage` },
    /** The bytes of a complete file that was sent. */
    arrived: (name: string): Kept | undefined => objects.get(name),
    watchAddress: (name: string) =>
      `${addressOf('video')}/watch/${name.split('/').map(encodeURIComponent).join('/')}`,
    /** A place for one file, and the ways there. */
    reserve(fileName: string, length: number, isForHost: boolean) {
      const name = `${randomUUID()}/${fileName}`
      if (!isForHost) {
        const url = `${addressOf('storage')}${bucket}`
        return { name, presignedPost: { url, fields: storage.signForm(name) } }
      }
      pieces.set(name, { kept: depot.begin(), length })
      const link = `${addressOf('video')}/tus/${name.split('/').map(encodeURIComponent).join('/')}`
      return { name, link }
    },
    reset() {
      requests.length = 0
      plans.reset()
      media.transcodingTime = TRANSCODING_TIME
    },
    close: depot.clear,
  }
  return media
}

export type Media = ReturnType<typeof createMedia>

async function refuse(request: IncomingMessage, status: number, body: unknown): Promise<Answer> {
  // Who is still sending would miss the answer.
  await request.resume().toArray()
  return { status, body: typeof body === 'string' ? body : undefined }
}

/** The first half of what is sent; then the line breaks. */
async function* cut(request: IncomingMessage): Body {
  let left = Number(request.headers['content-length'] ?? 0) / 2
  if (left) {
    for await (const chunk of request) {
      yield chunk
      left -= chunk.length
      if (left <= 0) break
    }
  }
  request.destroy()
  throw new Error('The line broke.')
}
