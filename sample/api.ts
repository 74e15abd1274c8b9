/*
 * Answers the REST requests of the sample. `handle` records a request, reads its body and asks the
 * plans first: a planned drop, status or body ends it there, otherwise `carryOut` finds the route,
 * runs its handler and turns the result into a status and a body. A `Refusal` thrown on the way
 * becomes its own status, another error a logged 500. Recorded requests pile up until `reset`.
 */
import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http'
import { text } from 'node:stream/consumers'
import { setTimeout as wait } from 'node:timers/promises'
import { endWithText } from './compression'
import { createPlans } from './plans'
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

/** The REST server: it answers what the routes say, and what tests have planned. */
export function createApi(current: () => Services & { world: World }) {
  const requests: RecordedRequest[] = []
  const plans = createPlans()

  async function handle(request: IncomingMessage, response: ServerResponse, url: URL) {
    response.setHeader('Access-Control-Allow-Origin', '*')
    // Preflights are answered before the recording, so tests find just the real requests in
    // `requests`.
    if (request.method === 'OPTIONS') {
      response.setHeader('Access-Control-Allow-Methods', '*')
      response.setHeader('Access-Control-Allow-Headers', '*, Authorization')
      return send(request, response, 204)
    }
    const { method = 'GET', headers } = request
    const path = url.pathname.slice('/api'.length)
    const asked: RecordedRequest = { method, path, query: url.searchParams, headers, body: undefined }
    // Recorded before the body is read, so the list keeps the order of arrival and can hold
    // requests whose body is still undefined.
    requests.push(asked)
    asked.body = parse(await text(request))

    const { status, body, delay, until, drop, lose } = plans.take(asked)
    if (delay) await wait(delay)
    if (drop) return void request.socket.destroy()
    if (status || body !== undefined) return send(request, response, status ?? 200, body)
    try {
      const result = await carryOut(asked, url)
      // The handler has already run, so its changes are in place while the answer is held back.
      await until
      if (!lose) return await send(request, response, result.status, result.body)
      // It breaks off after its beginning: without one, browsers ask again by themselves. An answer that has no body, as
      // 204, would be complete.
      response.writeHead(200, { 'Content-Length': 1 }).flushHeaders()
      request.socket.end()
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(error)
      const refusal = error instanceof Refusal ? error : new Refusal(500)
      await send(request, response, refusal.status, refusal.body)
    }
  }

  async function carryOut(asked: RecordedRequest, url: URL): Promise<{ status: number; body?: unknown }> {
    const route = findRoute(asked.method, asked.path)
    if (!route) throw new Refusal(404, { detail: `${asked.method} ${asked.path}` })
    const { query, headers, body } = asked
    const attributes = readAttributes(body, route)
    // `current()` is called for each request, so a world exchanged in between is seen by the next
    // one.
    const call: Call = { ...current(), query, headers, body, attributes, params: route.params }
    const result = await route.handle(call)
    // A handler that returns nothing gives 204, a plain value 200, and a `Reply` its own status or
    // else 200.
    return result instanceof Reply
      ? { status: result.options.status ?? 200, body: writeDocument(result, call, url) }
      : { status: result === undefined ? 204 : 200, body: result }
  }

  return {
    handle,
    requests,
    next: plans.add,
    reset() {
      // Emptied in place, since callers hold this very array.
      requests.length = 0
      plans.reset()
    },
  }
}

function parse(content: string): unknown {
  try {
    return JSON.parse(content)
  } catch {
    // Text that isn't JSON stays as it is; an empty body becomes undefined.
    return content || undefined
  }
}

async function send(request: IncomingMessage, response: ServerResponse, status: number, body?: unknown) {
  response.statusCode = status
  if (body === undefined) return void response.end()
  // Only a signature comes as a text.
  const isText = typeof body === 'string'
  response.setHeader('Content-Type', isText ? 'text/plain' : 'application/vnd.api+json')
  await endWithText(request, response, isText ? body : JSON.stringify(body))
}
