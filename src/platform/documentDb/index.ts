import { settings } from '../settings'

/** The fields of a document with its id. Times are dates. */
export type DocumentRecord = { id: string } & Record<string, unknown>

export interface DocumentQuery {
  collection: string
  /** Values that fields must have. */
  where?: Record<string, unknown>
  /** The field to sort by, the highest value first. */
  newestBy?: string
  limit?: number
  /** The id of a document that was delivered before: begins behind it. */
  after?: string
}

/** Hears the current value, then each new one until it is stopped. After a failure nothing more comes. */
export type Watch<Subject, Value> = (
  subject: Subject,
  deliver: (value: Value) => void,
  fail: (error: unknown) => void,
) => () => void

/** What a service behind the database offers. It delivers nothing before its `watch` has returned. */
export interface DocumentService {
  signIn(token: string): Promise<void>
  signOut(): Promise<void>
  /** Delivers nothing for a document that doesn't exist. */
  watchDocument: Watch<string, DocumentRecord | undefined>
  watchQuery: Watch<DocumentQuery, DocumentRecord[]>
  /** Changes fields of existing documents, by their paths: all of them or none. */
  update(changes: Record<string, Record<string, unknown>>): Promise<void>
}

export interface DocumentDb extends DocumentService {
  getQuery(query: DocumentQuery): Promise<DocumentRecord[]>
}

const isHosted = Boolean(settings.FIREBASE_API_TOKEN && settings.FIREBASE_PROJECT_ID)

let loaded: Promise<DocumentService> | undefined
let session = awaitSignIn()
let lastStep: Promise<unknown> = Promise.resolve()

function load(): Promise<DocumentService> {
  loaded ??= (isHosted ? import('./hosted') : import('./sampleFeed')).then(({ connect }) => connect())
  loaded.catch(() => (loaded = undefined))
  return loaded
}

function awaitSignIn() {
  let open!: (db: DocumentService) => void
  const db = new Promise<DocumentService>((resolve) => (open = resolve))
  return { db, open }
}

/** Signing in and out take their time: one ends before the next begins. */
function inOrder(step: () => Promise<void>): Promise<void> {
  const done = lastStep.then(step)
  lastStep = done.catch(() => {})
  return done
}

function watch(start: (db: DocumentService) => () => void): () => void {
  let isStopped = false
  let stop = () => {}
  void session.db.then((db) => {
    if (!isStopped) stop = start(db)
  })
  return () => {
    isStopped = true
    stop()
  }
}

/** The live document database. What is asked of it before somebody has signed in waits. */
export const cloudDocumentDb: DocumentDb = {
  signIn(token) {
    const { open } = session
    return inOrder(async () => {
      const db = await load()
      await db.signIn(token)
      open(db)
    })
  },
  signOut() {
    session = awaitSignIn()
    return inOrder(async () => (await loaded)?.signOut())
  },
  watchDocument: (...watched) => watch((db) => db.watchDocument(...watched)),
  watchQuery: (...watched) => watch((db) => db.watchQuery(...watched)),
  getQuery: (query) =>
    new Promise((resolve, reject) => {
      const deliver = (records: DocumentRecord[]) => {
        stop()
        resolve(records)
      }
      const stop = cloudDocumentDb.watchQuery(query, deliver, reject)
    }),
  update: async (changes) => (await session.db).update(changes),
}
