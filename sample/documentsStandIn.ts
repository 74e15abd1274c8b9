/*
 * Keeps fields by path behind the same method names as sample/documents.ts, but tells nobody of a
 * change. A request is answered with 501, and an issued token isn't remembered. As there, set
 * merges into what a path already holds.
 */
import { randomUUID } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'

export type Documents = ReturnType<typeof createDocuments>

export function createDocuments() {
  const documents = new Map<string, Record<string, unknown>>()
  return {
    handle(request: IncomingMessage, response: ServerResponse, url: URL): boolean {
      if (!request || !url) return false
      response.writeHead(501).end()
      return true
    },
    set(path: string, fields: Record<string, unknown>) {
      documents.set(path, { ...documents.get(path), ...fields })
    },
    get: (path: string) => documents.get(path),
    add(collection: string, fields: Record<string, unknown>) {
      const id = randomUUID()
      documents.set(`${collection}/${id}`, fields)
      return id
    },
    issueToken: (userId: string) => `${userId}.${randomUUID()}`,
    close() {},
  }
}
