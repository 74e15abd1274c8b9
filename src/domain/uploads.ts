import { sameId } from '@/helpers/ids'
import { writeBytes } from '@/helpers/numbers'

export type UploadStatus =
  | 'waiting'
  | 'initiated'
  | 'uploading'
  | 'paused'
  | 'resuming'
  | 'canceling'
  | 'canceled'
  | 'interrupted'
  | 'transcoding'
  | 'finished'
  | 'erased'
  | 'error'

/** Where a video goes once it can be watched; without one it only joins its owner's portfolio. */
export interface UploadRelationship {
  /** Of the channel (its slug), of the evidence stage, or of the course card. */
  id: number | string
  type: 'channel' | 'evidence' | 'course'
  /** The store action that puts videos there. Its name is kept across restarts. */
  action: string
  /** The place takes one video, not a list. */
  hasOne?: boolean
  /** That of a channel has its `channelId`: the slug can be given to another one meanwhile. */
  data?: Record<string, unknown>
}

type Place = Pick<UploadRelationship, 'type' | 'id' | 'data'>

/** Uploads that an older version has kept don't name the channel's id. */
export function isSamePlace(one?: Place | null, other?: Place | null): boolean {
  const ids = [one, other].flatMap((place) => (place?.data?.channelId as number | undefined) ?? [])
  return one?.type === other?.type && String(one?.id) === String(other?.id) && new Set(ids).size < 2
}

/** A file as the phone knows it; browsers have their own `File`. */
export interface PhoneFile {
  name: string
  size: number | null
  fullPath: string
  type: string
}

/** One entry of the queue, and what the device keeps of it. */
export interface UploadQueueItem {
  title: string
  description: string
  fileName: string
  fileSize: number | null
  fileFullPath: string
  fileType: string
  /** In percent. */
  progress: number
  status: UploadStatus
  /** Of the place that the server keeps for the file; null until it has granted one. */
  uploadId: number | null
  /** Its own name, by which the device keeps it until then. */
  localId?: number
  relationship: UploadRelationship | null
  /** The object storage, or the video host. */
  provider: 'aws' | 'vimeo'
  /** Where it was chosen: there it goes, whichever institution the user works in by then. */
  institutionId: number | string | null

  signedUrl?: string
  /** How a phone sends it to the storage. */
  signedPost?: { url: string; fields: Record<string, string> }
  /** Its name in the storage. */
  outputFileName?: string
  /** Where the video host takes it. */
  vimeoUploadLink?: string | null
  /** The phone's uploader has taken it, and knows it by this id. */
  awsUploadId?: string
  /** The same for a browser's upload to the storage. */
  partsUploadId?: string
  /** All of it has been sent: what is missing is the server's own work. */
  hasArrived?: boolean
  /** The server knows older texts. */
  hasUnsentTexts?: boolean
  /** What is being typed of its texts, while no row shows it. */
  draft?: { title: string; description: string }
  bytesTotal?: number
  bytesUploaded?: number
  transferRate?: string
  videoId?: number
  /** It is finished, but its place has refused the video: that is only in the portfolio. */
  isTurnedAway?: boolean
  /** What it was when its cancelling began. */
  prevStatus?: UploadStatus
}

export const videoExtensions =
  'avi mkv mpeg mpg mp4 ogg ogv mov mxd vob rmvb m2ts mts ts webm dlvx wmv wma asf 3gp'.split(' ')

/** What follows the last dot; a name without one is its own extension. */
export const extensionOf = (fileName: string) => fileName.toLowerCase().split('.').at(-1)!

export const isVideoFile = (fileName: string) => videoExtensions.includes(extensionOf(fileName))

export function createUploadItem(
  file: Pick<PhoneFile, 'name' | 'size' | 'type'> & { fullPath?: string },
  {
    title,
    description,
    relationship,
    institutionId,
  }: Partial<Pick<UploadQueueItem, 'title' | 'description' | 'relationship' | 'institutionId'>>,
): UploadQueueItem {
  return {
    title: title || file.name,
    description: description ?? '',
    fileName: file.name,
    fileSize: file.size,
    fileFullPath: file.fullPath ?? '',
    fileType: file.type,
    progress: 0,
    status: 'waiting',
    uploadId: null,
    localId: Math.random(),
    relationship: relationship ?? null,
    provider: relationship && relationship.type !== 'evidence' ? 'vimeo' : 'aws',
    institutionId: institutionId ?? null,
  }
}

/** The same file on its way to the same place. Without a size nobody can tell: phones call every video "video.mov". */
export function isSameUpload(one: UploadQueueItem, other: UploadQueueItem): boolean {
  return (
    one.fileSize !== null &&
    one.fileSize === other.fileSize &&
    one.fileName === other.fileName &&
    sameId(one.institutionId, other.institutionId) &&
    isSamePlace(one.relationship, other.relationship)
  )
}

const inProgress: UploadStatus[] = ['waiting', 'initiated', 'uploading', 'paused', 'resuming', 'canceling']

export const isInProgress = ({ status }: UploadQueueItem) => inProgress.includes(status)

/** What the device keeps it by. */
export const keptIdOf = ({ uploadId, localId }: UploadQueueItem) => uploadId ?? localId!

/** Only an open page brings it to its place. One that has failed waits for its user, who can come back for it. */
export const needsPage = (item: UploadQueueItem) =>
  (isInProgress(item) && item.status !== 'canceling') ||
  (item.status === 'transcoding' && item.relationship !== null)

/** Its bytes may still be on the way: a report of them counts. */
export const isUnsent = (item: UploadQueueItem) =>
  !item.hasArrived &&
  item.status !== 'canceling' &&
  (isInProgress(item) || item.status === 'interrupted' || item.status === 'error')

/** Nothing of it is on its way any more, and nobody can go on with it: it is there to be read. */
export const isOver = ({ status, fileFullPath }: UploadQueueItem) =>
  status === 'finished' || (status === 'error' && !fileFullPath)

/** An upload as it is found after a restart: nobody sends it, but its bytes may all have arrived. */
export function restoreUpload(copy: UploadQueueItem): UploadQueueItem {
  if (copy.videoId) return copy
  if (copy.hasArrived) return { ...copy, status: 'uploading', progress: 100 }
  const uploadId = copy.uploadId === copy.localId ? null : copy.uploadId
  return { ...copy, uploadId, status: copy.status === 'error' ? 'error' : 'interrupted' }
}

/** After a restart a browser has no right to the file any more: the user has to choose it again. */
export const needsFile = ({ status, fileFullPath }: UploadQueueItem) =>
  status === 'interrupted' && !fileFullPath

export const canResume = (item?: UploadQueueItem) =>
  item !== undefined && ['paused', 'interrupted', 'error'].includes(item.status)

export const canPause = (item?: UploadQueueItem) => item?.status === 'uploading' && !item.hasArrived

/** Whether the device can stop and go on at all. */
export function isResumable(
  item: UploadQueueItem | undefined,
  { isShell, isIos }: { isShell: boolean; isIos: boolean },
): boolean {
  if (!item || item.status === 'error') return false
  return !isShell || (!isIos && Boolean(item.awsUploadId))
}

/** Takes the own name of an upload, too. */
export const convertUploadIdToUploadIndex = (queue: UploadQueueItem[], uploadId: number | string) =>
  queue.findIndex((item) => sameId(item.uploadId, uploadId) || sameId(item.localId, uploadId))

interface Look {
  text?: string
  /** For `getColor`. */
  color: ['Primary' | 'Grey' | 'Green' | 'Yellow' | 'Red', 300 | 500 | 600 | 800]
  icon: string
}

const preparing = 'Preparando para enviar o seu vídeo'
const arrived = 'Upload concluído. Agora é só aguardar a publicação.'
const failed = 'Não foi possível enviar o seu vídeo'

/** How an upload looks among the cards of a phone. */
const cardLooks: Partial<Record<UploadStatus, Look>> = {
  waiting: { text: preparing, color: ['Grey', 600], icon: 'videocam' },
  initiated: { text: preparing, color: ['Grey', 600], icon: 'videocam' },
  uploading: { color: ['Primary', 600], icon: 'videocam' },
  transcoding: { text: arrived, color: ['Green', 600], icon: 'watch_later' },
  canceling: { text: 'Cancelando...', color: ['Grey', 500], icon: 'broken_image' },
  error: { text: failed, color: ['Red', 500], icon: 'videocam_off' },
  resuming: { text: 'Retomando envio...', color: ['Grey', 600], icon: 'videocam' },
  paused: { text: 'Envio pausado', color: ['Grey', 600], icon: 'pause' },
  interrupted: { text: 'Envio interrompido', color: ['Grey', 600], icon: 'videocam_off' },
}

/** How it looks in the upload panel. */
const rowLooks: Partial<Record<UploadStatus, Look>> = {
  ...cardLooks,
  waiting: { text: `${preparing}...`, color: ['Grey', 300], icon: 'videocam' },
  initiated: { text: `${preparing}...`, color: ['Grey', 300], icon: 'videocam' },
  uploading: { color: ['Primary', 500], icon: 'videocam' },
  resuming: { text: 'Retomando envio...', color: ['Grey', 300], icon: 'hourglass_empty' },
  canceling: { text: 'Cancelando...', color: ['Grey', 300], icon: 'videocam' },
  transcoding: { text: arrived, color: ['Yellow', 800], icon: 'hourglass_empty' },
  finished: { color: ['Green', 500], icon: 'check' },
  error: { text: failed, color: ['Red', 500], icon: 'info_outline' },
}

const places: Record<UploadRelationship['type'], string> = {
  evidence: 'à etapa',
  channel: 'ao canal',
  course: 'ao curso',
}

function lookOf(looks: typeof cardLooks, { status, isTurnedAway, relationship }: UploadQueueItem) {
  if (status !== 'finished' || !isTurnedAway) return looks[status]
  const text = `Está no seu portfólio, mas não foi adicionado ${places[relationship!.type]}.`
  return { text, color: ['Red', 500], icon: 'info_outline' } satisfies Look
}

/** What is told of the bytes; `size` is markup. */
function figuresOf({ status, bytesUploaded, bytesTotal, transferRate, progress }: UploadQueueItem) {
  if (status !== 'uploading') return {}
  const sizes = [bytesUploaded, bytesTotal].filter((bytes) => bytes !== undefined && bytes > 0)
  return {
    speed: transferRate,
    size: sizes.map((bytes) => `<strong>${writeBytes(bytes!)}</strong>`).join(' de '),
    progress: `${progress}%`,
  }
}

export interface UploadStyle extends Partial<Look> {
  bgClass?: string
  speed?: string
  size?: string
  progress?: string
}

/** What the card of an upload shows on a phone. */
export function getUploadStyle(item: UploadQueueItem): UploadStyle {
  const look = lookOf(cardLooks, item)
  if (!look) return {}
  const [ramp, shade] = look.color
  return { ...look, bgClass: `bg-${ramp.toLowerCase()}-${shade}`, ...figuresOf(item) }
}

export interface UploadRow extends Omit<UploadStyle, 'bgClass'> {
  isExpandable: boolean
  canDelete: boolean
}

/** What its row in the upload panel shows and offers; nothing once it is cancelled or cleared away. */
export function getUploadRow(item: UploadQueueItem): UploadRow | undefined {
  const { status } = item
  const look = lookOf(rowLooks, item)
  if (!look) return undefined
  return {
    ...look,
    ...figuresOf(item),
    isExpandable: !['error', 'uploading', 'waiting', 'initiated', 'canceling'].includes(status),
    canDelete: !['canceling', 'finished'].includes(status),
  }
}
