import { html } from '@/helpers/html'
import type { HttpResult } from '@/services/http'

/** Somebody else has deleted what is still shown here. */
export const isDeleted = (failure: unknown) => (Object(failure) as HttpResult).status === 404

/** What the user reads then. */
export const deletionAlert = (name: string) => ({
  context: 'warning' as const,
  html: html`${name} foi excluído por outra pessoa.`,
})

/** A removal: whoever comes second finds it done. */
export async function sendRemoval(request: Promise<HttpResult>): Promise<HttpResult> {
  const result = await request
  if (!result.ok && !isDeleted(result)) throw result
  return result
}
