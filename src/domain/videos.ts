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
  /** The viewer's mark. Not every video can have one. */
  favorite?: boolean
  $publisher?: Person
  /** Where it was published. */
  $channel?: { id: number; slug?: string; name?: string }
  /** That it is there says that people can talk about it. */
  $comments?: unknown[]
}

/** Where a video was opened. */
export type VideoSource = 'channel' | 'evidence' | 'gallery'

/** What the player shows; without a video it is empty but for `from`. */
export type OpenVideo = Partial<VideoRecord> & {
  from: VideoSource | ''
  /** Beside it in the list of its channel. */
  previousVideo?: VideoRecord
  nextVideo?: VideoRecord
}

/** Of the video itself, whatever holds it. */
export const videoIdOf = ({ mediumId, id }: Pick<VideoRecord, 'id' | 'mediumId'>) => mediumId ?? id

export const isLive = ({ meta }: Pick<Partial<VideoRecord>, 'meta'>) => meta?.mediumType === 'Live'

/** Those whose title or description holds the text. */
export function searchVideos(videos: readonly VideoRecord[], text: string): VideoRecord[] {
  const wanted = text.trim().toLowerCase()
  return videos.filter(({ title, description }) =>
    [title, description].some((own) => own?.toLowerCase().includes(wanted)),
  )
}
