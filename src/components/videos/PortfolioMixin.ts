import { defineComponent } from 'vue'
import type LoadedContent from '@/components/LoadedContent/index.vue'
import type { VideoRecord } from '@/domain/videos'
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
      howManyUploadsFinished: 'howManyUploadsFinished',
    }),
    /** What the open classroom observation holds isn't offered again. */
    getVideos(): VideoRecord[] {
      const held = new Set(this.observed.map(({ id }) => Number(id)))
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
    ...mapActions(['fetchVideos']),
    refreshVideos() {
      void (this.$refs.content as InstanceType<typeof LoadedContent> | undefined)?.refresh()
    },
  },
})
