interface Person {
  id: number
  name: string
  thumbUrl: string | null
}

/** One video, of a portfolio or of a channel. */
export interface VideoRecord {
  id: number
  /** Of the video itself, where the record is its place in a channel. */
  mediumId?: number
  /** Of that place, for the statistics. */
  mediumMediumableId?: number
  title: string
  description: string
  url: string
  thumbUrl: string | null
  /** The same in other resolutions. */
  multiRez?: { url: string; label: string }[]
  createdAt: string
  /** The start of a live transmission. */
  scheduledAt?: string | null
  /** In seconds. */
  duration?: number | null
  /** Where a player begins, in milliseconds. */
  startAt?: number
  /** The server has made a video of what was sent. */
  available?: boolean
  meta?: { mediumType?: string }
  $publisher?: Person
}

/** Where a video was opened. */
export type VideoSource = 'channel' | 'evidence' | 'gallery'

/** What the player shows; without a video it is empty but for `from`. */
export type OpenVideo = Partial<VideoRecord> & { from: VideoSource | '' }

/** Of the video itself, whatever holds it. */
export const videoIdOf = ({ mediumId, id }: Pick<VideoRecord, 'id' | 'mediumId'>) => mediumId ?? id

export const isLive = ({ meta }: Pick<Partial<VideoRecord>, 'meta'>) => meta?.mediumType === 'Live'

/** Those whose title or description holds the text. */
export function searchVideos(videos: readonly VideoRecord[], text: string): VideoRecord[] {
  const wanted = text.toLowerCase()
  return videos.filter(({ title, description }) =>
    [title, description].some((own) => own?.toLowerCase().includes(wanted)),
  )
}
