import { settings } from '../settings'
import type { DocumentService, DocumentQuery, DocumentRecord } from '.'

type Documents = Record<string, Record<string, unknown>>

interface Watcher {
  /** Of the document or the collection. */
  path: string
  deliver(): void
  fail(error: unknown): void
}

const collectionOf = (path: string) => path.slice(0, path.lastIndexOf('/'))
const isTime = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/
const readTimes = (_: string, value: unknown) =>
  typeof value === 'string' && isTime.test(value) ? new Date(value) : value

/** The documents of the sample institution: one stream brings the user's own, and queries are answered from them. */
export function connect(): DocumentService {
  const address = `${settings.API_URL.replace(/\/api$/, '')}/documents?token=`
  const documents = new Map<string, DocumentRecord>()
  const watchers = new Set<Watcher>()
  let token = ''
  let stream: EventSource | undefined
  let isComplete = false

  function close() {
    stream?.close()
    documents.clear()
    isComplete = false
  }

  function receive({ data }: MessageEvent<string>) {
    const changes: Documents = JSON.parse(data, readTimes)
    for (const [path, fields] of Object.entries(changes))
      documents.set(path, { ...fields, id: path.slice(collectionOf(path).length + 1) })
    const changed = new Set(Object.keys(changes).flatMap((path) => [path, collectionOf(path)]))
    const isFirst = !isComplete
    isComplete = true
    for (const watcher of [...watchers]) if (isFirst || changed.has(watcher.path)) tell(watcher)
  }

  function tell(watcher: Watcher) {
    if (isComplete && watchers.has(watcher)) watcher.deliver()
  }

  function watch(watcher: Watcher) {
    watchers.add(watcher)
    queueMicrotask(() => tell(watcher))
    return () => void watchers.delete(watcher)
  }

  function select({ collection, where = {}, newestBy, limit, after }: DocumentQuery): DocumentRecord[] {
    const rank = (document: DocumentRecord) => (newestBy ? Number(document[newestBy]) : 0)
    const sorted = [...documents]
      .filter(([path]) => collectionOf(path) === collection)
      .map(([, document]) => document)
      .sort((one, other) => rank(other) - rank(one) || (one.id < other.id ? 1 : -1))
    return sorted
      .slice(sorted.findIndex(({ id }) => id === after) + 1)
      .filter((document) => Object.entries(where).every(([name, value]) => document[name] === value))
      .slice(0, limit)
  }

  return {
    async signIn(newToken) {
      close()
      token = newToken
      stream = new EventSource(address + token)
      stream.onmessage = receive
      // It connects again by itself, unless the server has refused it.
      stream.onerror = () => {
        if (stream?.readyState !== EventSource.CLOSED) return
        watchers.forEach(({ fail }) => fail(new Error('The documents are closed to this user.')))
        watchers.clear()
      }
    },
    async signOut() {
      close()
      watchers.clear()
    },
    watchDocument: (path, deliver, fail) =>
      watch({ path, deliver: () => deliver(documents.get(path)), fail }),
    watchQuery: (query, deliver, fail) =>
      watch({ path: query.collection, deliver: () => deliver(select(query)), fail }),
    async update(changes) {
      const response = await fetch(address + token, { method: 'PATCH', body: JSON.stringify(changes) })
      if (!response.ok) throw new Error(`The documents weren't changed: ${response.status}`)
    },
  }
}
