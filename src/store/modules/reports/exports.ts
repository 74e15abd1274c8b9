import type { HttpResult } from '@/services/http'

/** Only one answer says that the server has taken it on. */
export async function sendExport(request: Promise<HttpResult>): Promise<HttpResult> {
  const result = await request
  if (result.status !== 201) throw { ...result, ok: false }
  return result
}
