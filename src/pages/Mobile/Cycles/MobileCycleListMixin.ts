import { defineComponent } from 'vue'
import type LoadedContent from '@/components/LoadedContent/index.vue'
import { currentCycles, finishedCycles, isVisible, onlyProcessOf } from '@/domain/cycles'
import CycleRoleMixin from '@/mixins/CycleRoleMixin'
import OpenCycleMixin from '@/mixins/OpenCycleMixin'
import { copiesShown, isLineDown } from '@/services/failures'
import type { NormalizedIndex } from '@/services/jsonApi'
import { mapActions, mapGetters, mapMutations } from '@/store/map'
import type { CycleRecord } from '@/store/modules/cycles'

/** The user's cycles on a phone: those that run, and those with a history. Their `LoadedContent` has the ref `content`. */
export default defineComponent({
  mixins: [CycleRoleMixin, OpenCycleMixin],
  computed: {
    ...mapGetters({ isOnline: 'isOnline', offlineCycles: 'offlineCycles/cycles' }),
    filteredCycles(): CycleRecord[] {
      return currentCycles(this.getCycles)
    },
    finishedCycles(): CycleRecord[] {
      return finishedCycles(this.getCycles)
    },
    isEmpty(): boolean {
      return !this.getCycles.some(isVisible)
    },
    showRole(): boolean {
      return new Set(this.getCycles.map(({ meta }) => meta?.userRole)).size > 1
    },
    /** The one whose processes lie over the list. Whoever comes back from their only process finds nothing to choose from. */
    currentCycle(): CycleRecord | null {
      return this.getCycles.find((cycle) => cycle.id === this.cycleId && !onlyProcessOf(cycle)) ?? null
    },
    offlineDescription(): string {
      return this.isMentor
        ? 'Estamos listando apenas os processos baixados'
        : 'Alguns recursos não estão disponíveis'
    },
  },
  watch: {
    isOnline() {
      void (this.$refs.content as InstanceType<typeof LoadedContent>).refresh()
    },
  },
  methods: {
    ...mapActions({ listCycles: 'cycles/list', newAlert: 'newAlert' }),
    ...mapMutations({ setNormalizedCycles: 'cycles/setNormalizedCycles' }),
    /** Without a connection it lists what the phone has; where that is nothing, the last list stays. */
    async loadCycles() {
      if (!this.isOnline && (this.showCopies() || this.getCycles.length)) return
      try {
        await this.listCycles({ 'filter[initiated][eq]': true })
      } catch (failure) {
        if (!isLineDown(failure) || !this.showCopies()) throw failure
        void this.newAlert(copiesShown)
      }
    },
    showCopies(): boolean {
      if (!this.offlineCycles.length) return false
      const cycles = Object.fromEntries(this.offlineCycles.map((cycle) => [cycle.id, { ...cycle }]))
      this.setNormalizedCycles({ cycles } as unknown as NormalizedIndex)
      return true
    },
    openCycle(cycle: CycleRecord) {
      void (this.isMentoredInThisCycle(cycle) ? this.openOwn(cycle) : this.openInAddress(cycle.id))
    },
  },
})
