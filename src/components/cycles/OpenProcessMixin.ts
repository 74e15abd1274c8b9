import { defineComponent } from 'vue'
import { mayBegin } from '@/domain/processes'
import { onReturn } from '@/helpers/returns'
import { persist } from '@/platform/connection'
import { isOutage, type HttpResult } from '@/services/http'
import { mapActions, mapGetters, mapMutations } from '@/store/map'

/** The pages that show it, or something in it. */
const pages = new Set<number>()

/** For every page that shows a process, or something in it: there is one open process, and it goes with its last page. */
export default defineComponent({
  data: () => ({
    following: new AbortController(),
    stopFollowing: () => {},
    /** Of two such requests one is refused. */
    beginning: undefined as Promise<boolean> | undefined,
  }),
  computed: mapGetters({
    getDialogInfo: 'getDialogInfo',
    getGrowthProcess: 'getGrowthProcess',
    isOnline: 'isOnline',
    isOnPhone: 'offlineCycles/holds',
    refusals: 'getProcessRefusals',
  }),
  watch: {
    refusals: 'followOthers',
  },
  created() {
    pages.add(this.$.uid)
    this.stopFollowing = onReturn(() => void this.followOthers())
  },
  /** Only now have the stages sent what they held. The next page can have opened a process of its own. */
  unmounted() {
    this.stopFollowing()
    this.following.abort()
    pages.delete(this.$.uid)
    if (!pages.size) this.resetGrowthProcess()
  },
  methods: {
    ...mapActions({
      loseChanges: 'ratedChanges/lose',
      newAlert: 'newAlert',
      openCopy: 'offlineCycles/open',
      refreshGrowthProcess: 'refreshGrowthProcess',
      requestStartGrowthProcess: 'requestStartGrowthProcess',
    }),
    ...mapMutations(['resetGrowthProcess']),
    /**
     * Whoever comes back, told that it is their turn, finds the process as the others have left it; the stage on screen
     * follows. On a bad line that takes its time.
     */
    async followOthers() {
      const { id } = this.getGrowthProcess
      if (!id) return
      // Other pages of the browser write into it, too.
      if (!this.isOnline && this.isOnPhone(id)) return void this.openCopy(id)
      this.following.abort()
      const { signal } = (this.following = new AbortController())
      try {
        await persist(signal, async () => {
          await this.refreshGrowthProcess()
          const process = this.getGrowthProcess
          // It was interrupted before its participant had begun, and goes on.
          const isReady = process.id === id && process.meta.userRole === 'mentored' && mayBegin(process)
          if (isReady) await (this.beginning ?? this.beginProcess(id))
        })
      } catch (failure) {
        const { status } = Object(failure) as HttpResult
        if (status !== 403 && status !== 404) return
        void this.newAlert({ context: 'warning', html: 'Este processo não está mais disponível.' })
        void this.loseChanges(id)
        const goBack = () => void (signal.aborted || this.goBack())
        // The list opens a dialog of its own, and would hide the texts.
        if (this.getDialogInfo.show) this.$watch('getDialogInfo.show', goBack, { once: true })
        else goBack()
      }
    },
    /** To the list that the page was opened from. */
    goBack() {},
    /** Resolves with whether it began now: another device can have begun it before, and not everybody may. */
    beginProcess(id: string): Promise<boolean> {
      const begin = async () => {
        try {
          await this.requestStartGrowthProcess(id)
          return true
        } catch (failure) {
          if (isOutage(failure as HttpResult)) throw failure
          return false
        }
      }
      return (this.beginning = begin().finally(() => (this.beginning = undefined)))
    },
  },
})
