import { defineComponent } from 'vue'
import { lostChannelText, type Channel } from '@/domain/channels'
import type { VideoRecord } from '@/domain/videos'
import { onReturn } from '@/helpers/returns'
import { persist } from '@/platform/connection'
import { isCancelled, reportFault } from '@/services/failures'
import { isOutage } from '@/services/http'
import { mapActions, mapGetters, mapMutations } from '@/store/map'

/** For the pages of a channel, at the desk and on phones: it is the one of the address. */
export default defineComponent({
  data: () => ({
    slug: '',
    /** Whoever types in its editor isn't led away. */
    isEditing: false,
    following: new AbortController(),
    stopFollowing: () => {},
  }),
  computed: {
    ...mapGetters({ openChannel: 'getChannelDetail', timelineOf: 'getChannelTimelineBySlug' }),
    channel(): Channel | undefined {
      return this.openChannel?.slug === this.slug ? this.openChannel : undefined
    },
    videos(): VideoRecord[] {
      return this.timelineOf(this.slug)
    },
    listPath: () => '/channels',
    mustLeave(): boolean {
      return Boolean(this.channel?.isLost) && !this.isEditing
    },
  },
  watch: {
    /** While the page closes, the address is another one already. */
    '$route.params.channelSlug': {
      immediate: true,
      handler(slug?: string) {
        this.slug = slug ?? this.slug
      },
    },
    mustLeave(mustLeave: boolean) {
      if (mustLeave) void this.leave()
    },
  },
  created() {
    this.stopFollowing = onReturn(() => void this.followOthers())
  },
  unmounted() {
    this.stopFollowing()
    this.following.abort()
    // The next page can be that of another channel.
    if (!this.openChannel || this.openChannel.slug === this.slug) this.resetChannelStore()
    // What is refused from here on leads nobody anywhere.
    this.slug = ''
  },
  methods: {
    ...mapActions({
      fetchChannel: 'fetchChannelDetail',
      newAlert: 'newAlert',
      readChannel: 'readChannel',
    }),
    ...mapMutations(['resetChannelStore']),
    /** One that is gone, or closed to the user, leads to the list. `others` are what the page reads with it. */
    async loadChannel(...others: Promise<unknown>[]) {
      const { slug } = this
      try {
        await Promise.all([this.fetchChannel(slug), ...others])
      } catch (failure) {
        const isRefused = !isOutage(Object(failure)) && !isCancelled(failure)
        // Until it is there, nobody reads that something has failed.
        if (isRefused && slug === this.slug) await this.leave()
        throw failure
      }
    },
    async leave() {
      void this.newAlert({ context: 'warning', html: lostChannelText })
      await this.$router.replace(this.listPath)
    },
    /** Resolves with whether it is still there. Otherwise the page leads away. On a bad line that takes its time. */
    async readAnew(): Promise<boolean> {
      const { channel } = this
      if (!channel) return false
      this.following.abort()
      this.following = new AbortController()
      return Boolean(await this.persist(() => this.readChannel(channel)))
    },
    /** Until the next reading begins, or the page closes. */
    async persist<T>(read: () => Promise<T>): Promise<T | undefined> {
      const { signal } = this.following
      try {
        return await persist(signal, read)
      } catch (failure) {
        if (!signal.aborted) reportFault(failure)
      }
    },
    async followOthers() {
      if (await this.readAnew()) this.refresh()
    },
    /** What the page shows of it. */
    refresh() {},
  },
})
