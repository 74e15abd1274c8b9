import { defineComponent } from 'vue'
import { isOutage, type HttpResult } from '@/services/http'
import { mapActions, mapGetters, mapMutations } from '@/store/map'

/** The pages that show it, or something in it. */
const pages = new Set<number>()

/** For every page that shows a process, or something in it: there is one open process, and it goes with its last page. */
export default defineComponent({
  computed: mapGetters({ getGrowthProcess: 'getGrowthProcess' }),
  created() {
    pages.add(this.$.uid)
    document.addEventListener('visibilitychange', this.followOthers)
  },
  /** Only now have the stages sent what they held. The next page can have opened a process of its own. */
  unmounted() {
    document.removeEventListener('visibilitychange', this.followOthers)
    pages.delete(this.$.uid)
    if (!pages.size) this.resetGrowthProcess()
  },
  methods: {
    ...mapActions({
      refreshGrowthProcess: 'refreshGrowthProcess',
      requestStartGrowthProcess: 'requestStartGrowthProcess',
    }),
    ...mapMutations(['resetGrowthProcess']),
    /** Whoever comes back, told that it is their turn, finds the process as the others have left it. */
    followOthers() {
      if (!document.hidden && this.getGrowthProcess.id) this.refreshGrowthProcess().catch(() => {})
    },
    /** Resolves with whether it began now: another device can have begun it before, and not everybody may. */
    async beginProcess(id: string): Promise<boolean> {
      try {
        await this.requestStartGrowthProcess(id)
        return true
      } catch (failure) {
        if (isOutage(failure as HttpResult)) throw failure
        return false
      }
    },
  },
})
