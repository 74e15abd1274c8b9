import type { HttpResult } from '@/services/http'

/** How every action answers its caller: with the result when it is `ok`, by rejecting with it otherwise. */
export async function send<T>(request: Promise<HttpResult<T>>): Promise<HttpResult<T> & { data: T }> {
  const result = await request
  if (!result.ok) throw result
  return result as HttpResult<T> & { data: T }
}

/** The same for requests whose answer is read: a page of something between us and the server is none. */
export async function ask<T>(request: Promise<HttpResult<T>>) {
  const result = await send(request)
  if (typeof result.data !== 'object') throw { ok: false, problem: 'SERVER_ERROR' } satisfies HttpResult
  return result
}
