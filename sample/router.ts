import type { IncomingHttpHeaders } from 'node:http'
import { toCamelCase } from '../src/helpers/stringHelpers'
import type { Documents } from './documents'
import type { Files } from './files'
import type { Media } from './media'
import { Refusal } from './refusal'
import type { Context } from './resource'

export interface Mail {
  to: string
  subject: string
  text?: string
  link: string
}

/** What a running sample offers to the handlers of its requests. */
export interface Services {
  documents: Documents
  files: Files
  media: Media
  sendMail(mail: Mail): void
  /** The address of a page of the app on an institution's own host. */
  pageAddress(alias: string, path: string): string
}

export interface Call extends Context, Services {
  query: URLSearchParams
  headers: IncomingHttpHeaders
  /** The named segments of the path. */
  params: Record<string, string>
  body: unknown
  /** `data.attributes` of the body, under camel-case names. */
  attributes: Record<string, unknown>
}

type Params<Path extends string> = Path extends `${infer Segment}/${infer Rest}`
  ? Params<Segment> & Params<Rest>
  : Path extends `:${infer Name}`
    ? Record<Name, string>
    : unknown

interface RouteOptions {
  /** Callers send records back as they have read them; elsewhere that is a mistake, and refused. */
  takesRecords?: boolean
}

interface Route extends RouteOptions {
  method: string
  segments: string[]
  handle(call: Call): unknown
}

export const routes: Route[] = []

/**
 * A way in for those whom `admit` lets pass; it adds to the call what it learned of them, or throws a `Refusal`.
 * What a handler returns is the answer: a `reply(...)`, plain JSON, or nothing.
 */
export function door<C extends Call>(admit: (call: Call) => C, prefix = '') {
  const on =
    (method: string) =>
    <Path extends string>(
      path: Path,
      handler: (call: C & { params: Params<Path> }) => unknown,
      options: RouteOptions = {},
    ) => {
      routes.push({
        ...options,
        method,
        segments: splitPath(`${prefix}/${path}`),
        handle: (call) => handler(admit(call) as C & { params: Params<Path> }),
      })
      routes.sort((a, b) => rank(a).localeCompare(rank(b)))
    }
  return { get: on('GET'), post: on('POST'), put: on('PUT'), patch: on('PATCH'), delete: on('DELETE') }
}

const splitPath = (path: string) => path.split('/').filter(Boolean)
const isParam = (segment: string) => segment.startsWith(':')

/** `users/destroy` is tried before `users/:id`. */
const rank = ({ segments }: Route) => segments.map((segment) => Number(isParam(segment))).join('')

export function findRoute(method: string, path: string) {
  const parts = splitPath(path)
  const route = routes.find(
    ({ method: verb, segments }) =>
      verb === method &&
      segments.length === parts.length &&
      segments.every((segment, index) => isParam(segment) || segment === parts[index]),
  )
  if (!route) return undefined
  const params = route.segments.flatMap((segment, index) =>
    isParam(segment) ? [[segment.slice(1), decodeURIComponent(parts[index])]] : [],
  )
  return { ...route, params: Object.fromEntries(params) as Record<string, string> }
}

export function readAttributes(body: unknown, { takesRecords }: RouteOptions): Record<string, unknown> {
  const attributes = (body as { data?: { attributes?: object } } | undefined)?.data?.attributes ?? {}
  const foreign = Object.keys(attributes).find((name) => /^(type|meta)$|[A-Z$]/.test(name))
  if (foreign && !takesRecords) throw new Refusal(400, { detail: `"${foreign}" is no attribute.` })
  return Object.fromEntries(Object.entries(attributes).map(([key, value]) => [toCamelCase(key), value]))
}

/** The named ones of the attributes, as far as they were sent; whatever else came along is ignored. */
export function changesOf<R>(
  attributes: Record<string, unknown>,
  ...names: (keyof R & string)[]
): Partial<R> {
  const sent = names.filter((name) => attributes[name] !== undefined)
  return Object.fromEntries(sent.map((name) => [name, attributes[name]])) as Partial<R>
}

/** What was typed into a field; empty when it is missing or no text. */
export function textOf(value: unknown): string {
  return typeof value === 'string' ? value.trim() : ''
}
