import type { HttpResult } from '@/services/http'

/** How every action answers its caller: with the result when it is `ok`, by rejecting with it otherwise. */
export async function send<T>(request: Promise<HttpResult<T>>): Promise<HttpResult<T> & { data: T }> {
  const result = await request
  if (!result.ok) throw result
  return result as HttpResult<T> & { data: T }
}
