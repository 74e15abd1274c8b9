import type { SocketClient } from '@/platform/socketClient'

/** How long the first page of comments waits for the line: what comes between the two would be missed. */
const PATIENCE = 1000

interface Listener {
  received(message: unknown): void
  /** Something may have been said while nobody was listening. */
  missed(): void
}

export type VideoTalk = ReturnType<typeof joinTalk>

/** Those who watch a video of a channel tell each other what they have written. */
export function joinTalk(
  line: SocketClient,
  { slug, mediumId }: { slug: string; mediumId: number },
  { received, missed }: Listener,
) {
  const place = { channel_slug: slug, video_id: mediumId }
  /** What hasn't come back from there yet. */
  const untold = new Set<number>()
  let isReady = false
  let begin = () => {}
  const ready = new Promise<void>((resolve) => {
    begin = () => {
      isReady = true
      resolve()
    }
  })
  setTimeout(begin, PATIENCE)

  const tell = (id: number) =>
    void subscription.perform('broadcast_created_comment', { comment_id: id, ...place })
  const subscription = line.subscribe('Channel::Videos::CommentsChannel', place, {
    connected() {
      untold.forEach(tell)
      if (isReady) missed()
      else begin()
    },
    received,
  })
  return {
    /** From now on whoever reads the comments misses none. */
    ready,
    /** After each break anew, until it was heard. */
    announce(id: number) {
      untold.add(id)
      tell(id)
    },
    heard: (id: number) => void untold.delete(id),
    end: () => subscription.unsubscribe(),
  }
}
