import { defineComponent } from 'vue'
import type { Channel } from '@/domain/channels'
import { html } from '@/helpers/html'
import { mapActions } from '@/store/map'

/** Follows a channel, and leaves it again. */
export default defineComponent({
  emits: { followed: () => true, unfollowed: () => true },
  data: () => ({ isFollowBusy: false }),
  computed: {
    /** Which of the two is told of. What shows the followers needs no word. */
    toldFollowing: (): ('begin' | 'end')[] => ['begin', 'end'],
  },
  methods: {
    ...mapActions(['followChannel', 'newAlert', 'tellFailure', 'unfollowChannel']),
    /** Resolves with whether that worked. */
    async toggleFollowing(channel: Channel): Promise<boolean> {
      const isLeaving = Boolean(channel.following)
      const { name } = channel
      this.isFollowBusy = true
      try {
        await (isLeaving ? this.unfollowChannel(channel) : this.followChannel(channel))
        const text = isLeaving
          ? html`Você parou de seguir o canal ${name}`
          : html`Você começou a seguir o canal ${name}`
        if (this.toldFollowing.includes(isLeaving ? 'end' : 'begin'))
          void this.newAlert({ context: 'success', html: text })
        if (isLeaving) this.$emit('unfollowed')
        else this.$emit('followed')
        return true
      } catch (failure) {
        const message = 'Alguma coisa não deu certo neste momento, tente novamente ou mais tarde.'
        void this.tellFailure({ message, failure })
        return false
      } finally {
        this.isFollowBusy = false
      }
    },
  },
})
