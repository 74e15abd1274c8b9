import { defineComponent } from 'vue'
import type LoadedContent from '@/components/LoadedContent/index.vue'
import { videoIdOf, type VideoRecord } from '@/domain/videos'
import { shell } from '@/platform/shell'
import { mapActions, mapGetters } from '@/store/map'

/**
 * For what shows the user's own videos, `getVideos`, in a `LoadedContent` with the ref `content` that loads them by
 * `fetchVideos`. What was sent meanwhile joins them quietly.
 */
export default defineComponent({
  data: () => ({ stopHearing: undefined as (() => void) | undefined }),
  computed: {
    ...mapGetters({
      portfolio: 'getVideos',
      observed: 'evidence/getVideos',
      timelineOf: 'getChannelTimelineBySlug',
      howManyUploadsFinished: 'howManyUploadsFinished',
    }),
    /** The channel that they are chosen for. */
    channelSlug: (): string | undefined => undefined,
    /** What the open classroom observation holds isn't offered again, nor what is in the channel. */
    getVideos(): VideoRecord[] {
      const published = this.channelSlug ? this.timelineOf(this.channelSlug).map(videoIdOf) : []
      const held = new Set([...this.observed.map(({ id }) => Number(id)), ...published])
      return this.portfolio.filter(({ id }) => !held.has(Number(id)))
    },
    /** Why there are none. */
    emptyText(): string {
      return this.portfolio.length
        ? 'Não há novos vídeos no seu portfólio'
        : 'Você ainda não possui vídeos no portfólio'
    },
  },
  watch: {
    /** They grow fewer when the user clears them away. */
    howManyUploadsFinished(count: number, before: number) {
      if (count > before) this.refreshVideos()
    },
  },
  mounted() {
    // The phone's uploader goes on while the app sleeps.
    this.stopHearing = shell?.onResume(this.refreshVideos)
  },
  beforeUnmount() {
    this.stopHearing?.()
  },
  methods: {
    ...mapActions(['fetchChannelTimeline', 'fetchVideos']),
    /** With what the channel has already. */
    async loadPortfolio() {
      const { channelSlug } = this
      await Promise.all([this.fetchVideos(), channelSlug && this.fetchChannelTimeline(channelSlug)])
    },
    refreshVideos() {
      void (this.$refs.content as InstanceType<typeof LoadedContent> | undefined)?.refresh()
    },
  },
})
