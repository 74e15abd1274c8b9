import { keptIdOf, type UploadQueueItem } from '@/domain/uploads'
import { sameId } from '@/helpers/ids'
import { storage } from './storage'

/** Those whose file is on its way, and those whose video the server is working on. */
type Stage = 'new' | 'transcoding'
type UploadId = number | string | null

const keyOf = (stage: Stage, userId: number | string | null) => `morvish_${stage}_uploads/${userId}`

function change(key: string, edit: (copies: UploadQueueItem[]) => UploadQueueItem[]) {
  // Read anew each time: other tabs write there, too.
  storage.set(key, edit(read(key)))
}

function read(key: string): UploadQueueItem[] {
  const copies = storage.get<UploadQueueItem[]>(key)
  return Array.isArray(copies) ? copies : []
}

const lay = (uploadId: UploadId, fields: Partial<UploadQueueItem>) => (copies: UploadQueueItem[]) =>
  copies.map((copy) => (sameId(copy.uploadId, uploadId) ? { ...copy, ...fields } : copy))

const without = (uploadId: UploadId) => (copies: UploadQueueItem[]) =>
  copies.filter((copy) => !sameId(copy.uploadId, uploadId))

/** What the device keeps of a user's uploads, so that they outlive the page and the session. */
export const keptUploads = (userId: number | null) => ({
  get: (stage: Stage) => read(keyOf(stage, userId)),
  add(stage: Stage, item: UploadQueueItem) {
    const copy = { ...item, uploadId: keptIdOf(item), draft: undefined }
    change(keyOf(stage, userId), (copies) => [...without(copy.uploadId)(copies), copy])
  },
  update: (stage: Stage, uploadId: UploadId, fields: Partial<UploadQueueItem>) =>
    change(keyOf(stage, userId), lay(uploadId, fields)),
  remove: (stage: Stage, uploadId: UploadId) => change(keyOf(stage, userId), without(uploadId)),
})

/** The phone goes on sending, whoever is signed in by then: how it ended is there for the upload's owner. */
export function noteOutcome(
  uploadId: string,
  fields: Pick<Partial<UploadQueueItem>, 'hasArrived' | 'status'>,
) {
  for (const key of storage.keys('morvish_new_uploads/')) change(key, lay(uploadId, fields))
}
