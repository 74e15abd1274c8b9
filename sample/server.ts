import { readFile } from 'node:fs/promises'
import { createServer, type IncomingHttpHeaders, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { createDocuments } from './documents'
import { send, serveFolder, withSettings } from './host'
import { Reply, writeDocument } from './jsonApi'
import { Refusal } from './refusal'
import * as resources from './resources'
import { openSession } from './resources/signIn'
import { findRoute, readAttributes, type Call, type Mail } from './router'
import { createWorld, type World } from './tables'

export type { Mail, World }

export interface SampleOptions {
  /** Any free one by default. */
  port?: number
  quiet?: boolean
  /** Settings of the app that differ from its defaults. */
  settings?: Record<string, string>
  /** The folder of the built app. */
  dist?: string
  /** Serves the app from its sources instead. */
  dev?: boolean
}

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
  /** In milliseconds. Without a status or body the usual answer follows. */
  delay?: number
  /** Closes the connection without an answer. */
  drop?: boolean
}

interface Match {
  method?: string
  path: string | RegExp
}

export interface Sample {
  url: string
  port: number
  /** What was asked of the API, in order of arrival. */
  requests: RecordedRequest[]
  /** Every mail that would have been sent. */
  mails: Mail[]
  links: { singleSignOn: string }
  /** Plans the answer to the next request that matches. */
  next(match: Match, answer: PlannedAnswer): void
  /** The tables, for tests that arrange data. */
  world: World
  /** A fresh world on the same port. */
  reset(): void
  close(): Promise<void>
}

export async function startSample(options: SampleOptions = {}): Promise<Sample> {
  const { quiet, settings = {}, dist = 'dist' } = options
  const requests: RecordedRequest[] = []
  const mails: Mail[] = []
  const planned: { match: Match; answer: PlannedAnswer }[] = []
  const links = { singleSignOn: '' }
  const serveFile = serveFolder(dist)
  const server = createServer((request, response) => {
    handle(request, response).catch((error) => {
      if (!quiet) console.error(error)
      if (!response.headersSent) response.writeHead(500)
      response.end()
    })
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(options.port ?? 0, '127.0.0.1', resolve)
  })
  const { port } = server.address() as AddressInfo
  const pageAddress = (alias: string, path: string) => `http://${alias}.localhost:${port}${path}`

  let documents = createDocuments()
  let world = start()

  function start(): World {
    const fresh = createWorld(resources, documents)
    const [guest] = fresh.users.where('email', 'mentora@escola.example')
    links.singleSignOn = pageAddress('horizonte', `/sso?token=${openSession(fresh, guest)}`)
    return fresh
  }

  function sendMail(mail: Mail) {
    mails.push(mail)
    if (!quiet) console.log(`\nE-mail para ${mail.to}: ${mail.subject}\n${mail.link}`)
  }

  async function handle(request: IncomingMessage, response: ServerResponse) {
    const url = new URL(request.url ?? '/', `http://${request.headers.host}`)
    if (url.pathname.startsWith('/api/')) return answerApi(request, response, url)
    if (url.pathname.startsWith('/documents') && documents.handle(request, response, url)) return
    if (await serveFile(request, response, url.pathname)) return
    const page = await readFile(join(dist, 'index.html'), 'utf8')
    await send(request, response, withSettings(page, settings), '.html')
  }

  async function answerApi(request: IncomingMessage, response: ServerResponse, url: URL) {
    response.setHeader('Access-Control-Allow-Origin', '*')
    response.setHeader('Access-Control-Allow-Headers', '*, Authorization')
    response.setHeader('Access-Control-Allow-Methods', '*')
    if (request.method === 'OPTIONS') return void response.writeHead(204).end()

    const { method = 'GET', headers } = request
    const recorded: RecordedRequest = {
      method,
      path: url.pathname.slice('/api'.length),
      query: url.searchParams,
      headers,
      body: undefined,
    }
    requests.push(recorded)
    recorded.body = await readBody(request)

    const plan = planned.find(
      ({ match }) =>
        (!match.method || match.method === method) &&
        (typeof match.path === 'string' ? match.path === recorded.path : match.path.test(recorded.path)),
    )
    if (plan) {
      planned.splice(planned.indexOf(plan), 1)
      const { status, body, delay, drop } = plan.answer
      if (delay) await new Promise((resolve) => setTimeout(resolve, delay))
      if (drop) return void request.socket.destroy()
      if (status || body !== undefined) return sendJson(response, status ?? 200, body)
    }

    try {
      const route = findRoute(method, recorded.path)
      if (!route) throw new Refusal(404, { detail: `${method} ${recorded.path}` })
      const call: Call = {
        ...recorded,
        attributes: readAttributes(recorded.body),
        params: route.params,
        world,
        documents,
        sendMail,
        pageAddress,
      }
      const result = await route.handle(call)
      if (result instanceof Reply)
        sendJson(response, result.options.status ?? 200, writeDocument(result, call, url))
      else sendJson(response, result === undefined ? 204 : 200, result)
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(error)
      const refusal = error instanceof Refusal ? error : new Refusal(500)
      sendJson(response, refusal.status, refusal.body)
    }
  }

  return {
    url: `http://127.0.0.1:${port}`,
    port,
    requests,
    mails,
    links,
    next: (match, answer) => void planned.push({ match, answer }),
    get world() {
      return world
    },
    reset() {
      documents.close()
      documents = createDocuments()
      world = start()
      requests.length = mails.length = planned.length = 0
    },
    async close() {
      documents.close()
      server.closeAllConnections()
      await new Promise((resolve) => server.close(resolve))
    },
  }
}

async function readBody(request: IncomingMessage): Promise<unknown> {
  const chunks: Buffer[] = []
  for await (const chunk of request) chunks.push(chunk)
  const text = Buffer.concat(chunks).toString()
  if (!text) return undefined
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

function sendJson(response: ServerResponse, status: number, body: unknown) {
  const text = body === undefined ? '' : JSON.stringify(body)
  response.writeHead(status, {
    'Content-Type': 'application/vnd.api+json',
    'Content-Length': Buffer.byteLength(text),
  })
  response.end(text)
}
