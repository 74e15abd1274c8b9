/*
 * Holds documents in memory as fields by path and pushes their changes to browsers as server-sent
 * events. PATCH, set and add all end in change, which merges the fields first and then sends each
 * open stream the whole documents under its owner's path. A request gets 401 unless issueToken
 * made its token and the session still lasts.
 */
import { randomUUID } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { json } from 'node:stream/consumers'

type Fields = Record<string, unknown>
/** By their paths. */
type Changes = Record<string, Fields>

interface Owner {
  /** What the paths of the owner's documents begin with. */
  path: string
  /**
   * Asked on each request and again on each change, so the stream of an ended session closes at
   * the next change, whoever's document that is.
   */
  isSignedIn(): boolean
}

export type Documents = ReturnType<typeof createDocuments>

/**
 * The live documents of the sample institution. A token opens those of its own user, as long as the session lasts:
 * GET streams them all at once and then each change; PATCH updates some of them, all or none.
 */
export function createDocuments() {
  const documents = new Map<string, Fields>()
  const owners = new Map<string, Owner>()
  const streams = new Map<ServerResponse, Owner>()

  function write(stream: ServerResponse, changes: Changes) {
    // The blank line ends the event. JSON.stringify escapes line breaks inside values, so the data
    // stays on one line.
    stream.write(`data: ${JSON.stringify(changes)}\n\n`)
  }

  function change(changes: Changes) {
    for (const [path, fields] of Object.entries(changes))
      documents.set(path, { ...documents.get(path), ...fields })
    for (const [stream, owner] of streams) {
      const own = Object.keys(changes).filter((path) => path.startsWith(owner.path))
      if (!owner.isSignedIn()) stream.end()
      else if (own.length) write(stream, Object.fromEntries(own.map((path) => [path, documents.get(path)!])))
    }
  }

  function follow(response: ServerResponse, owner: Owner) {
    response.writeHead(200, { 'Content-Type': 'text/event-stream', 'Cache-Control': 'no-cache' })
    response.write('retry: 500\n')
    // Nothing is awaited between this snapshot and the registration below, so no change can slip
    // in between and be missed.
    write(response, Object.fromEntries([...documents].filter(([path]) => path.startsWith(owner.path))))
    streams.set(response, owner)
    response.on('close', () => streams.delete(response))
  }

  async function update(request: IncomingMessage, owner: Owner): Promise<number> {
    const changes = (await json(request)) as Changes
    const paths = Object.keys(changes)
    // Both checks come before the first write, which makes an update all or none. Ownership goes
    // first, so a foreign path gets 403 whether or not it exists.
    if (!paths.every((path) => path.startsWith(owner.path))) return 403
    if (!paths.every((path) => documents.has(path))) return 404
    change(changes)
    return 204
  }

  return {
    handle(request: IncomingMessage, response: ServerResponse, url: URL): boolean {
      const owner = owners.get(url.searchParams.get('token') ?? '')
      const answer = (status: number) => void response.writeHead(status).end()
      if (!owner?.isSignedIn()) answer(401)
      else if (request.method === 'GET') follow(response, owner)
      else if (request.method === 'PATCH') update(request, owner).then(answer, () => answer(400))
      else answer(405)
      return true
    },
    /** Fields that aren't given keep their values. */
    set: (path: string, fields: Fields) => change({ [path]: fields }),
    get: (path: string): Readonly<Fields> | undefined => documents.get(path),
    add(collection: string, fields: Fields): string {
      const id = randomUUID()
      change({ [`${collection}/${id}`]: fields })
      return id
    },
    issueToken(userId: string, isSignedIn = () => true): string {
      const token = randomUUID()
      // The closing underscore keeps user 1 from matching the paths of user 12.
      owners.set(token, { path: `notification_center/user_${userId}_`, isSignedIn })
      return token
    },
    close: () => streams.forEach((_, stream) => stream.end()),
  }
}
