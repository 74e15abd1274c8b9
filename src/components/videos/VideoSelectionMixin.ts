import { defineComponent } from 'vue'
import { sameId } from '@/helpers/ids'

/** What the card of a video tells when it is chosen, or no longer. */
export interface VideoSelection {
  id: number
  selected: boolean
}

/** The videos that were chosen out of a list, in the order of the choice. */
export default defineComponent({
  data: () => ({ selectedVideos: [] as VideoSelection[] }),
  methods: {
    isSelected(video: { id: number }): boolean {
      return this.selectedVideos.some(({ id }) => sameId(id, video.id))
    },
    /** What is gone, or stands in its place already, holds up the others. */
    selectAmong(videos: readonly { id: number }[]) {
      const isThere = (one: VideoSelection) => videos.some(({ id }) => sameId(id, one.id))
      if (!this.selectedVideos.every(isThere)) this.selectedVideos = this.selectedVideos.filter(isThere)
    },
    select(selection: VideoSelection) {
      const others = this.selectedVideos.filter(({ id }) => !sameId(id, selection.id))
      this.selectedVideos = selection.selected ? [...others, selection] : others
    },
  },
})
