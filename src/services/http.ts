import { ref } from 'vue'
import { isRefusal } from '@/domain/signIn'

/** How many requests wait for their answer. */
export const requestsRunning = ref(0)

export type QueryValue = string | number | boolean | null | undefined | readonly (string | number)[] | Query
export type Query = { readonly [key: string]: QueryValue }

type Problem =
  'TIMEOUT_ERROR' | 'CONNECTION_ERROR' | 'NETWORK_ERROR' | 'CANCEL_ERROR' | 'CLIENT_ERROR' | 'SERVER_ERROR'

/** What every request completes with, answered or not. */
export interface HttpResult<T = ApiDocument> {
  ok: boolean
  status?: number
  problem?: Problem
  data?: T
}

/** The names in a document are the server's own: snake case. */
type ApiFields = Record<Lowercase<string>, unknown>

export interface ApiResource {
  id: string
  type: string
  attributes?: ApiFields
  relationships?: Record<string, { data?: ApiIdentifier | ApiIdentifier[] | null }>
  meta?: ApiFields
}

export interface ApiIdentifier {
  id: string
  type: string
}

interface ApiError {
  title?: string
  detail?: string
  code?: string
  source?: { pointer?: string }
  meta?: ApiFields
}

export interface ApiDocument {
  data?: ApiResource | ApiResource[] | null
  included?: ApiResource[]
  links?: { next?: string | null }
  /** Lists tell how many records there are, on all pages. */
  meta?: ApiFields & { total_count?: number }
  errors?: ApiError[]
  actions?: string[] | Record<string, string>
}

export interface RequestOptions {
  baseUrl?: string
  headers?: Record<string, string>
  body?: unknown
  /** In milliseconds. */
  timeout?: number
  /** Nobody waits for it: the page doesn't look busy. */
  inBackground?: boolean
}

export interface HttpRequest {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  body?: unknown
}

interface ClientOptions {
  baseUrl: string
  headers: Record<string, string>
  transforms?: ((request: HttpRequest) => HttpRequest)[]
}

const PATIENCE = 30_000

/** All that browsers still send for a page that is gone, in bytes. */
const LAST_WORDS = 60_000

export class HttpClient {
  private baseUrl: string
  private readonly headers: Record<string, string>
  private readonly transforms: ((request: HttpRequest) => HttpRequest)[]
  private readonly monitors: ((result: HttpResult, token?: string) => void)[] = []
  /** Whose session it serves. */
  private userId?: string
  private isHeldBack = () => false
  private readonly reading = new Set<AbortController>()
  /** What may be gone already, though no answer said so. */
  private readonly removing = new Set<string>()

  constructor({ baseUrl, headers, transforms = [] }: ClientOptions) {
    this.baseUrl = baseUrl
    this.headers = { ...headers }
    this.transforms = transforms
  }

  get<T = ApiDocument>(path: string, query?: Query, options?: RequestOptions) {
    return this.request<T>('GET', path, query, options)
  }

  delete<T = ApiDocument>(path: string, query?: Query, options?: RequestOptions) {
    return this.request<T>('DELETE', path, query, options)
  }

  post<T = ApiDocument>(path: string, body?: unknown, options?: RequestOptions) {
    return this.request<T>('POST', path, undefined, { ...options, body })
  }

  put<T = ApiDocument>(path: string, body?: unknown, options?: RequestOptions) {
    return this.request<T>('PUT', path, undefined, { ...options, body })
  }

  patch<T = ApiDocument>(path: string, body?: unknown, options?: RequestOptions) {
    return this.request<T>('PATCH', path, undefined, { ...options, body })
  }

  /** A header of every request from now on; without a value it is no longer sent. */
  setHeader(name: string, value?: string) {
    if (value === undefined) delete this.headers[name]
    else this.headers[name] = value
  }

  /** Whose requests these are from now on, and by which token; without a user, nobody's. */
  setUser(id?: number | string, token?: string | null) {
    this.userId = id === undefined ? undefined : String(id)
    this.setHeader('Authorization', id === undefined ? undefined : `Bearer ${token}`)
  }

  setBaseUrl(url: string) {
    this.baseUrl = url
  }

  /** The monitor sees each result before the caller does, and the `Authorization` that was sent. */
  addMonitor(monitor: (result: HttpResult, token?: string) => void) {
    this.monitors.push(monitor)
  }

  /** Asked before each request: while it is true, nothing is sent, and all completes as cancelled. */
  holdBackWhile(isHeldBack: () => boolean) {
    this.isHeldBack = isHeldBack
  }

  /** Gives up everything that is being read; what is being written goes on. */
  cancelReads() {
    this.reading.forEach((controller) => controller.abort('CANCEL_ERROR' satisfies Problem))
  }

  /**
   * Successes of a former user or institution complete as cancelled, for they would change what belongs to the present
   * one; their status and data tell whoever keeps books that the work was done. Nor do late refusals end a session that
   * isn't theirs, or one that the same user has opened anew. A call with its own base address outlives a change of institution.
   */
  private async request<T>(
    method: HttpRequest['method'],
    path: string,
    query: Query = {},
    options: RequestOptions = {},
  ): Promise<HttpResult<T>> {
    if (this.isHeldBack()) return { ok: false, problem: 'CANCEL_ERROR' }
    const { body } = this.transforms.reduce<HttpRequest>((request, change) => change(request), {
      method,
      body: options.body,
    })
    const controller = new AbortController()
    const { baseUrl, userId } = this
    const { Authorization: token } = this.headers
    const headers = { ...this.headers, ...options.headers }
    const text = body === undefined ? undefined : JSON.stringify(body)
    const url = address(options.baseUrl ?? baseUrl, path, query)
    const timer = setTimeout(
      () => controller.abort('TIMEOUT_ERROR' satisfies Problem),
      options.timeout ?? PATIENCE,
    )
    if (method === 'GET') this.reading.add(controller)
    if (!options.inBackground) requestsRunning.value++

    let result: HttpResult<T>
    try {
      const response = await fetch(url, {
        method,
        headers,
        body: text,
        signal: controller.signal,
        // What the browser has kept may be the answer to another user.
        cache: 'no-store',
        // A hidden page may be closed at any time.
        keepalive: text !== undefined && globalThis.document?.hidden && new Blob([text]).size <= LAST_WORDS,
      })
      result = await read<T>(response)
    } catch {
      const problem = controller.signal.aborted ? (controller.signal.reason as Problem) : 'NETWORK_ERROR'
      result = { ok: false, problem }
    } finally {
      clearTimeout(timer)
      this.reading.delete(controller)
      if (!options.inBackground) requestsRunning.value--
    }
    if (method === 'DELETE') {
      // Some addresses name their records in the query or the body.
      const record = `${url} ${text}`
      // The first try did it, and its answer was lost.
      if (result.status === 404 && this.removing.has(record)) result = { ok: true, status: 404 }
      if (isOutage(result)) this.removing.add(record)
      else this.removing.delete(record)
    }
    const isOfFormerInstitution = !options.baseUrl && baseUrl !== this.baseUrl
    const isOfFormerScope = isOfFormerInstitution || (userId !== undefined && userId !== this.userId)
    const isOfFormerToken = token !== undefined && token !== this.headers.Authorization
    // A token is refused for all institutions; a user is sent away from one.
    const isOfFormer = isOfFormerToken || (result.status !== 401 && isOfFormerInstitution)
    if (isOfFormerScope && result.ok) result = { ...result, ok: false, problem: 'CANCEL_ERROR' }
    else if (isOfFormer && endsSession(result as HttpResult)) result = { ok: false, problem: 'CANCEL_ERROR' }
    this.monitors.forEach((monitor) => monitor(result as HttpResult, headers.Authorization))
    return result
  }
}

export function endsSession({ status, data }: HttpResult): boolean {
  return status === 401 || Object.values(data?.actions ?? {}).includes('LOGOUT_USER')
}

async function read<T>(response: Response): Promise<HttpResult<T>> {
  const { ok, status } = response
  const text = await response.text()
  // What stands between us and the server can send a page of its own, and call that a success.
  if (ok && /^\s*</.test(text)) return { ok: false, problem: 'SERVER_ERROR' }
  const data = parse<T>(text)
  if (ok) return { ok, status, data }
  return { ok, status, data, problem: status < 500 ? 'CLIENT_ERROR' : 'SERVER_ERROR' }
}

/** Something between us and the server may answer with a page of its own. */
function parse<T>(text: string): T | undefined {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

function address(baseUrl: string, path: string, query: Query): string {
  const place = path.replace(/^\//, '')
  const url = place ? `${baseUrl}/${place}` : baseUrl
  const pairs = writeQuery(query)
  return pairs.length ? `${url}${url.includes('?') ? '&' : '?'}${pairs.join('&')}` : url
}

/** `{ page: { size: 20 }, ids: [1, 2] }` becomes `page[size]=20`, `ids[]=1`, `ids[]=2`; what has no value is left out. */
function writeQuery(query: Query, parent?: string): string[] {
  return Object.entries(query).flatMap(([name, value]) => {
    const key = parent ? `${parent}[${name}]` : name
    if (value === null || value === undefined) return []
    if (Array.isArray(value)) return value.map((item) => pair(`${key}[]`, item))
    return typeof value === 'object' ? writeQuery(value as Query, key) : [pair(key, value)]
  })
}

function pair(key: string, value: unknown): string {
  return `${encodeURIComponent(key).replace(/%5B/g, '[').replace(/%5D/g, ']')}=${encodeURIComponent(String(value))}`
}

/** No answer, one that says the server itself is at fault, or that it was asked too often: nothing was refused. */
export function isOutage({ status }: HttpResult<unknown>): boolean {
  return !isRefusal(status)
}
