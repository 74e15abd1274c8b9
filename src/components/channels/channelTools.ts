import type { ChannelAddress } from '@/domain/channels'
import type { VideoRecord } from '@/domain/videos'

/**
 * What can be done with the videos of channels, on a page that lists them: its dialogs exist once. `ChannelTools` provides
 * itself as `channelTools`: `setup: () => ({ tools: inject('channelTools') as ChannelTools })`.
 */
export interface ChannelTools {
  /** Plays the open video at once, unless it waits for a click. */
  play(how?: { waits: boolean }): void
  /** Adds videos to a channel: new files, or some of the portfolio. */
  upload(channel: ChannelAddress): void
  choose(channel: ChannelAddress): void
  edit(video: VideoRecord): void
  remove(video: VideoRecord, channel: ChannelAddress): void
}
