import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http'
import { text } from 'node:stream/consumers'
import { setTimeout as wait } from 'node:timers/promises'
import { Refusal } from './refusal'
import { Reply, writeDocument } from './reply'
import { findRoute, readAttributes, type Call, type Services } from './router'
import type { World } from './tables'

export interface RecordedRequest {
  method: string
  /** Below `/api`, without the query. */
  path: string
  query: URLSearchParams
  headers: IncomingHttpHeaders
  body: unknown
}

export interface PlannedAnswer {
  status?: number
  body?: unknown
  /** In milliseconds. Without a status or a body the usual answer follows. */
  delay?: number
  /** What was asked is done at once, and answered after this. */
  until?: Promise<unknown>
  /** Ends the connection without an answer. */
  drop?: boolean
  /** The same, but what was asked has been done. */
  lose?: boolean
}

export interface RequestMatch {
  method?: string
  path: string | RegExp
}

/** The REST server: it answers what the routes say, and what tests have planned. */
export function createApi(current: () => Services & { world: World }) {
  const requests: RecordedRequest[] = []
  const planned: { match: RequestMatch; answer: PlannedAnswer }[] = []

  async function handle(request: IncomingMessage, response: ServerResponse, url: URL) {
    response.setHeader('Access-Control-Allow-Origin', '*')
    if (request.method === 'OPTIONS') {
      response.setHeader('Access-Control-Allow-Methods', '*')
      response.setHeader('Access-Control-Allow-Headers', '*, Authorization')
      return send(response, 204)
    }
    const { method = 'GET', headers } = request
    const path = url.pathname.slice('/api'.length)
    const asked: RecordedRequest = { method, path, query: url.searchParams, headers, body: undefined }
    requests.push(asked)
    asked.body = parse(await text(request))

    const { status, body, delay, until, drop, lose } = takePlanned(asked)
    if (delay) await wait(delay)
    if (drop) return void request.socket.destroy()
    if (status || body !== undefined) return send(response, status ?? 200, body)
    try {
      const result = await carryOut(asked, url)
      await until
      if (!lose) return send(response, result.status, result.body)
      // It breaks off after its beginning: without one, browsers ask again by themselves. An answer that has no body, as
      // 204, would be complete.
      response.writeHead(200, { 'Content-Length': 1 }).flushHeaders()
      request.socket.end()
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(error)
      const refusal = error instanceof Refusal ? error : new Refusal(500)
      send(response, refusal.status, refusal.body)
    }
  }

  async function carryOut(asked: RecordedRequest, url: URL): Promise<{ status: number; body?: unknown }> {
    const route = findRoute(asked.method, asked.path)
    if (!route) throw new Refusal(404, { detail: `${asked.method} ${asked.path}` })
    const { query, headers, body } = asked
    const attributes = readAttributes(body, route)
    const call: Call = { ...current(), query, headers, body, attributes, params: route.params }
    const result = await route.handle(call)
    return result instanceof Reply
      ? { status: result.options.status ?? 200, body: writeDocument(result, call, url) }
      : { status: result === undefined ? 204 : 200, body: result }
  }

  function takePlanned({ method, path }: RecordedRequest): PlannedAnswer {
    const index = planned.findIndex(
      ({ match }) =>
        (!match.method || match.method === method) &&
        (typeof match.path === 'string' ? match.path === path : match.path.test(path)),
    )
    return index < 0 ? {} : planned.splice(index, 1)[0].answer
  }

  return {
    handle,
    requests,
    next: (match: RequestMatch, answer: PlannedAnswer) => void planned.push({ match, answer }),
    reset: () => void (requests.length = planned.length = 0),
  }
}

function parse(content: string): unknown {
  try {
    return JSON.parse(content)
  } catch {
    return content || undefined
  }
}

function send(response: ServerResponse, status: number, body?: unknown) {
  if (body === undefined) return void response.writeHead(status).end()
  response.writeHead(status, { 'Content-Type': 'application/vnd.api+json' }).end(JSON.stringify(body))
}
