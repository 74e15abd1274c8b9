import { defineComponent } from 'vue'
import type { Channel } from '@/domain/channels'
import type { VideoRecord } from '@/domain/videos'
import { isCancelled } from '@/services/failures'
import { isOutage } from '@/services/http'
import { mapActions, mapGetters, mapMutations } from '@/store/map'

/** For the pages of a channel, at the desk and on phones: it is the one of the address. */
export default defineComponent({
  data: () => ({ slug: '' }),
  computed: {
    ...mapGetters({ openChannel: 'getChannelDetail', timelineOf: 'getChannelTimelineBySlug' }),
    channel(): Channel | undefined {
      return this.openChannel?.slug === this.slug ? this.openChannel : undefined
    },
    videos(): VideoRecord[] {
      return this.timelineOf(this.slug)
    },
    listPath: () => '/channels',
  },
  watch: {
    /** While the page closes, the address is another one already. */
    '$route.params.channelSlug': {
      immediate: true,
      handler(slug?: string) {
        this.slug = slug ?? this.slug
      },
    },
  },
  unmounted() {
    // The next page can be that of another channel.
    if (!this.openChannel || this.openChannel.slug === this.slug) this.resetChannelStore()
    // What is refused from here on leads nobody anywhere.
    this.slug = ''
  },
  methods: {
    ...mapActions({ fetchChannel: 'fetchChannelDetail' }),
    ...mapMutations(['resetChannelStore']),
    /** One that is gone, or closed to the user, leads to the list. `others` are what the page reads with it. */
    async loadChannel(...others: Promise<unknown>[]) {
      const { slug } = this
      try {
        await Promise.all([this.fetchChannel(slug), ...others])
      } catch (failure) {
        const isRefused = !isOutage(Object(failure)) && !isCancelled(failure)
        // Until it is there, nobody reads that something has failed.
        if (isRefused && slug === this.slug) await this.$router.replace(this.listPath)
        throw failure
      }
    },
  },
})
