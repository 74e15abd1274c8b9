import { keptIdOf, type UploadQueueItem } from '@/domain/uploads'
import { sameId } from '@/helpers/ids'
import { storage } from './storage'

/** Those whose file is on its way, and those whose video the server is working on. */
type Stage = 'new' | 'transcoding'
type UploadId = number | string | null

const keyOf = (stage: Stage, userId: number | string | null) => `morvish_${stage}_uploads/${userId}`

type Edit = (copies: UploadQueueItem[]) => UploadQueueItem[]

/** How long two tabs can take each other's list for an older one. */
const CLASH_TIME = 1000
const newest: { key: string; edit: Edit }[] = []

/** Of two lists that are written at the same instant, the later one lacks what is in the other: it is written once more. */
window.addEventListener('storage', ({ key }) => {
  const edits = newest.filter((change) => change.key === key)
  if (edits.length) write(key!, (copies) => edits.reduce((list, { edit }) => edit(list), copies))
})

function change(key: string, edit: Edit) {
  newest.push({ key, edit })
  setTimeout(() => newest.shift(), CLASH_TIME)
  write(key, edit)
}

/** The list is read anew each time. An edit that is in there changes nothing, and the tabs leave each other in peace. */
function write(key: string, edit: Edit) {
  const copies = read(key)
  const edited = edit(copies)
  if (JSON.stringify(edited) !== JSON.stringify(copies)) storage.set(key, edited)
}

function read(key: string): UploadQueueItem[] {
  const copies = storage.get<UploadQueueItem[]>(key)
  return Array.isArray(copies) ? copies : []
}

const lay = (uploadId: UploadId, fields: Partial<UploadQueueItem>) => (copies: UploadQueueItem[]) =>
  copies.map((copy) => (sameId(copy.uploadId, uploadId) ? { ...copy, ...fields } : copy))

const put = (copy: UploadQueueItem) => (copies: UploadQueueItem[]) =>
  copies.some(({ uploadId }) => sameId(uploadId, copy.uploadId))
    ? copies.map((one) => (sameId(one.uploadId, copy.uploadId) ? copy : one))
    : [...copies, copy]

const without = (uploadId: UploadId) => (copies: UploadQueueItem[]) =>
  copies.filter((copy) => !sameId(copy.uploadId, uploadId))

/** What the device keeps of a user's uploads, so that they outlive the page and the session. */
export const keptUploads = (userId: number | null) => ({
  get: (stage: Stage) => read(keyOf(stage, userId)),
  add(stage: Stage, item: UploadQueueItem) {
    change(keyOf(stage, userId), put({ ...item, uploadId: keptIdOf(item), draft: undefined }))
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
