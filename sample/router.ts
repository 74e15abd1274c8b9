import type { IncomingHttpHeaders } from 'node:http'
import { toCamelCase } from '../src/helpers/stringHelpers'
import type { Documents } from './documents'
import type { Context } from './jsonApi'

export interface Mail {
  to: string
  subject: string
  link: string
}

/** What a request brings, and what its handler may do. */
export interface Call extends Context {
  method: string
  /** Below `/api`. */
  path: string
  query: URLSearchParams
  headers: IncomingHttpHeaders
  body: unknown
  /** `data.attributes` of the body, under camel-case names. */
  attributes: Record<string, unknown>
  params: Record<string, string>
  documents: Documents
  sendMail(mail: Mail): void
  /** The address of a page of the app, on the host of an institution. */
  pageAddress(alias: string, path: string): string
}

type ParamNames<Path extends string> = Path extends `${infer Segment}/${infer Rest}`
  ? ParamNames<Segment> | ParamNames<Rest>
  : Path extends `:${infer Name}`
    ? Name
    : never

type Handler<C extends Call, Path extends string> = (
  call: C & { params: Record<ParamNames<Path>, string> },
) => unknown

interface Route {
  method: string
  segments: string[]
  handle(call: Call): unknown
}

const routes: Route[] = []

/**
 * A way in: `admit` lets a call pass with what it learned of the caller, or refuses it.
 * What a handler gives is the answer: a `reply(...)`, plain JSON, or nothing.
 */
export function door<C extends Call>(admit: (call: Call) => C, prefix = '') {
  const add =
    (method: string) =>
    <Path extends string>(path: Path, handler: Handler<C, Path>) => {
      const segments = `${prefix}/${path}`.split('/').filter(Boolean)
      const handle = (call: Call) => handler(admit(call) as Parameters<typeof handler>[0])
      routes.push({ method, segments, handle })
      routes.sort(bySpecificity)
    }
  return { get: add('GET'), post: add('POST'), put: add('PUT'), patch: add('PATCH'), delete: add('DELETE') }
}

/** A fixed segment goes before a parameter: `users/destroy` before `users/:id`. */
function bySpecificity(a: Route, b: Route): number {
  const rank = ({ segments }: Route) =>
    segments.map((segment) => (segment.startsWith(':') ? '1' : '0')).join('')
  return rank(a).localeCompare(rank(b))
}

export function findRoute(method: string, path: string) {
  const parts = path.split('/').filter(Boolean)
  const route = routes.find(
    ({ method: verb, segments }) =>
      verb === method &&
      segments.length === parts.length &&
      segments.every((segment, index) => segment.startsWith(':') || segment === parts[index]),
  )
  if (!route) return undefined
  const params: Record<string, string> = {}
  route.segments.forEach((segment, index) => {
    if (segment.startsWith(':')) params[segment.slice(1)] = decodeURIComponent(parts[index])
  })
  return { handle: route.handle, params }
}

export function readAttributes(body: unknown): Record<string, unknown> {
  const attributes = (body as { data?: { attributes?: object } } | undefined)?.data?.attributes
  return Object.fromEntries(Object.entries(attributes ?? {}).map(([key, value]) => [toCamelCase(key), value]))
}

/** What was typed into a field; empty when it is missing or no text. */
export function textOf(value: unknown): string {
  return typeof value === 'string' ? value.trim() : ''
}
