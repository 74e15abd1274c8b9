import { initializeApp } from 'firebase/app'
import { initializeAuth, inMemoryPersistence, signInWithCustomToken, signOut } from 'firebase/auth'
import {
  collection,
  doc,
  getFirestore,
  limit,
  onSnapshot,
  orderBy,
  query,
  startAfter,
  Timestamp,
  where,
  writeBatch,
  type DocumentSnapshot,
  type QueryDocumentSnapshot,
} from 'firebase/firestore'
import { settings } from '../settings'
import type { DocumentService, DocumentQuery, DocumentRecord } from '.'

function plain(value: unknown): unknown {
  if (value instanceof Timestamp) return value.toDate()
  if (Array.isArray(value)) return value.map(plain)
  if (value === null || typeof value !== 'object') return value
  return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, plain(field)]))
}

const toRecord = (document: DocumentSnapshot) =>
  ({ ...(plain(document.data()) as object), id: document.id }) as DocumentRecord

/** Lets the first value pass once the server has confirmed it: the device may hold a part of it only. */
function whenComplete<S extends { metadata: { fromCache: boolean } }>(deliver: (snapshot: S) => void) {
  let isComplete = false
  return (snapshot: S) => {
    isComplete ||= !snapshot.metadata.fromCache
    if (isComplete) deliver(snapshot)
  }
}

const everyChange = { includeMetadataChanges: true }

export function connect(): DocumentService {
  const app = initializeApp({
    apiKey: settings.FIREBASE_API_TOKEN,
    projectId: settings.FIREBASE_PROJECT_ID,
  })
  const auth = initializeAuth(app, { persistence: inMemoryPersistence })
  const db = getFirestore(app)
  // A cursor is the document itself: its time as a date is too coarse, and several can share one.
  const cursors = new Map<string, QueryDocumentSnapshot>()

  function prepare({ collection: path, where: values = {}, newestBy, limit: count, after }: DocumentQuery) {
    const cursor = cursors.get(`${path}/${after}`)
    return query(
      collection(db, path),
      ...Object.entries(values).map(([field, value]) => where(field, '==', value)),
      ...(newestBy ? [orderBy(newestBy, 'desc')] : []),
      ...(cursor ? [startAfter(cursor)] : []),
      ...(count ? [limit(count)] : []),
    )
  }

  function read({ docs }: { docs: QueryDocumentSnapshot[] }): DocumentRecord[] {
    docs.forEach((document) => cursors.set(document.ref.path, document))
    return docs.map(toRecord)
  }

  return {
    async signIn(token) {
      await signInWithCustomToken(auth, token)
    },
    async signOut() {
      cursors.clear()
      await signOut(auth)
    },
    watchDocument: (path, deliver, fail) =>
      onSnapshot(
        doc(db, path),
        everyChange,
        whenComplete((document) => deliver(document.exists() ? toRecord(document) : undefined)),
        fail,
      ),
    watchQuery: (wanted, deliver, fail) =>
      onSnapshot(
        prepare(wanted),
        everyChange,
        whenComplete((found) => deliver(read(found))),
        fail,
      ),
    async update(changes) {
      const batch = writeBatch(db)
      for (const [path, fields] of Object.entries(changes)) batch.update(doc(db, path), fields)
      await batch.commit()
    },
  }
}
